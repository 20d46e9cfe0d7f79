/*
 * Decides what a tap on the seat entry or on the queue does, by two questions: whether the person
 * manages the room, and whether they sit. Somebody with neither joins the queue on the first tap
 * and sees it on a later one, once the wait list reports them as waiting. The queue sheet draws
 * live from the room's wait list, so people who come or go while it is open appear or vanish
 * without another request.
 */
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { showActionSheet, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { MemberRow } from '../../members/MemberRow';
import type { Room } from '../../room';
import { shareRoom } from '../../shareRoom';
import { holdMic } from '../holdMic';
import { InviteFriends, NobodyHere, openSeatInviteSheet } from './InviteSheet';

/**
 * What leads to a seat where seats are given: who has none asks for one, or sees how the queue stands. Managers take one,
 * or invite others; who sits can bring in friends.
 */
export async function onMicEntryTapped(room: Room): Promise<void> {
  // Role and seat are read once, at the tap. The menu for managers therefore stays as it was
  // opened, even if a seat is gained or lost while it shows.
  const isSeated = room.seats.mine.peek() !== undefined;
  if (room.roles.isManager.peek()) {
    if (isSeated) return openSeatInviteSheet(room);
    await showActionSheet(
      [
        { label: lookupMessage('channel_invite_up_mic_positive'), action: () => holdMic(room).catch(showRequestError) },
        { label: lookupMessage('invite_to_mic'), action: () => openSeatInviteSheet(room) },
      ],
      { name: 'channel_manager_mic_menu', label: 'channel_record_title', inRoom: true },
    );
  } else if (isSeated) {
    await shareRoom(room);
  } else {
    await askForSeat(room);
  }
}

/** Who waits already sees how the queue stands. */
async function askForSeat(room: Room): Promise<void> {
  if (room.waitList.amWaiting.peek()) return openMicQueue(room);
  // Both outcomes are handled in one `then`, so a failed request shows its error in place of the
  // toast and the caller's promise still resolves.
  await room.waitList.join().then(() => showLocalizedToast('be_patient_for_reply'), showRequestError);
}

/** Leads whoever could do with a seat into the queue, and shows it to all others. */
export const onQueueTapped = (room: Room): Promise<void> =>
  room.roles.isManager.peek() || room.seats.mine.peek() ? openMicQueue(room) : askForSeat(room);

/** Shows who waits for a seat. */
async function openMicQueue(room: Room): Promise<void> {
  // A failed refresh is shown but does not stop the sheet, which then opens with the entries
  // already known from earlier notices.
  await room.waitList.refresh().catch(showRequestError);
  await showSheet((sheet) => <Queue room={room} close={() => sheet.close()} />, {
    name: 'channel_mic_queue',
    title: lookupMessage('waiting_list'),
    inRoom: true,
  });
}

function Queue({ room, close }: { room: Room; close: () => void }) {
  const { all, amWaiting, quit } = room.waitList;
  const isManager = room.roles.isManager.value;
  // Queue entries carry little more than a uid and a nickname, so fuller member data is looked up
  // among the listeners. Whoever is not found there still gets a row, built from the entry itself
  // with an undefined gender.
  const members = new Map(room.audience.listeners.value.map(({ member }) => [member?.uid, member]));

  const bringUp = (uid: bigint) => {
    // A manager may stand in the queue too; their own row has the button, but a tap only explains
    // that this does not work and leaves the sheet open.
    if (uid === currentUserId.peek()) return showLocalizedToast('could_not_hug_yourself_up_to_mic');
    close();
    // Not awaited: the sheet is already closed, and an error shows over the room.
    room.seats.bringUpFromQueue(uid).catch(showRequestError);
  };
  const leave = async () => {
    // Order matters here: if quitting fails, neither the toast nor the closing happens, the
    // button's `catch` shows the error, and the person can try again from the same sheet.
    await quit();
    showLocalizedToast('you_have_left_the_queue');
    close();
  };

  return (
    <div class="flex flex-col gap-4 pb-6">
      {all.value.length ? (
        <ul>
          {all.value.map(({ uid, nickname }) => (
            <li key={uid}>
              <MemberRow room={room} member={members.get(uid) ?? { uid, nickname, gender: Gender.GENDER_UNDEFINED }}>
                {isManager && (
                  <CompactIconButton label={lookupMessage('channel_user_card_up_mic')} onPress={() => bringUp(uid)}>
                    <Picture name="assets/channel/ic_24_room_list_tomic.webp" class="size-6" />
                  </CompactIconButton>
                )}
              </MemberRow>
            </li>
          ))}
        </ul>
      ) : (
        <NobodyHere text={lookupMessage('no_one_in_queue')} />
      )}
      {isManager && !all.value.length && (
        <div class="flex items-center">
          <InviteFriends room={room} close={close} />
          <CapsuleButton
            class="me-4 flex-1"
            onPress={() => {
              // The queue goes first, so that the invitation sheet does not open on top of it.
              close();
              void openSeatInviteSheet(room);
            }}
          >
            {lookupMessage('invite_to_mic')}
          </CapsuleButton>
        </div>
      )}
      {!isManager && amWaiting.value && (
        <CapsuleButton look="outline" class="mx-6" onPress={() => leave().catch(showRequestError)}>
          {lookupMessage('leave_the_queue')}
        </CapsuleButton>
      )}
    </div>
  );
}
