/*
 * Provides the two dialogs about automatching: one offers it and gives back a decision, the other
 * explains it and has a single button. Both use the same title text, in the offer as the dialog's
 * label. The explanation is imported on demand by the screens that show it, so this module and its
 * animation component needn't load with them.
 */
import { lookupMessage } from '#l10n';
import type { NoTeamUser } from '#proto/champion/applications_pb';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { WaitingFaces } from './WaitingFaces';

/** A few minutes before a game: offers to find the players whom a team lacks, or a team for who has none. `players` wait as well. */
export async function offerAutomatch(gameInfo: string, players: readonly NoTeamUser[]): Promise<boolean> {
  // The value given to `dialog.close` becomes the result: `false` from the close button in the
  // corner, `true` from the wide button. `players` only feeds the faces shown above the text;
  // starting the match is left to the caller.
  const isWanted = await showAppDialog<boolean>(
    (dialog) => (
      <div class="relative mx-10 flex w-80 max-w-full flex-col items-center gap-3 overflow-hidden rounded-sheet p-6 text-center text-white">
        <Picture name="assets/championship/bg_auto_match_dialog.webp" fit="cover" class="absolute inset-0 -z-1 size-full" />
        <div class="absolute end-0 top-0">
          <CompactIconButton label={lookupMessage('close')} class="size-10" onPress={() => dialog.close(false)}>
            <Picture name="assets/championship/ic_match_dialog_close.webp" class="size-6" />
          </CompactIconButton>
        </div>
        <WaitingFaces players={players} />
        <h2 class="font-bold text-base">{gameInfo}</h2>
        <p class="text-sm text-white/80">{lookupMessage('championship_auto_team_match_dialog_desc')}</p>
        <CapsuleButton size="medium" wide onPress={() => dialog.close(true)}>
          {lookupMessage('championship_auto_team_match_dialog_positive_button')}
        </CapsuleButton>
      </div>
    ),
    { name: '/championship_dialog', label: lookupMessage('championship_auto_match_hint_dialog_title') },
  );
  // A dialog that ends without either button may give no boolean at all. Comparing with `true`
  // makes that a refusal, so nobody is matched without having pressed the button.
  return isWanted === true;
}

/** Tells who has no team how one comes about by itself. */
export const explainAutomatch = (): Promise<unknown> =>
  showTwoButtonDialog({
    title: lookupMessage('championship_auto_match_hint_dialog_title'),
    message: (
      <>
        <Animation name="assets/lottie/championship/auto_match_hint/data.json" class="mb-4 h-auto w-full rounded-card" />
        <span class="block whitespace-pre-line text-start">{lookupMessage('championship_auto_match_hint_dialog_desc')}</span>
      </>
    ),
    single: true,
  });
