/*
 * Shows a dashed box that leads to the editor for a new card of the given game. While that card is
 * being sent, the box shows its text and a progress ring instead and ignores taps.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { ProgressRing } from '#ui/tell/ProgressRing';
import { ownCardOf } from './ownCard';

/** Invites to write a team card, and tells how far one is on its way. */
export function OwnCardHint({ gameId }: { gameId: string }) {
  const { progress, text } = ownCardOf(gameId);
  // Compared with undefined because 0 is a valid progress: a sending that has just begun.
  const isOnItsWay = progress.value !== undefined;
  // A card without text keeps the usual hint even while it is sent. The percentage is rounded
  // down, so 0.996 reads 99% and 100% doesn't show early.
  return (
    <TapGuard
      class="mx-4 flex min-h-14 items-center gap-3 rounded-card border border-accent/50 border-dashed px-4 font-semibold text-sm"
      onTap={() => !isOnItsWay && openPage('editPlaymatePost', { collectionId: gameId, is_post: true })}
    >
      <Picture name="assets/play_wall/ic_add.webp" class="size-5 shrink-0 text-accent" />
      <span class="min-w-0 flex-1 truncate text-start">{(isOnItsWay && text.value) || lookupMessage('play_wall_not_release_hint')}</span>
      {isOnItsWay && <UploadProgress part={progress.value ?? 0} />}
    </TapGuard>
  );
}

/** "45%" */
export const UploadProgress = ({ part }: { part: number }) => (
  <ProgressRing part={part} class="size-[2.75em] text-2xs">
    {Math.floor(part * 100)}%
  </ProgressRing>
);
