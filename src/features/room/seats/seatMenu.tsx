import { lookupMessage, type PlainMessageKey } from '#l10n';
import { askPermission } from '#platform/permissions';
import { MicStatus } from '#proto/channel/enums_pb';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import { MicMode } from '#proto/core/enums_pb';
import { showActionSheet, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';

const act = (run: () => Promise<unknown>) => async () => {
  await run().catch(showRequestError);
};

const entry = (label: PlainMessageKey, icon: PictureName, run: () => Promise<unknown>) => ({
  label: lookupMessage(label),
  icon: <Picture name={icon} class="size-6" />,
  action: act(run),
});

/** Takes a seat: the given one, or the first that is free for the person. False when there is none or the microphone is refused. */
export async function holdMic(room: Room, micId?: number): Promise<boolean> {
  const isManager = room.roles.isManager.peek();
  const isParty = room.info.micMode.peek() === MicMode.ENTERTAINMENT_MODE;
  const mayTake = (seat: MicSpace) =>
    seat.micUid === 0n && (isManager || (seat.micStatus !== MicStatus.LOCK && !(isParty && seat.micType === MicType.HOST_MIC)));
  const seats = room.seats.all.peek();
  const seat = micId === undefined ? (room.seats.mine.peek() ?? seats.find(mayTake)) : seats.find((one) => one.micId === micId);
  if (!seat || (await askPermission('microphone')) !== 'granted') return false;
  await room.seats.take(seat.micId, seat.micStatus === MicStatus.LOCK);
  return true;
}

/** What a tap on a seat does: shows who sits there, takes the seat, or offers what a manager can do with it. */
export async function onSeatTap(room: Room, seat: MicSpace): Promise<void> {
  const isManager = room.roles.isManager.peek();
  const { micId, micStatus } = seat;
  if (seat.micUid) return openUserCard(room, seat.micUid);
  if (!isManager) {
    const isHostSeat = seat.micType === MicType.HOST_MIC;
    if (isHostSeat) return showLocalizedToast('channel_mic_host_mic_limit');
    if (micStatus === MicStatus.LOCK) return showLocalizedToast('channel_mic_lock_when_up_toast');
    return act(() => holdMic(room, micId))();
  }
  const { lock, mute, restore } = room.seats;
  if (micStatus === MicStatus.LOCK) {
    await showActionSheet([entry('unlock_mic', 'assets/channel/channel_mic_op_unlock.webp', () => restore(micId))], { inRoom: true });
  } else if (micStatus === MicStatus.MUTE) {
    await showActionSheet([entry('unmute_mic', 'assets/channel/channel_mic_op_unmute.webp', () => restore(micId))], { inRoom: true });
  } else {
    await showActionSheet(
      [
        entry('hold_mic', 'assets/channel/channel_mic_op_voice_on.webp', () => holdMic(room, micId)),
        entry('lock_mic', 'assets/channel/channel_mic_op_lock.webp', () => lock(micId)),
        entry('mute_mic', 'assets/channel/channel_mic_op_volume_mute.webp', () => mute(micId)),
      ],
      { inRoom: true },
    );
  }
}
