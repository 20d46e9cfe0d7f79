/*
 * Opens two sheets for filling seats, one with the room's listeners and one with the people from
 * createGuests. Both draw them as Invitee rows, where a press picks the request that fits the
 * seat, the queue or the stage. The micId runs through all of it: 0 means any free seat and leaves
 * the sheet open for more people, another number means that one seat and closes the sheet after
 * success. Where there is nobody to invite, the sheets offer to share the room.
 */
import { useState } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';
import { MemberRow, type Person } from '../../members/MemberRow';
import { createGuests } from '../../members/memberPages';
import type { Room } from '../../room';
import { shareRoom } from '../../shareRoom';
import { CUSTOMER } from '../holdMic';
import { inviteToSeat } from './InviteToSeat';

/** Lets a manager bring listeners onto seats: one onto this seat, or as many as they like. Singers are asked first, for they need a song. */
export async function openSeatInviteSheet(room: Room, micId = 0): Promise<void> {
  await showSheet((sheet) => <Invitees room={room} micId={micId} close={sheet.close} />, {
    name: 'channel_invite_to_mic',
    title: lookupMessage('invite_to_mic'),
    inRoom: true,
  });
}

/** Lets a manager bring somebody onto the seat of those who hire companions. */
export async function openGuestInviteSheet(room: Room): Promise<void> {
  // Seats count from 0, so CUSTOMER picks the second one. It is read once on opening; a room
  // without that seat falls back to 0, any free one.
  await showSheet((sheet) => <Guests room={room} micId={room.seats.all.peek()[CUSTOMER]?.micId ?? 0} close={sheet.close} />, {
    name: 'channel_invite_guest',
    title: lookupMessage('ladder_channel_guest'),
    inRoom: true,
    height: 480,
  });
}

interface InvitingProps {
  room: Room;
  /** The seat that is to be filled; 0 for any that is free. */
  micId: number;
  close: () => void;
}

function Guests(inviting: InvitingProps) {
  const { room, close } = inviting;
  // Made in the state's initialiser, so that the same list outlives each redraw.
  const [{ list }] = useState(() => createGuests(room));
  // Read through value, so a person's row disappears as soon as they sit down.
  const seated = new Set([currentUserId.value, ...room.seats.all.value.map(({ micUid }) => micUid)]);
  const empty = (
    <div class="flex flex-col gap-4 pb-6">
      <NobodyHere text={lookupMessage('channel_game_invite_no_user')} />
      <InviteFriends room={room} close={close} />
    </div>
  );
  return (
    <PullRefreshList list={list} empty={empty} class="h-full">
      {(member) => (seated.has(member.uid) ? null : <Invitee {...inviting} member={member} />)}
    </PullRefreshList>
  );
}

/** A tap on the person shows who they are. */
function Invitee({ room, micId, close, member: { uid, ...member } }: InvitingProps & { member: Person }) {
  async function invite() {
    const isForStage = room.karaoke.isOn.peek();
    // The seat may have been taken while the sheet was open. Then the sheet closes and
    // inviteToSeat goes on with the person instead.
    if (room.seats.all.peek().some((seat) => seat.micId === micId && seat.micUid)) {
      showLocalizedToast('room_has_user_on_mic');
      close();
      return inviteToSeat(room, uid, member.nickname);
    }
    // Counts only when any seat will do, for bringUpFromQueue takes no seat and a chosen one would
    // be lost. Somebody who waits is brought up from the queue with micId 0, but by bringUp(uid,
    // 3) with micId 3.
    const hasAsked = !micId && room.waitList.all.peek().some((waiting) => waiting.uid === uid);
    if (isForStage) await room.karaoke.invite(uid);
    else await (hasAsked ? room.seats.bringUpFromQueue(uid) : room.seats.bringUp(uid, micId));
    // A failed request throws past this to showRequestError, so the sheet stays open for another
    // try.
    showLocalizedToast('share_success_toast_invite');
    if (micId) close();
  }
  return (
    <MemberRow room={room} member={{ uid, ...member }}>
      <CapsuleButton size="small" onPress={() => invite().catch(showRequestError)}>
        {lookupMessage('invite_to_mic_invite')}
      </CapsuleButton>
    </MemberRow>
  );
}

function Invitees(inviting: InvitingProps) {
  const { room, close } = inviting;
  const { listeners, hasMore, loadMore } = room.audience;
  // Tells two empty lists apart: with nobody else on a seat the person is alone, otherwise the
  // others are sitting already.
  const isAlone = !room.seats.all.value.some(({ micUid }) => micUid && micUid !== currentUserId.value);
  const people = listeners.value.flatMap(({ member }) => (member && member.uid !== currentUserId.value ? member : []));
  if (!people.length)
    return (
      <div class="flex flex-col gap-4 pb-6">
        <NobodyHere text={lookupMessage(isAlone ? 'no_one_in_room' : 'everybody_has_a_seat')} />
        <InviteFriends room={room} close={close} />
      </div>
    );
  // The last item has the number of people as its key, so a page that adds some mounts a new
  // watch, which can report again even if the loading mark never left the view.
  return (
    <ul class="max-h-[60dvh] overflow-y-auto pb-4">
      {people.map((member) => (
        <li key={member.uid}>
          <Invitee {...inviting} member={member} />
        </li>
      ))}
      {hasMore.value && (
        <li key={people.length}>
          <VisibilityWatch onChange={(isSeen) => isSeen && void loadMore()} class="grid h-12 place-items-center">
            <LoadingMark size={20} />
          </VisibilityWatch>
        </li>
      )}
    </ul>
  );
}

export const NobodyHere = ({ text }: { text: string }) => <EmptyStateView picture="assets/common/ic_ombrel_empty_black.webp" text={text} />;

/** Leads from an empty list to those outside the room. */
export const InviteFriends = ({ room, close }: { room: Room; close: () => void }) => (
  <CapsuleButton
    look="outline"
    class="mx-4 flex-1"
    onPress={() => {
      close();
      void shareRoom(room);
    }}
  >
    {lookupMessage('invite_friends')}
  </CapsuleButton>
);
