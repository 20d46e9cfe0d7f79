import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { TapGuard } from '#ui/press/TapGuard';
import { pickSeat } from '../../card/pickSeat';
import type { Room } from '../../room';

/** Brings somebody onto the seat that the manager chooses. Singers need a song first, and who queues gets the next free seat. */
export async function inviteToSeat(room: Room, uid: bigint, nickname: string): Promise<void> {
  if (room.info.has('songStage')) {
    await room.karaoke.invite(uid);
    return showLocalizedToast('share_success_toast_invite');
  }
  const isRanked = room.info.has('seatQueue') && room.seats.spaceMode.peek() === MicSpaceMode.RANK_MODE;
  if (isRanked && room.waitList.all.peek().some((waiting) => waiting.uid === uid)) return room.seats.bringUpFromQueue(uid);
  const micId = isRanked ? 0 : await pickSeat(room, nickname);
  if (micId !== undefined) await room.seats.bringUp(uid, micId);
}

/** Offers that for a listener, to those who look after the room. */
export function InviteToSeat({ room, uid, nickname }: { room: Room; uid: bigint; nickname: string }) {
  const isSeated = room.shownSeats.value.some(({ micUid }) => micUid === uid);
  if (!room.roles.isManager.value || isSeated || uid === currentUserId.value || room.info.has('songStage')) return null;
  return (
    <TapGuard
      class="touch-target shrink-0 rounded-full bg-accent-bright px-2 py-0.75 font-semibold text-on-accent text-xs"
      onTap={() => inviteToSeat(room, uid, nickname).catch(showRequestError)}
    >
      {lookupMessage('channel_user_card_up_mic')}
    </TapGuard>
  );
}
