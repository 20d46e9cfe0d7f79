import { signal } from '@preact/signals';
import { openPage } from '#core/pages';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { VIP, type VIPConfig, type VIPPrivilege, VIPUpdatePushSchema } from '#proto/vemo/vip/vip_pb';

type PrivilegeKind = NonNullable<VIPPrivilege['privilege']['case']>;

export interface VipState {
  enabled: boolean;
  /** Of the signed-in person; 0 for none */
  level: number;
  value: number;
  /** What each rank brings; empty while VIP is off */
  configs: readonly VIPConfig[];
  /** A picture that invites to VIP */
  popupUrl: string;
}

const none: VipState = { enabled: false, level: 0, value: 0, configs: [], popupUrl: '' };
export const vipState = signal<VipState>(none);
/** Whether the service has said yet if there is VIP. */
export const isVipKnown = (): boolean => vipState.value !== none;

/** The first privilege of this kind that a rank brings. */
function privilegeOf<Kind extends PrivilegeKind>(level: number, kind: Kind) {
  const config = level > 0 ? vipState.value.configs.find((one) => one.level === level) : undefined;
  const found = config?.privileges.find(({ privilege }) => privilege.case === kind)?.privilege;
  return found as Extract<VIPPrivilege['privilege'], { case: Kind }> | undefined;
}

const hasVipPrivilege = (level: number, kind: PrivilegeKind): boolean => privilegeOf(level, kind) !== undefined;
export const mayAsVip = (kind: PrivilegeKind): boolean => hasVipPrivilege(vipState.value.enabled ? vipState.value.level : 0, kind);
export const vipBadgeIconUrl = (level: number): string => privilegeOf(level, 'vipBadge')?.value.iconUrl ?? '';
export const vipTagUrl = (level: number): string => privilegeOf(level, 'vipTag')?.value.tagUrl ?? '';

/** Whether something needs a higher rank than the signed-in person has. */
export const vipLevelBlocks = (needed: number): boolean => needed > 0 && needed > (vipState.value.enabled ? vipState.value.level : 0);

/** Opens the page about VIP, where it is offered. */
export const openVipHome = (from: string): void =>
  void (vipState.peek().enabled && openPage('vip_home', { uid: currentUserId.peek(), from }));

/** Follows the rank of the signed-in person. */
export function keepVip(session: Scope): void {
  let updatedAt = 0n;
  session.own(() => {
    vipState.value = none;
  });
  subscribePush(
    VIPUpdatePushSchema,
    ({ uid, event }) => {
      if (uid !== currentUserId.peek() || !event.case || event.value.updatedAt < updatedAt) return;
      updatedAt = event.value.updatedAt;
      const level = event.case === 'levelUpgrade' ? event.value.toLevel : vipState.peek().level;
      vipState.value = { ...vipState.peek(), level, value: Number(event.value.value) };
    },
    session,
  );
  whenHeard(async () => {
    const [{ enabled, configs, popupImageUrl: popupUrl }, { level, currentValue }] = await Promise.all([
      unaryCall(VIP.method.getVIPConfig, {}, { silent: true }),
      unaryCall(VIP.method.getCurrentVIPInfo, { uid: currentUserId.peek() }, { silent: true }),
    ]);
    if (!session.ended) vipState.value = { enabled, level, value: Number(currentValue), configs: enabled ? configs : [], popupUrl };
  }, session);
}
