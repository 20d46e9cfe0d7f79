import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { TapGuard } from '#ui/TapGuard';
import type { Room } from '../../room';

/** Brings a listener onto a free seat, for those who look after the room. Singers need a song first. */
export function InviteToSeat({ room, uid }: { room: Room; uid: bigint }) {
  const isSeated = room.shownSeats.value.some(({ micUid }) => micUid === uid);
  if (!room.roles.isManager.value || isSeated || uid === currentUserId.value || room.info.has('songStage')) return null;
  return (
    <TapGuard
      class="touch-target shrink-0 rounded-full bg-accent-bright px-2 py-0.75 font-semibold text-on-accent text-xs"
      onTap={() => room.seats.bringUp(uid).catch(showRequestError)}
    >
      {lookupMessage('channel_user_card_up_mic')}
    </TapGuard>
  );
}
