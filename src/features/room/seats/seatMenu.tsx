import { lookupMessage, type PlainMessageKey } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import { MicMode } from '#proto/core/enums_pb';
import { showActionSheet, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';
import { holdMic } from './holdMic';
import { openSeatInviteSheet } from './InviteSheet';

const entry = (label: PlainMessageKey, icon: PictureName, run: () => Promise<unknown>) => ({
  label: lookupMessage(label),
  icon: <Picture name={icon} class="size-6" />,
  action: () => run().catch(showRequestError),
});

/** What a manager can do with an empty seat. */
function emptySeatEntries(room: Room, { micId, micStatus }: MicSpace) {
  const { lock, mute, restore } = room.seats;
  if (micStatus === MicStatus.LOCK) return [entry('unlock_mic', 'assets/channel/channel_mic_op_unlock.webp', () => restore(micId))];
  if (micStatus === MicStatus.MUTE) return [entry('unmute_mic', 'assets/channel/channel_mic_op_unmute.webp', () => restore(micId))];
  return [
    entry('hold_mic', 'assets/channel/channel_mic_op_voice_on.webp', () => holdMic(room, micId)),
    entry('lock_mic', 'assets/channel/channel_mic_op_lock.webp', () => lock(micId)),
    entry('mute_mic', 'assets/channel/channel_mic_op_volume_mute.webp', () => mute(micId)),
    entry('share_title_share', 'assets/channel/channel_mic_op_invitation.webp', () => openSeatInviteSheet(room, micId)),
  ];
}

/** What a tap on a seat does: shows who sits there, takes the seat, or offers what a manager can do with it. */
export async function onSeatTap(room: Room, seat: MicSpace, position: number): Promise<void> {
  if (seat.micUid) return openUserCard(room, seat.micUid);
  if (room.roles.isManager.peek()) {
    await showActionSheet(emptySeatEntries(room, seat), { name: 'channel_seat_menu', inRoom: true });
    return;
  }
  const isHostSeat = seat.micType === MicType.HOST_MIC || (position === 0 && room.info.micMode.peek() === MicMode.ORDER_MODE);
  if (isHostSeat) return showLocalizedToast('channel_mic_host_mic_limit');
  if (seat.micStatus === MicStatus.LOCK) return showLocalizedToast('channel_mic_lock_when_up_toast');
  await holdMic(room, seat.micId).catch(showRequestError);
}
