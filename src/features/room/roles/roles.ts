/*
 * Keeps the role of each known person in one signal, filled from the answer to joining and then
 * changed by room events or by `set`. The own role and the flags derived from it are computed, so
 * they follow both changes of the map and a change of the current user.
 */
import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { currentUserId } from '#core/session';
import type { QuickJoinChannelResp } from '#proto/channel/joining_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import type { OnRoomEvent } from '../roomEvents';

const managing: readonly ChannelAdminRole[] = [ChannelAdminRole.OWNER, ChannelAdminRole.ADMIN, ChannelAdminRole.SUPER_ADMIN];

export const isManagerRole = (role: ChannelAdminRole): boolean => managing.includes(role);

/** Who owns and who looks after the room. Everybody else has the role `NONE`. */
export function createRoles({ role, channelInfo }: QuickJoinChannelResp, on: OnRoomEvent) {
  const known = signal<ReadonlyMap<bigint, ChannelAdminRole>>(new Map());
  const roleOf = (uid: bigint): ChannelAdminRole => known.value.get(uid) ?? ChannelAdminRole.NONE;
  const mine: ReadonlySignal<ChannelAdminRole> = computed(() => roleOf(currentUserId.value));

  function set(uid: bigint, next: ChannelAdminRole) {
    // Uid 0 stands for nobody and is skipped. A new map is needed because a signal compares by
    // identity and would not report a change inside the old one.
    if (uid > 0n && roleOf(uid) !== next) known.value = new Map(known.peek()).set(uid, next);
  }

  set(currentUserId.peek(), role);
  // Set after the own role, so that `OWNER` wins when both uids are the same.
  set(channelInfo?.ownerUid ?? 0n, ChannelAdminRole.OWNER);

  on('channelOperateAdmin', ({ operation }) => {
    // Any operation that adds no role takes it away; one without a case changes nothing.
    if (operation.case === 'addAdmin') set(operation.value.targetUid, ChannelAdminRole.ADMIN);
    else if (operation.case === 'addSuperAdmin') set(operation.value.targetUid, ChannelAdminRole.SUPER_ADMIN);
    else if (operation.case) set(operation.value.targetUid, ChannelAdminRole.NONE);
  });

  return {
    roleOf,
    mine,
    isOwner: computed(() => mine.value === ChannelAdminRole.OWNER),
    isManager: computed(() => isManagerRole(mine.value)),
    set,
  };
}

export type Roles = ReturnType<typeof createRoles>;
