/*
 * Sends one request to the group service for a list of members, with a boolean choosing between
 * the two enum values where a decision can be undone. Nothing is caught here, so a failed request
 * reaches the caller.
 */
import { unaryCall } from '#core/rpc';
import { MemberRole, MuteStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';

/** What who looks after a group can decide about its members. */
export const muteMembers = (groupId: bigint, members: bigint[], isMuted: boolean) =>
  unaryCall(Group.method.setMute, { groupId, members, status: isMuted ? MuteStatus.BANNING : MuteStatus.UNBANNING_MEMBER });

export const nameManagers = (groupId: bigint, uidList: bigint[], isManager: boolean) =>
  unaryCall(Group.method.setMemberRole, { groupId, uidList, role: isManager ? MemberRole.ROLE_MANAGER : MemberRole.ROLE_NORMAL });

export const putOut = (groupId: bigint, uid: bigint[]) => unaryCall(Group.method.dropOutGroup, { groupId, uid });
