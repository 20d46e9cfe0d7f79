/*
 * Polls the server for the online members of a group and shows them as a row of avatars that
 * scrolls sideways. The polling lives in a signal created once per mounted strip, and its interval
 * is tied to the scope that the caller passes in.
 */
import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval } from '#core/scope';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { openRoomByLink } from '#features/room';
import { Group } from '#proto/group/group_pb';
import { type GroupOnlineMember, GroupOnlineStatus } from '#proto/group/members_pb';

/**
 * The number of members asked for in each request.
 */
const SHOWN = 30;
/**
 * Milliseconds between two requests, so 30 seconds.
 */
const EACH = 30_000;
/** Where people come from, for the statistics */
const FROM_GROUP = 98;

/**
 * Loads at once, so that the strip need not wait for the first interval, and then again at each
 * interval. The signal starts out empty.
 */
function createOnlineMembers(groupId: bigint, scope: Scope) {
  const members = signal<readonly GroupOnlineMember[]>([]);
  async function load() {
    // A failure becomes undefined and leaves the last known members in place; the next round
    // simply tries again.
    const answer = await unaryCall(Group.method.getGroupOnlineMembers, { groupId, number: SHOWN }, { silent: true }).catch(() => undefined);
    if (answer) members.value = answer.members;
  }
  void load();
  setScopedInterval(scope, load, EACH);
  return members;
}

/** Who of a group is there now, those in a room first. A tap leads to where they are. */
export function OnlineStrip({ groupId, scope }: { groupId: bigint; scope: Scope }) {
  const [members] = useState(() => createOnlineMembers(groupId, scope));
  const isInRoom = ({ groupOnlineStatus }: GroupOnlineMember) => groupOnlineStatus === GroupOnlineStatus.GROUP_ONLINE_STATUS_ROOM;
  // Sorts a copy, because sort would otherwise reorder the signal's own array. If only b is in a
  // room, 1 - 0 gives 1 and b moves ahead; equals keep the server's order.
  const people = [...members.value].sort((a, b) => Number(isInRoom(b)) - Number(isInRoom(a)));
  // Nothing takes up space before the first answer or when nobody is online.
  if (!people.length) return null;
  return (
    <ul class="scrollbar-none flex shrink-0 gap-1 overflow-x-auto bg-surface px-2 pt-1 pb-2">
      {people.map((member) => {
        const { uid = 0n, nickname = '' } = member.userInfo ?? {};
        // A missing channel becomes 0n, which is falsy and sends the tap to the profile instead of
        // a room.
        const roomId = member.channelInfo?.channelId ?? 0n;
        const open = () =>
          roomId ? openRoomByLink(roomId, { channel_source: FROM_GROUP, follow_user_id: uid }) : openPage('myHome', { uid, groupId });
        return (
          <li key={String(uid)}>
            <button type="button" class="pressable flex w-14 flex-col items-center gap-1.5 py-1" onClick={() => void open()}>
              <OnlineAvatar uid={uid} size={40} />
              <span dir="auto" class="w-full truncate text-center text-2xs text-ink-quiet">
                {nickname}
              </span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}
