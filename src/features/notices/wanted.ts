import { create } from '@bufbuild/protobuf';
import { whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { preferenceStore } from '#core/store/settings';
import { sharedSettings } from '#core/store/sharedSettings';
import { type PushSettingResp, PushSettingSchema, Push as Service } from '#proto/offline_push/offline_push_pb';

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
const settingOf = ({ setting }: PushSettingResp) => setting ?? everything;
const read = async () => settingOf(await unaryCall(Service.method.getPushSetting, {}, { silent: true }));
const settings = sharedSettings(read);

/** Everything is wanted until the service says otherwise. */
export function wantsKind(kind: Kind): boolean {
  const setting = settings.current.value ?? everything;
  return !setting.newMsgAlertDisable && !setting[kinds[kind]];
}

/** Whether news of this kind may show for a moment over whatever the person looks at. */
export const wantsBanner = (kind: Kind = 'all'): boolean => wantsKind(kind) && wantsWay('banner');

export const loadWantedKinds = settings.load;

/** Knows what the signed-in person wants to hear of, until they sign out. */
export const keepWantedKinds = (session: Scope): unknown => whenHeard(loadWantedKinds, session);

/** Who doesn't want to hear from strangers doesn't want their greetings either. */
export const setWantsKind = (kind: Kind, wanted: boolean): Promise<void> =>
  // The service takes all of it at once, and another device may have changed the rest.
  settings.change(async () => {
    const also = kind === 'strangers' ? { greetFollowMsgAlertDisable: !wanted } : {};
    const setting = { ...(await read()), ...also, [kinds[kind]]: !wanted };
    return settingOf(await unaryCall(Service.method.pushSetting, { setting }));
  });
