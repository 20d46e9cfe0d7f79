/*
 * Decides what a tap on a seat leads to. `onSeatTap` is the way in: it sorts out the own seat,
 * then seats taken by others, then the empty stage, and last the other empty seats. Depending on
 * the kind of room, the person's role and the state of the seat, the answer is a user card, a
 * toast, an action sheet or taking the seat at once. Signals are peeked, as a tap needs just the
 * state of that moment.
 */
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import { KtvCurrentInfoRespStatus as Status } from '#proto/topic_channel/ktv_pb';
import { type SheetAction, showActionSheet, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';
import { CUSTOMER, holdMic } from './holdMic';
import { openGuestInviteSheet, openSeatInviteSheet } from './managing/InviteSheet';

const entry = (label: PlainMessageKey, icon: PictureName, run: () => Promise<unknown>): SheetAction => ({
  label: lookupMessage(label),
  icon: <Picture name={icon} class="size-6" />,
  // A failed request ends in an error message here, so the functions passed as `run` needn't catch
  // anything themselves.
  action: () => run().catch(showRequestError),
});
const leave = ({ seats }: Room) => entry('release_mic', 'assets/channel/channel_mic_op_voice_off.webp', seats.leave);
const unmute = ({ seats }: Room, micId: number) =>
  entry('unmute_mic', 'assets/channel/channel_mic_op_unmute.webp', () => seats.restore(micId));

/**
 * Without a title the sheet gets a general label instead.
 */
const showSeatMenu = (actions: readonly SheetAction[], title?: string) =>
  showActionSheet(actions, { name: 'channel_seat_menu', inRoom: true, ...(title ? { title } : { label: 'voice_calling_btn_text_mic' }) });

/** What a tap on an empty seat does: takes it, or offers what a manager can do with it. */
async function onEmptySeatTap(room: Room, { micId, micStatus }: MicSpace, take: () => Promise<unknown>, invite: () => Promise<void>) {
  const { lock, mute, restore } = room.seats;
  if (!room.roles.isManager.peek()) {
    // Only a locked seat turns people away. A muted one can still be taken.
    if (micStatus === MicStatus.LOCK) return showLocalizedToast('channel_mic_lock_when_up_toast');
    return void (await take().catch(showRequestError));
  }
  // For managers, a locked or muted seat offers nothing but undoing that. A status without an
  // entry here falls back to the usual four actions.
  const actions: Partial<Record<MicStatus, readonly SheetAction[]>> = {
    [MicStatus.LOCK]: [entry('unlock_mic', 'assets/channel/channel_mic_op_unlock.webp', () => restore(micId))],
    [MicStatus.MUTE]: [unmute(room, micId)],
  };
  const usual = [
    entry('hold_mic', 'assets/channel/channel_mic_op_voice_on.webp', take),
    entry('lock_mic', 'assets/channel/channel_mic_op_lock.webp', () => lock(micId)),
    entry('mute_mic', 'assets/channel/channel_mic_op_volume_mute.webp', () => mute(micId)),
    entry('share_title_share', 'assets/channel/channel_mic_op_invitation.webp', invite),
  ];
  await showSeatMenu(actions[micStatus] ?? usual);
}

/** The own seat: where people sing or hire companions, a tap offers to leave it. The host of the latter opens a closed microphone first. */
async function onOwnSeatTap(room: Room, { micId, micStatus }: MicSpace, position: number): Promise<unknown> {
  // `onSeatTap` comes here only after matching the seat with `mine`, which is why `mine` can be
  // read below without a check.
  const isOrder = room.info.has('hire');
  if (!isOrder && !room.info.has('songStage')) return openUserCard(room, room.seats.mine.peek()!.micUid);
  // What follows is left to position 0 of a room with 'hire'.
  if (!isOrder || position > 0) return showSeatMenu([leave(room)]);
  const title = lookupMessage('channel_mic_number', { n: position + 1 });
  // A manager on a muted seat gets only the way to open it. Once it is open, the next tap offers
  // to leave.
  return showSeatMenu([micStatus === MicStatus.MUTE && room.roles.isManager.peek() ? unmute(room, micId) : leave(room)], title);
}

/** The empty stage of a karaoke room leads to the songs. Those who look after the room can invite others. */
async function onEmptyStageTap(room: Room): Promise<void> {
  // The song sheet is loaded when somebody first wants it, not together with the seats.
  const sing = async () => void (await import('#features/room-media/karaoke/SongSheet')).openSongSheet(room, 1);
  if (!room.roles.isManager.peek()) return sing();
  await showSeatMenu([
    { label: lookupMessage('channel_ktv_start_to_sing'), action: sing },
    { label: lookupMessage('channel_ktv_invite_to_sing'), action: () => openSeatInviteSheet(room) },
  ]);
}

/** What a tap on a seat does: shows who sits there, or what the seat offers. */
export async function onSeatTap(room: Room, seat: MicSpace, position: number): Promise<void> {
  const isOrder = room.info.has('hire');
  // Has to come before the check for any taken seat, which would open the person's own card and
  // never offer to leave.
  if (seat.micUid && room.seats.mine.peek()?.micId === seat.micId) return void (await onOwnSeatTap(room, seat, position));
  const isKaraoke = room.info.has('songStage');
  // In a karaoke room whose status is UPCOMING, a tap on somebody else does nothing.
  if (seat.micUid) return isKaraoke && room.karaoke.status.peek() === Status.UPCOMING ? undefined : openUserCard(room, seat.micUid);
  // Every empty seat of a karaoke room ends here, so the rules about hosts and locks below don't
  // apply to it.
  if (isKaraoke) return onEmptyStageTap(room);
  // Where companions are hired, the host's seat is known by its place in the row, elsewhere by its
  // type.
  const isHostSeat = isOrder ? position === 0 : seat.micType === MicType.HOST_MIC;
  if (isHostSeat && !room.roles.isManager.peek()) return showLocalizedToast('channel_mic_host_mic_limit');
  const isChosenByService = isOrder && position > 0; // a guest gets the seat that fits them
  // Both ways to take a seat go into one function, so `onEmptySeatTap` needn't know the kind of
  // room. It runs only if the person may take the seat, or picks that from the menu.
  const take = async () =>
    isChosenByService ? (await import('./takeOrderSeat')).takeOrderSeat(room, position) : holdMic(room, seat.micId);
  // Where the service chooses the seat, the invitation carries 0 in place of the tapped seat's
  // `micId`. The CUSTOMER position has a sheet of its own.
  const invite = () =>
    isOrder && position === CUSTOMER ? openGuestInviteSheet(room) : openSeatInviteSheet(room, isChosenByService ? 0 : seat.micId);
  await onEmptySeatTap(room, seat, take, invite);
}
