/*
 * Lets one person use two devices at a service that runs for the test: the first loses its
 * connection while much changes, the second signs in afterwards, and both must then show the same.
 * What they show is gathered mainly from signals that the feature modules export, found by
 * searching their source text, so a new module joins in by itself. The second device needs its
 * modules loaded anew, which is why a device imports them when it is opened.
 */
import { effect, Signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { ValidationSetting } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { PremiumLevel } from '#proto/premium/premium_info_pb';
import { GetOnlineCustomerServiceInfoReqInfo, Profile } from '#proto/profile/profile_pb';
import { Attitude } from '#proto/ugc/enums_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callFor } from '#server/chat/greetings';
import { joinPremium } from '#server/profile/premium';
import { addVipPoints } from '#server/profile/vip';
import { signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService, until } from '#testing';

const service = await connectToService();
const newPerson = (createdAt = Date.now()) =>
  signedInPerson(service, { createdAt }, { friends: Friendship, groups: Group, profile: Profile, posts: Ugc });

const sources = import.meta.glob<string>('../features/**/*.ts', { query: '?raw', import: 'default', eager: true });
/**
 * These are functions that load a module when called, so that the second device gets its own after
 * the reset; the texts above are there at once, for the search.
 */
const modules = import.meta.glob<object>('../features/**/*.ts');
/** All that hears of the person. What hears of a room has a test of its own, and messages are counted. */
const hearing = Object.keys(modules).filter(
  (path) => /\b(subscribePush|whenHeard)\(/.test(sources[path]!) && !/\.test\.|\/room|\/chat\/syncing\//.test(path),
);

/**
 * JSON knows neither bigints nor Maps, so 5n becomes "5" and a Map becomes an object. Undefined
 * turns into null by the default of the parameter; else its key would be dropped, and the signal
 * would be missing from the comparison.
 */
const plain = (value: unknown) =>
  JSON.parse(
    JSON.stringify(value, (_, part = null) =>
      typeof part === 'bigint' ? `${part}` : part instanceof Map ? Object.fromEntries(part) : part,
    ),
  ) as Record<string, unknown>;

async function openDevice({ uid, token }: { uid: bigint; token: string }, friend: bigint) {
  (await import('#core/rpc/endpoints')).setServer(service.address);
  const { appScope, startSession } = await import('#core/session');
  const { isPushConnected } = await import('#core/push');
  await (await import('#core/database/database')).openUserDatabase(uid);
  (await import('#core/push/pushStream')).keepPersonalPush(appScope);
  startSession(uid, token);
  (await import('#features/account/session/myProfile')).startMyProfile(appScope);
  (await import('./keepers')).keepSession(appScope);
  (await import('#features/profile/visitors/visitors')).followVisitors();
  await (await import('#features/contacts/closeFriends/newcomerNews')).lookForNewcomers();

  const exported = (await Promise.all(hearing.map((path) => modules[path]!()))).flatMap((module) => Object.entries(module));
  const signals = exported.filter((entry): entry is [string, Signal] => entry[1] instanceof Signal);
  const { standingOf } = await import('#features/people/standing');
  const { presenceOf } = await import('#features/contacts/presence');
  const { bondsOf } = await import('#features/contacts/bonds');
  // These belong to one person and are handed out by a function, so the search among the exports
  // doesn't find them.
  signals.push(['standing', standingOf(uid) as Signal], ['presence', presenceOf(friend) as Signal], ['bonds', bondsOf(friend) as Signal]);
  let shown: Record<string, unknown> = {};
  // Reading the values here makes the effect run again when one of them changes. It puts a new
  // object in place of the old one, so what a caller took earlier stays as it was.
  appScope.own(
    effect(() => {
      shown = plain(Object.fromEntries(signals.map(([name, { value }]) => [name, value])));
    }),
  );
  return { isHeard: isPushConnected, shown: () => shown, close: () => appScope.end() };
}

/**
 * Everything that is kept for the session is held to this, without a word about it here: after the connection was lost it shows
 * what a device shows on which the person signs in now. What doesn't has forgotten `whenHeard`; what has not changed meanwhile
 * needs a change below.
 */
test('after a lost connection a device shows what one shows that signs in now', async () => {
  const [me, writer, friend] = [newPerson(1), newPerson(1), newPerson()];
  await me.friends.follow({ toUid: writer.uid });
  const { groupId } = await friend.groups.createGroup({ name: 'Owls' });
  const { groupId: ownGroup } = await me.groups.createGroup({ name: 'Poets', validationSetting: ValidationSetting.SETTING_ON });
  const { postInfo } = await me.posts.createPost({ content: 'Hello' });
  const device = await openDevice(me, friend.uid);
  await until(() => expect(device.shown()).toMatchObject({ ownGroups: [{}], bonds: [], presence: {}, vipState: { enabled: true } }));
  const before = device.shown();

  // For three seconds: the app connects again by itself.
  service.endUserPushes(me.uid);
  // What changes on the service from here on can't reach the device as a push.
  await until(() => expect(device.isHeard.value).toBe(false));
  await me.profile.updateProfile({ nickname: 'Anabel' });
  newPerson();
  await writer.posts.createPost({ content: 'Good morning' });
  await me.groups.joinGroupWithValidation({ groupId });
  await friend.groups.joinGroupWithValidation({ groupId: ownGroup, joinReason: 'I write' });
  await me.groups.updateGroup({ groupId: ownGroup, name: 'Writers' });
  await friend.friends.follow({ toUid: me.uid });
  await friend.profile.addVisitRecord({ host: me.uid });
  await friend.posts.expressAttitude({ object: { target: { case: 'postId', value: postInfo!.id } }, attitude: Attitude.LIKE });
  const { inviteId } = await friend.friends.inviteRelation({ targetUid: me.uid, type: RelationShipType.RelationType_CP });
  await me.friends.respondRelationInvite({ inviteId, accept: true });
  addVipPoints(service, me.uid, 100_000);
  callFor(service, friend.uid, me.uid);
  await me.profile.getOnlineCustomerServiceInfo({ info: GetOnlineCustomerServiceInfoReqInfo.INFO_CLIENT });
  // Takes the id from the person's talk, so it adds nothing unless the request before it has left
  // one in help_talk.
  service.database.run("INSERT INTO help_line (talk, text) SELECT id, 'Hello' FROM help_talk WHERE uid = ?", [me.uid]);
  service.database.run('INSERT INTO agency_member VALUES (?, 1)', [me.uid]);
  moveCoins(service, { requestId: 'top up', to: me.uid, amount: 500, reason: 'top up' });
  joinPremium(service, me.uid, PremiumLevel.LEVEL_10000, 'one tap');
  await friend.profile.updateProfile({ nickname: 'Ben' });
  // Had the app connected again by now, some changes could have come as pushes, and the test would
  // no longer show that missed ones are made up for.
  expect(device.isHeard.value).toBe(false);

  vi.resetModules(); // the app anew, which knows nothing of what this one has kept
  const other = await openDevice(me, friend.uid);
  await until(() => expect(other.isHeard.value && device.isHeard.value).toBe(true));
  // Both may still be fetching when they are connected, so the comparison is repeated until it
  // holds.
  await until(() => expect(device.shown()).toEqual(other.shown()));
  // Names the signals that are the same as before the loss. Were bonds still [], the list would
  // hold its name and the test would fail, since two devices that agree on something unchanged
  // prove nothing.
  expect(Object.keys(before).filter((name) => JSON.stringify(before[name]) === JSON.stringify(device.shown()[name]))).toEqual([]);
  device.close();
  other.close();
});
