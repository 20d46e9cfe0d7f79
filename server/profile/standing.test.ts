/*
 * Checks how gifts, VIP points and decorations turn into the standing that others see. The tests
 * share one service and its database, and keep out of each other's way by signing in new people.
 * They change things through the RPC clients or by calling the server's functions directly, then
 * read the result through standingOf or an RPC answer.
 */
import { expect, test } from 'vitest';
import { DecorationType } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { Premium } from '#proto/premium/premium_pb';
import { VIP } from '#proto/vemo/vip/vip_pb';
import { setFollow } from '#server/contacts/follows';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { buyDecoration } from '#server/web/decorationPage';
import { standingOf } from './standing';
import { addVipPoints } from './vip';
import { giveDecoration, wear } from './wardrobe';

const service = await useService();

test('levels rise with gifts, and bring both people closer', async () => {
  const ana = signedInPerson(service);
  const ben = signedInPerson(service);
  moveCoins(service, { requestId: 'pocket', to: ana.uid, amount: 1000, reason: 'test' });
  const tagsOf = async () =>
    (await callAs(service, Friendship, ana.token).batchGetFriendsIdentityTags({ uidList: [ben.uid] })).friends[`${ben.uid}`];
  // The baseline: Ben has no entry before the gift, so the tags expected below can only come from
  // it.
  expect(await tagsOf()).toBeUndefined();

  await callAs(service, GiftSrv, ana.token).givingImGift({ receiver: ben.uid, giftId: 11n, amount: 1 });
  // The gift counts 520 coins, as the score below shows: floor(sqrt(520 / 50)) = floor(3.22) = 3.
  // Only the giver's wealth rises here; the same 520 coins raise Ben's charm to 3.
  expect(standingOf(service, ana.uid)).toMatchObject({ wealthLevel: 3, charmLevel: 0 });
  expect(await tagsOf()).toMatchObject({ charmLevel: 3, intimacyInfo: { peerUid: ben.uid, score: 520, badgeLevel: 5 } });
});

test('a VIP rank brings what belongs to it, and one piece of each kind is worn', async () => {
  const { uid, token } = signedInPerson(service);
  giveDecoration(service, uid, 101);
  // One point short of 500 still leaves level 0. The next 1001 make 1500 in total, which is level
  // 2.
  addVipPoints(service, uid, 499);
  expect((await callAs(service, VIP, token).getCurrentVIPInfo({})).level).toBe(0);
  addVipPoints(service, uid, 1001);
  const worn = () => standingOf(service, uid).worn.map(({ id }) => id);
  expect(await callAs(service, VIP, token).getCurrentVIPInfo({})).toMatchObject({ level: 2, currentValue: 1500n });
  // Piece 101, given at the start, is gone from the list because 102 has taken its place. The
  // order is ascending because standingsOf sorts by decoration.
  expect(worn()).toEqual([102, 202]);
  // Taking 102 off doesn't bring 101 back: the place stays empty.
  wear(service, uid, 102, false);
  expect(worn()).toEqual([202]);
  wear(service, uid, 204); // nobody puts on what they don't own
  expect(worn()).toEqual([202]);
});

test('who follows somebody and has the app open sees at once what they put on', () => {
  const [mia, fan, away] = [signedInPerson(service).uid, signedInPerson(service).uid, signedInPerson(service).uid];
  for (const uid of [fan, away]) setFollow(service, uid, mia);
  const heard: unknown[] = [];
  // Records the call instead of sending, so the test sees both who is told and what.
  const pushToUsers: typeof service.pushToUsers = (uids, _, news) => void heard.push([uids, news]);
  // A copy of the service with two members replaced: the database is the real one, but only fan
  // seems to be connected.
  giveDecoration({ ...service, isConnected: (uid) => uid === fan, pushToUsers }, mia, 101);
  // A single push reaches both. Mia is told as well, although isConnected says no for her, while
  // away follows her and is left out.
  expect(heard).toMatchObject([[[mia, fan], { uid: mia, decorationId: 101n }]]);
});

test('what has run out is not worn any more', () => {
  const { uid } = signedInPerson(service);
  giveDecoration(service, uid, 103, 1);
  // One day and one millisecond ahead. standingsOf takes the time from the service it is given, so
  // a replaced now is enough to let the piece run out without waiting.
  const tomorrow = { ...service, now: () => Date.now() + 86_400_001 };
  expect(standingOf(service, uid).worn.map(({ type }) => type)).toEqual([DecorationType.HEADWEAR]);
  expect(standingOf(tomorrow, uid).worn).toEqual([]);
});

test('decorations are bought once per request, and only for coins that one has', () => {
  const { uid } = signedInPerson(service);
  moveCoins(service, { requestId: 'for a frame', to: uid, amount: 300, reason: 'test' });
  // Returns a function instead of buying at once, because toThrow has to make the call itself to
  // catch the error.
  const buy = (id: number, requestId: string) => () => buyDecoration(service, uid, { id, requestId });
  expect(buy(102, 'a')).toThrow('sold'); // comes with VIP alone
  buy(101, 'b')();
  expect(buy(101, 'b')).toThrow('paid already');
  // 300 coins less one payment of 299 leave 1; the repeated request 'b' was refused without taking
  // any more.
  expect(balanceOf(service, uid)).toBe(1n);
  expect(buy(103, 'c')).toThrow('enough coins');
  expect(standingOf(service, uid).worn.map(({ id }) => id)).toEqual([101]);
});

test('a suspended VIP rank brings nothing, and its page says which one it was', async () => {
  const { uid, vip, premium } = signedInPerson(service, {}, { vip: VIP, premium: Premium });
  const backgrounds = async () => (await premium.batchGetPremiumChatBackground({ targetUidList: [uid] })).chatBackgroundList.length;
  addVipPoints(service, uid, 5000);
  // Reduces the answer to level, original level and whether it is suspended, so one comparison
  // covers them together.
  const home = async () => (({ level, originLevel, frozen }) => [level, originLevel, frozen])(await vip.getVIPHomeInfo({}));
  expect(await home()).toEqual([3, 3, false]);
  expect(await backgrounds()).toBe(1);
  // Only the flag is set and the points stay, which is why the page can still name level 3 while
  // the level in force is 0.
  service.database.run('UPDATE earned SET vip_frozen = 1 WHERE uid = ?', [uid]);
  expect(await home()).toEqual([0, 3, true]);
  expect(standingOf(service, uid).vipLevel).toBe(0);
  expect(await backgrounds()).toBe(0);
});
