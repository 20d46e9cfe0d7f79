import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { runWhenOnline, unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { sessionScope } from '#core/session';
import { guardedStoreOperation } from '#core/store/guardedStoreOperation';
import { preferenceStore } from '#core/store/settings';
import { type PushSetting, type PushSettingResp, PushSettingSchema, Push as Service } from '#proto/offline_push/offline_push_pb';

/** How news can make itself noticed on this device. */
const ways = { banner: 'PushHiveInAppAlertKey', sound: 'PushHiveBeepAlertKey', vibration: 'PushHiveShockAlertKey' } as const;
export type Way = keyof typeof ways;

export const wantsWay = (way: Way): boolean => preferenceStore.get(ways[way], true);
export const setWantsWay = (way: Way, wanted: boolean): void => preferenceStore.set(ways[way], wanted);

/** What can be left unannounced, on all devices of a person. */
const kinds = {
  all: 'newMsgAlertDisable',
  strangers: 'strangerMsgAlertDisable',
  greetings: 'greetFollowMsgAlertDisable',
  interactions: 'interactMsgAlertDisable',
  gameInvitations: 'teamGameInviteMsgAlertDisable',
} as const;
export type Kind = keyof typeof kinds;

const everything = create(PushSettingSchema);
const setting = signal<PushSetting>(everything);

/** Everything is wanted until the service says otherwise. */
export const wantsKind = (kind: Kind): boolean => !setting.value.newMsgAlertDisable && !setting.value[kinds[kind]];

/** Whether news of this kind may show for a moment over whatever the person looks at. */
export const wantsBanner = (kind: Kind = 'all'): boolean => wantsKind(kind) && wantsWay('banner');

/** Knows what the signed-in person wants to hear of, until they sign out. */
export function keepWantedKinds(session: Scope): void {
  session.own(() => {
    setting.value = everything;
  });
  void loadWantedKinds();
}

export async function loadWantedKinds(): Promise<void> {
  const session = sessionScope();
  const ask = () => unaryCall(Service.method.getPushSetting, {}, { silent: true, signal: session.signal });
  try {
    take(await runWhenOnline(ask, session, setting));
  } catch (error) {
    logWarn('OfflineMsgSetting', 'the setting could not be read', error);
  }
}

/** Who doesn't want to hear from strangers doesn't want their greetings either. */
export const setWantsKind = (kind: Kind, wanted: boolean): Promise<void> =>
  // The service takes all of it at once: the next change has to know of this one.
  guardedStoreOperation(setting, async () => {
    const also = kind === 'strangers' ? { greetFollowMsgAlertDisable: !wanted } : {};
    const changed = { ...setting.peek(), ...also, [kinds[kind]]: !wanted };
    take(await unaryCall(Service.method.pushSetting, { setting: changed }, { signal: sessionScope().signal }));
  });

function take(answer: PushSettingResp) {
  setting.value = answer.setting ?? everything;
}
