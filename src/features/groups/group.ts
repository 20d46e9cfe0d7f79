import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { subscribePush, whenHeardAgain } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval } from '#core/scope';
import { currentUserId } from '#core/session';
import { GroupAttribute, JoinStatus, MemberRole, MuteStatus } from '#proto/group/enums_pb';
import { type GroupInfo, type GroupMember, type LoadingMore, MemberSortDirection, MemberSortField } from '#proto/group/group_info_pb';
import { Group, type UpdateGroupReq } from '#proto/group/group_pb';
import { JoinGroupApplicationPushSchema, PushMessageSchema } from '#proto/group/pushes_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { fetchGroupInfo, groups, refreshGroup } from './groups';
import { muteMembers, nameManagers, putOut } from './members/decisions';
import { fetchGroupRole, groupRoleOf, takeRoles } from './members/roles';

const FIRST_PAGE = 60;
const PAGE = 40;
const ONLINE_EACH = 30_000;
const byActivity = { sortField: MemberSortField.MEMBER_SORT_LAST_ACTIVITY_AT, sortDirection: MemberSortDirection.MEMBER_SORT_DESC };

/** Whom the members of a group don't hear there. */
export interface Muting {
  /** Only who looks after the group may write. */
  readonly all: boolean;
  readonly members: ReadonlySet<bigint>;
}

/**
 * One group as its pages show it: what stands about it, who is in it, and what the person may do there. `invitation` is
 * what a link to it carried.
 */
