/*
 * Draws the row for a team invite while the room's invite signal holds one, and nothing otherwise.
 * The initiator gets a button that ends the invite, and anybody else gets one that joins. Failed
 * requests of either button end in the same error display.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { Room } from '../room';

const MOST_FACES = 5;

/** One line that leads into the team for which somebody wants players, with those who come along. */
export function TeamInvite({ room: { teamInvite } }: { room: Room }) {
  // With no invite the empty object leaves inviteInfo undefined, which the next line turns into an
  // empty render.
  const { inviteInfo, players = [] } = teamInvite.current.value ?? {};
  if (!inviteInfo) return null;
  const isMine = inviteInfo.initiatorUid === currentUserId.value;
  function join() {
    // Not awaited: the page opens at once, and a failed join is shown as an error without holding
    // it back.
    teamInvite.join().catch(showRequestError);
    // The early return above doesn't narrow inviteInfo inside a hoisted function, hence the
    // assertion.
    void openPage('web3rd', { url: inviteInfo!.gameLink });
  }
  return (
    <div class="mx-4 flex min-h-10 shrink-0 items-center gap-2 rounded-chip bg-white/10 px-2 py-1 text-white text-xs">
      <span class="flex shrink-0 -space-x-2 rtl:space-x-reverse">
        {players.slice(0, MOST_FACES).map(({ uid }) => (
          <AvatarImage key={uid} uid={uid} size={24} class="rounded-full border border-white/60" />
        ))}
      </span>
      <span class="line-clamp-2 min-w-0 flex-1">
        <bdi class="font-semibold">{players.find(({ uid }) => uid === inviteInfo.initiatorUid)?.nickname}</bdi>{' '}
        {lookupMessage('channel_msg_team_link_desc')}
      </span>
      {isMine ? (
        <CompactIconButton label={lookupMessage('close')} onPress={() => teamInvite.end().catch(showRequestError)}>
          <Picture name="assets/channel/icon_line_Close.webp" class="size-4" />
        </CompactIconButton>
      ) : (
        <CapsuleButton size="small" onPress={join}>
          {lookupMessage('join_group')}
        </CapsuleButton>
      )}
    </div>
  );
}
