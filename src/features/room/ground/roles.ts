import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Ground } from './ground';

/** Who looks after a room, the highest first */
const managing: readonly ChannelAdminRole[] = [ChannelAdminRole.OWNER, ChannelAdminRole.SUPER_ADMIN, ChannelAdminRole.ADMIN];

const isManagerRole = (role: ChannelAdminRole): boolean => managing.includes(role);
const rankOf = (role: ChannelAdminRole): number => (isManagerRole(role) ? managing.indexOf(role) : managing.length);

/** What each change of the administrators makes of a person, and what that person reads. */
const changes = {
  addAdmin: [ChannelAdminRole.ADMIN, 'channel_msg_you_be_set_admin'],
  addSuperAdmin: [ChannelAdminRole.SUPER_ADMIN, 'channel_msg_you_be_set_super_admin'],
  removeAdmin: [ChannelAdminRole.NONE, 'channel_msg_self_be_cancel_admin'],
  removeSuperAdmin: [ChannelAdminRole.NONE, 'channel_msg_self_be_cancel_super_admin'],
} as const;

/** As many as the service names at once: whoever is missing would lose their own tools. */
const MOST_HELPERS = 100;

/** Who owns and who looks after the room. Everybody else has the role `NONE`. */
export function createRoles({ id: channelId, joined, on, whenHeard, scope }: Pick<Ground, 'id' | 'joined' | 'on' | 'whenHeard' | 'scope'>) {
  const known = signal<ReadonlyMap<bigint, ChannelAdminRole>>(new Map());
  const roleOf = (uid: bigint): ChannelAdminRole => known.value.get(uid) ?? ChannelAdminRole.NONE;
  const mine: ReadonlySignal<ChannelAdminRole> = computed(() => roleOf(currentUserId.value));

  function set(uid: bigint, next: ChannelAdminRole) {
    const now = known.peek();
    if (uid > 0n && (now.get(uid) ?? ChannelAdminRole.NONE) !== next) known.value = new Map(now).set(uid, next);
  }

  watch(scope, () => {
    const { role, channelInfo } = joined.value;
    set(currentUserId.peek(), role);
    set(channelInfo?.ownerUid ?? 0n, ChannelAdminRole.OWNER);
  });
  whenHeard(async () => {
    const request = { channelId, limit: MOST_HELPERS, selection: { case: 'adminReq', value: {} } } as const;
    const { channelMemberList } = await unaryCall(Channel.method.getChannelMemberList, request, { silent: true, signal: scope.signal });
    const helpers = channelMemberList.map(({ uid, adminRole }) => [uid, adminRole] as const);
    known.value = new Map([...helpers, [joined.peek().channelInfo?.ownerUid ?? 0n, ChannelAdminRole.OWNER]]);
  });
  on('channelOperateAdmin', ({ operation }) => {
    if (!operation.case) return;
    const [role, toast] = changes[operation.case];
    set(operation.value.targetUid, role);
    if (operation.value.targetUid === currentUserId.peek()) showLocalizedToast(toast);
  });

  return {
    /** Everybody whose role is known */
    known: known as ReadonlySignal<ReadonlyMap<bigint, ChannelAdminRole>>,
    roleOf,
    mine,
    isOwner: computed(() => mine.value === ChannelAdminRole.OWNER),
    isManager: computed(() => isManagerRole(mine.value)),
    /** The owner and super administrators, who name the others and speak for the room */
    isHead: computed(() => mine.value === ChannelAdminRole.OWNER || mine.value === ChannelAdminRole.SUPER_ADMIN),
    /** Whether the person stands above the other in this room. */
    ranksOver: (uid: bigint): boolean => rankOf(mine.value) < rankOf(roleOf(uid)),
    set,
  };
}

export type Roles = ReturnType<typeof createRoles>;
