import { lookupMessage, type PlainMessageKey } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import { showActionSheet, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';
import { holdMic } from './holdMic';

const act = (run: () => Promise<unknown>) => async () => {
  await run().catch(showRequestError);
};

const entry = (label: PlainMessageKey, icon: PictureName, run: () => Promise<unknown>) => ({
  label: lookupMessage(label),
  icon: <Picture name={icon} class="size-6" />,
  action: act(run),
});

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
