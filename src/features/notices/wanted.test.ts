/*
 * Runs the settings for news against a test service, with other people and a second device acting
 * through their own calls. Each test signs in somebody new and changes settings through
 * setWantsKind. What then counts is which pushes arrive, or what wantsKind says afterwards.
 */
import { expect, test } from 'vitest';
import { subscribePush } from '#core/push';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, sessionScope, startSession } from '#core/session';
import { loadPrivacy, privacySwitch, setPrivacySwitch } from '#features/profile/settings/privacy';
import { Friendship } from '#proto/friendship/friendship_pb';
import { InAppNotificationSchema, Push, PushType } from '#proto/offline_push/offline_push_pb';
import { PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { Profile } from '#proto/profile/profile_pb';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { loadWantedKinds, setWantsKind, wantsKind } from './wanted';

const service = await connectToService();
keepPersonalPush(appScope);

test('the service tells only of what the person wants to hear of', async () => {
  const [ana, ben, cem] = ['Ana', 'Ben', 'Cem'].map((nickname) => signedInPerson(service, { nickname }, { friends: Friendship }));
  startSession(ana!.uid, ana!.token);
  const heard: PushType[] = [];
  subscribePush(InAppNotificationSchema, ({ pushType }) => void heard.push(pushType), sessionScope());
  // Nobody may follow Ana before the service counts her as connected, as the test listens for live
  // pushes.
  await until(() => expect(service.isConnected(ana!.uid)).toBe(true));

  await setWantsKind('interactions', false);
  // Ben follows while interactions are switched off and Cem after they are on again, so a single
  // follow is expected, not two.
  await ben!.friends.follow({ toUid: ana!.uid });
  await setWantsKind('interactions', true);
  await cem!.friends.follow({ toUid: ana!.uid });
  await until(() => expect(heard).toEqual([PushType.PUSH_TYPE_FOLLOW]));
});

test('what one device has switched off stays off when another one changes something else', async () => {
  const { uid, token, ...elsewhere } = signedInPerson(service, {}, { notices: Push, profile: Profile });
  startSession(uid, token);
  await Promise.all([loadWantedKinds(), loadPrivacy()]);
  // Comes after this device has loaded its settings, so its own copy is now out of date.
  // setWantsKind therefore reads anew before it writes the whole setting; writing the old copy
  // back would switch interactions on again.
  await elsewhere.notices.pushSetting({ setting: { interactMsgAlertDisable: true } });
  const privacyType = { typ: PrivacyTypeTyp.VISIT_TRACE };
  await elsewhere.profile.setPrivacySetting({
    privacySettingList: [{ privacyType, choice: { case: 'boolChoice', value: { isOn: false } } }],
  });
  await setWantsKind('strangers', false);
  await setPrivacySwitch(PrivacyTypeTyp.SHOW_CHANNEL_IN_HOME, false);
  await loadPrivacy();
  expect([wantsKind('interactions'), privacySwitch(PrivacyTypeTyp.VISIT_TRACE)]).toEqual([false, false]);
});

test('without strangers come no greetings, and a new device knows it', async () => {
  const { uid, token } = signedInPerson(service, { nickname: 'Ana' }, {});
  startSession(uid, token);
  await setWantsKind('strangers', false);
  expect(wantsKind('greetings')).toBe(false);
  // Each change reads the whole setting and writes it back. If both read before either wrote, the
  // later write would undo the earlier one, and gameInvitations could end up wanted.
  await Promise.all([setWantsKind('gameInvitations', false), setWantsKind('all', false)]); // faster than the service answers
  // While "all" is off, wantsKind is false for every kind, which would hide what the single
  // switches say.
  await setWantsKind('all', true);
  await loadWantedKinds();
  const kinds = ['strangers', 'greetings', 'gameInvitations', 'interactions'] as const;
  expect(kinds.map(wantsKind)).toEqual([false, false, false, true]);
});
