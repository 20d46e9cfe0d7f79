import { computed, signal, untracked } from '@preact/signals';
import { useState } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { currentRoomId, openRoomByLink } from '#features/room';
import { TabType } from '#proto/core/enums_pb';
import { Group } from '#proto/group/group_pb';
import { type GroupOnlineMember, GroupOnlineStatus } from '#proto/group/members_pb';
import { useLongPress } from '#ui/press/longPress';
import { groups } from '../groups';

const SHOWN = 50;
const LEAST_SECONDS = 15;
/** Where people come from, for the statistics */
const FROM_GROUP = 98;

function createOnlineMembers(groupId: bigint, scope: Scope) {
  const members = signal<readonly GroupOnlineMember[]>([]);
  let cancel = () => {};
  async function load() {
    cancel();
    const answer = await unaryCall(Group.method.getGroupOnlineMembers, { groupId, number: SHOWN }, { silent: true }).catch(() => undefined);
    if (scope.ended) return;
    if (answer) members.value = answer.members;
    cancel();
    cancel = setScopedTimeout(scope, load, Math.max(answer?.refreshInterval ?? 0, LEAST_SECONDS) * 1000);
  }
  const memberNumber = computed(() => groups.value.get(groupId)?.memberNumber);
  // Also whenever somebody has joined or left, and when the person has come into a room or out of one
  watch(scope, () => {
    void memberNumber.value;
    void currentRoomId.value;
    untracked(() => void load());
  });
  return members;
}

interface OnlineStripProps {
  groupId: bigint;
  scope: Scope;
  /** Somebody is held: the person wants to write to them. */
  onMention: Mention;
}

/** Who of a group is there now: first who looks for company in a room of their own, then who is in a room, then the others. */
export function OnlineStrip({ groupId, scope, onMention }: OnlineStripProps) {
  const [members] = useState(() => createOnlineMembers(groupId, scope));
  const { GROUP_ONLINE_STATUS_TEAM_UP: teamUp, GROUP_ONLINE_STATUS_ROOM: inRoom } = GroupOnlineStatus;
  const is = (status: GroupOnlineStatus) => (member: GroupOnlineMember) => member.groupOnlineStatus === status;
  const hosts = members.value.filter(is(teamUp));
  const others = members.value.filter((member) => !hosts.includes(member));
  const people = [...others.filter(is(inRoom)), ...others.filter((member) => !is(inRoom)(member))];
  if (!members.value.length) return null;
  return (
    <ul class="scrollbar-none flex h-18.5 shrink-0 items-center gap-1 overflow-x-auto bg-surface ps-2 pe-4 pb-2">
      {hosts.map((member) => (
        <Chip key={String(member.userInfo?.uid)} member={member} groupId={groupId} onMention={onMention} isHost />
      ))}
      {hosts.length > 0 && people.length > 0 && <li aria-hidden="true" class="mx-2 h-6 w-px shrink-0 bg-ink-faint" />}
      {people.map((member) => (
        <Chip key={String(member.userInfo?.uid)} member={member} groupId={groupId} onMention={onMention} />
      ))}
    </ul>
  );
}

type Mention = (uid: bigint, name: string) => void;

/** How many are in a room; of a team, how many of its places are taken. */
function countIn({ channelInfo, channelStatistics }: GroupOnlineMember): string {
  if (!channelStatistics) return '';
  const { memberCount, onMicCount, micCount } = channelStatistics;
  return channelInfo?.tabType === TabType.TEAM_GAME ? `${onMicCount}/${micCount}` : `${memberCount}`;
}

interface ChipProps {
  member: GroupOnlineMember;
  groupId: bigint;
  onMention: Mention;
  /** Looks for company: then the room is named too. */
  isHost?: boolean;
}

/** One of them. A tap leads to where they are. */
function Chip({ member, groupId, onMention, isHost }: ChipProps) {
  const { userInfo, channelInfo } = member;
  const { uid = 0n, nickname = '' } = userInfo ?? {};
  const roomId = channelInfo?.channelId ?? 0n;
  const open = () =>
    roomId ? openRoomByLink(roomId, { channel_source: FROM_GROUP, follow_user_id: uid }) : openPage('myHome', { uid, groupId });
  const press = useLongPress(
    () => onMention(uid, nickname),
    () => void open(),
  );
  const look = isHost
    ? 'max-w-48 items-center gap-2.5 rounded-full bg-fill py-1.5 ps-1.5 pe-4 text-start'
    : 'w-14 flex-col items-center gap-1 py-0.5';
  return (
    <li class="shrink-0">
      <button type="button" class={`pressable flex ${look}`} {...press}>
        <OnlineAvatar uid={uid} size={40} />
        {isHost ? (
          <span class="min-w-0">
            <span dir="auto" class="block truncate font-semibold text-xs">
              {nickname}
            </span>
            <span class="flex items-center gap-1 text-2xs text-ink-quiet">
              <span class="size-1 shrink-0 rounded-full bg-accent" />
              {countIn(member)}
              <span dir="auto" class="truncate">
                {channelInfo?.msg}
              </span>
            </span>
          </span>
        ) : (
          <span dir="auto" class="relative w-full truncate text-center text-2xs text-ink-quiet">
            {nickname}
          </span>
        )}
      </button>
    </li>
  );
}
