import { useState } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { PullRefreshList } from '#ui/PullRefreshList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { MemberRow, type Person } from '../../members/MemberRow';
import { createGuests } from '../../members/memberPages';
import type { Room } from '../../room';
import { shareRoom } from '../../shareRoom';

/** Lets a manager bring one of the listeners onto a seat: this one, or the next that is free. Singers are asked first, for they need a song. */
export async function openSeatInviteSheet(room: Room, micId = 0): Promise<void> {
  const uid = await showSheet<bigint>((sheet) => <Invitees room={room} onPick={sheet.close} />, {
    name: 'channel_invite_to_mic',
    title: lookupMessage('invite_to_mic'),
    inRoom: true,
  });
  if (uid) await bringUp(room, uid, micId);
}

/** Lets a manager bring somebody onto the seat of those who hire companions. */
export async function openGuestInviteSheet(room: Room): Promise<void> {
  const uid = await showSheet<bigint>((sheet) => <Guests room={room} onPick={sheet.close} />, {
    name: 'channel_invite_guest',
    title: lookupMessage('ladder_channel_guest'),
    inRoom: true,
    height: 480,
  });
  if (uid) await bringUp(room, uid, room.seats.all.peek()[1]?.micId);
}

async function bringUp(room: Room, uid: bigint, micId = 0): Promise<void> {
  if (!room.karaoke.isOn.peek()) return void (await room.seats.bringUp(uid, micId).catch(showRequestError));
  await room.karaoke.invite(uid).then(() => showLocalizedToast('channel_invited_to_sing'), showRequestError);
}

function Guests({ room, onPick }: { room: Room; onPick: (uid?: bigint) => void }) {
  const [{ list }] = useState(() => createGuests(room));
  const seated = new Set([currentUserId.value, ...room.seats.all.value.map(({ micUid }) => micUid)]);
  const empty = (
    <div class="flex flex-col gap-4 pb-6">
      <NobodyHere text={lookupMessage('channel_game_invite_no_user')} />
      <InviteFriends room={room} close={() => onPick()} />
    </div>
  );
  return (
    <PullRefreshList list={list} empty={empty} class="h-full">
      {(member) => (seated.has(member.uid) ? null : <Invitee room={room} member={member} onPick={onPick} />)}
    </PullRefreshList>
  );
}

const Invitee = ({ room, member, onPick }: { room: Room; member: Person; onPick: (uid: bigint) => void }) => (
  <MemberRow room={room} member={member} onTap={() => onPick(member.uid)}>
    <span class="grid h-6 min-w-14.5 shrink-0 place-items-center rounded-full bg-accent px-3 font-semibold text-on-accent text-xs">
      {lookupMessage('invite_to_mic_invite')}
    </span>
  </MemberRow>
);

function Invitees({ room, onPick }: { room: Room; onPick: (uid?: bigint) => void }) {
  const people = room.audience.listeners.value.flatMap(({ member }) => (member && member.uid !== currentUserId.value ? member : []));
  if (!people.length)
    return (
      <div class="flex flex-col gap-4 pb-6">
        <NobodyHere text={lookupMessage('no_one_in_room')} />
        <InviteFriends room={room} close={() => onPick()} />
      </div>
    );
  return (
    <ul class="max-h-54 overflow-y-auto pb-4">
      {people.map((member) => (
        <li key={member.uid}>
          <Invitee room={room} member={member} onPick={onPick} />
        </li>
      ))}
    </ul>
  );
}

export const NobodyHere = ({ text }: { text: string }) => (
  <EmptyStateView picture={<Picture name="assets/common/ic_ombrel_empty_black.webp" class="size-22.5" />} text={text} />
);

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