export function createGroupModel(groupId: bigint, scope: Scope, invitation?: bigint) {
  const fetched = signal<GroupInfo | undefined>(undefined);
  const info = computed(() => groups.value.get(groupId) ?? fetched.value);
  const lastRole = groupRoleOf(groupId, currentUserId.peek());
  // Who is out of the group, or whose group has ended, looks after nothing there any more.
  const role = computed(() => (info.value?.isInGroup === false ? MemberRole.ROLE_NORMAL : lastRole.value));
  const joinStatus = signal(JoinStatus.JOIN_UNDEFINED);
  const online = signal<number | undefined>(undefined);
  const muting = signal<Muting>({ all: false, members: new Set() });

  const members = createPagedList<GroupMember, LoadingMore>({
    keyOf: ({ userInfo }) => userInfo?.uid ?? 0n,
    async load(loadMore) {
      const count = loadMore ? PAGE : FIRST_PAGE;
      const request = { groupId, count, loadMore, sortBy: byActivity, onlineFirst: true };
      const answer = await unaryCall(Group.method.getGroupMemberList, request);
      if (!scope.ended) takeRoles(groupId, answer.groupMember);
      return { items: answer.groupMember, next: answer.loadMore };
    },
  });

  async function refresh(): Promise<void> {
    const [latest, { joinStatus: status }, mine] = await Promise.all([
      fetchGroupInfo(groupId, invitation),
      unaryCall(Group.method.checkJoinGroupStatus, { target: { case: 'groupId', value: groupId } }),
      fetchGroupRole(groupId, currentUserId.peek()),
      members.refresh(),
    ]);
    fetched.value = latest;
    joinStatus.value = status;
    online.value = latest.onlineMemberNum;
    if (mine !== MemberRole.ROLE_NORMAL) await refreshMuting();
  }
  async function refreshMuting(): Promise<void> {
    const { groupMuteStatus, muteMemberList } = await unaryCall(Group.method.getMute, { groupId });
    muting.value = { all: groupMuteStatus === MuteStatus.GROUP_BANNING, members: new Set(muteMemberList) };
  }
  whenHeardAgain(refresh, scope);
  const refreshQuietly = () => void refresh().catch((error) => logWarn('chat_group_model', 'not refreshed', error));

  subscribePush(
    PushMessageSchema,
    ({ event }) => {
      // Who is put out hears it another way than those who stay.
      const changed = event.case === 'dropOutFromGroup' ? event.value.groupInfoUpdate : event.case === 'groupInfoUpdate' && event.value;
      if (!changed || changed.groupId !== groupId) return;
      fetched.value = changed; // who has just been put out can ask for little of it
      refreshQuietly();
    },
    scope,
  );
  subscribePush(
    JoinGroupApplicationPushSchema,
    ({ info, joinStatus: answer }) => {
      if (info?.groupId !== groupId) return;
      if (info.uid === currentUserId.peek()) joinStatus.value = answer;
      // Whoever looks after the group sees how many wait.
      else void refreshGroup(groupId);
    },
    scope,
  );
  setScopedInterval(
    scope,
    async () => {
      const answer = await unaryCall(Group.method.getGroupOnlineNumber, { groupId }, { silent: true }).catch(() => undefined);
      if (!answer) return;
      online.value = answer.onlineMemberNum;
      if (answer.memberNumber !== info.peek()?.memberNumber) refreshQuietly(); // else more may be there than belong to it
    },
    ONLINE_EACH,
  );

  return {
    groupId,
    info,
    members,
    joinStatus,
    /** How many of the group are there now, once that is known */
    online,
    /** Known to who looks after the group */
    muting,
    role,
    isOwner: computed(() => role.value === MemberRole.ROLE_OWNER),
    /** Owner or administrator */
    isManager: computed(() => role.value !== MemberRole.ROLE_NORMAL),
    /** Whoever is silenced is offered nothing to say. */
    mayWrite: computed(() => {
      const muting = info.value?.muteStatus;
      return muting === MuteStatus.UNBANNING || (muting === MuteStatus.GROUP_BANNING && role.value !== MemberRole.ROLE_NORMAL);
    }),
    /** Into a private group only those bring others who look after it. */
    mayInvite: computed(() => role.value !== MemberRole.ROLE_NORMAL || info.value?.attribute === GroupAttribute.PUBLIC),
    refresh,
    /** Changes only what is given. */
    async update(change: Partial<Omit<UpdateGroupReq, 'groupId' | `$${string}`>>): Promise<void> {
      await unaryCall(Group.method.updateGroup, { ...change, groupId });
      await refreshGroup(groupId);
    },
    async setLabels(texts: readonly string[]): Promise<void> {
      await unaryCall(Group.method.updateGroupLabels, { groupId, labels: texts.map((text) => ({ text })) });
      await refreshGroup(groupId);
    },
    async setPlace({ placeId, placeMark }: Partial<Pick<GroupInfo, 'placeId' | 'placeMark'>>): Promise<void> {
      await unaryCall(Group.method.updateGroupPlaceMark, { groupId, placeId, placeMark });
      await refreshGroup(groupId);
    },
    async setAnnouncement(text: string): Promise<void> {
      const id = info.peek()?.announcements[0]?.id;
      await unaryCall(Group.method.updateGroupAnnouncement, { groupId, announcementInfo: { id, text } });
      await refreshGroup(groupId);
    },
    async setManagers(uidList: bigint[], isManager: boolean): Promise<void> {
      await nameManagers(groupId, uidList, isManager);
      await members.refresh();
    },
    async removeMembers(uid: bigint[]): Promise<void> {
      await putOut(groupId, uid);
      members.items.value = members.items.peek().filter(({ userInfo }) => !uid.includes(userInfo?.uid ?? 0n));
    },
    /** Nobody but those who look after the group may write, or everybody again. */
    async muteAll(isMuted: boolean): Promise<void> {
      const status = isMuted ? MuteStatus.GROUP_BANNING : MuteStatus.UNBANNING;
      await unaryCall(Group.method.setMute, { groupId, status });
      await refreshGroup(groupId);
    },
    async mute(members: bigint[], isMuted: boolean): Promise<void> {
      await muteMembers(groupId, members, isMuted);
      await refreshMuting().catch(() => {}); // the push that follows brings it as well
    },
  };
}

export type GroupModel = ReturnType<typeof createGroupModel>;
