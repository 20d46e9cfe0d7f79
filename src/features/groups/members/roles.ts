import { type ReadonlySignal, type Signal, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { MemberRole } from '#proto/group/enums_pb';
import type { GroupMember } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';

const known = new Map<string, Signal<MemberRole>>();

/** Asks the service what somebody may do in a group. */
export async function fetchGroupRole(groupId: bigint, uid: bigint): Promise<MemberRole> {
  const session = sessionScope();
  const { role } = await unaryCall(Group.method.getGroupRole, { groupId, uid }, { silent: true });
  if (!session.ended) holderOf(groupId, uid).value = role;
  return role;
}

function holderOf(groupId: bigint, uid: bigint): Signal<MemberRole> {
  const key = `${groupId} ${uid}`;
  const holder = known.get(key) ?? signal(MemberRole.ROLE_NORMAL);
  known.set(key, holder);
  return holder;
}

/** Somebody's role has changed in one of the groups: whoever is shown with one is asked for afresh. */
export function renewRoles(uids: readonly bigint[]): void {
  for (const key of known.keys()) {
    const [groupId, uid] = key.split(' ').map(BigInt) as [bigint, bigint];
    if (uids.includes(uid)) fetchGroupRole(groupId, uid).catch((error) => logWarn('group_role', 'it stays as it was', error));
  }
}

/** What a list of members has told: also of changes that were missed. */
export function takeRoles(groupId: bigint, members: readonly GroupMember[]): void {
  for (const { userInfo, role } of members) if (userInfo) holderOf(groupId, userInfo.uid).value = role;
}

/** They can change while nobody is signed in. */
export const forgetRoles = (): void => known.clear();

/** Who somebody is in a group, as it was known last: an ordinary member until the service says more. */
export function groupRoleOf(groupId: bigint, uid: bigint): ReadonlySignal<MemberRole> {
  if (!known.has(`${groupId} ${uid}`)) fetchGroupRole(groupId, uid).catch((error) => logWarn('group_role', 'it is not known', error));
  return holderOf(groupId, uid);
}
