/*
 * Follows memberships from purchase to end through a running service, and checks the premium info,
 * the medal worn and the coins left. Time is moved by handing endPremium a copy of the service
 * with a later clock; the other calls keep the real one. Both tests share the service but sign in
 * people of their own.
 */
import { expect, test } from 'vitest';
import { PremiumLevel } from '#proto/premium/premium_info_pb';
import { Premium } from '#proto/premium/premium_pb';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { endPremium, joinPremium } from './premium';
import { standingOf } from './standing';
import { giveDecoration } from './wardrobe';

const service = await useService({ world: 'still' });
/**
 * In seconds, like the expiry in the message, whereas the clock of the service counts
 * milliseconds.
 */
const MONTH = 30 * 86_400;

test('a membership is bought by the month, grows, and ends with what it brought', async () => {
  const { uid, premium } = signedInPerson(service, {}, { premium: Premium });
  const info = async () => (await premium.getUserPremiumInfo({})).premiumInfo;
  const medals = () => standingOf(service, uid).worn.flatMap(({ id }) => (id > 900 && id < 920 ? id : []));
  moveCoins(service, { requestId: 'pocket', to: uid, amount: 2000, reason: 'test' });
  expect(await info()).toBeUndefined();

  joinPremium(service, uid, PremiumLevel.LEVEL_10000, 'first');
  joinPremium(service, uid, PremiumLevel.LEVEL_10000, 'second');
  const renewed = await info();
  expect(renewed).toMatchObject({ level: PremiumLevel.LEVEL_10000, numOfAbility: 3, nameI18n: { defaultValue: 'Pearl' } });
  // A precision of -2 allows a difference of just under 50 seconds, enough for the time the test
  // itself takes.
  expect(Number(renewed!.expireAt!.seconds) - Date.now() / 1000).toBeCloseTo(2 * MONTH, -2);

  joinPremium(service, uid, PremiumLevel.LEVEL_20000, 'third');
  expect(await info()).toMatchObject({ level: PremiumLevel.LEVEL_20000 });
  expect(medals()).toEqual([912]);
  // Two months at 399 and one at 999 leave 203 coins, too few for the 1499 of the next rank tried
  // below.
  expect(balanceOf(service, uid)).toBe(2000n - 2n * 399n - 999n);
  expect(() => joinPremium(service, uid, PremiumLevel.LEVEL_10000, 'less')).toThrow('sold');
  expect(() => joinPremium(service, uid, PremiumLevel.LEVEL_30000, 'too dear')).toThrow();
  expect(await info()).toMatchObject({ level: PremiumLevel.LEVEL_20000 });

  // The upgrade started a month of its own, so a month and a second from now is past its end.
  endPremium({ ...service, now: () => Date.now() + MONTH * 1000 + 1000 });
  expect(await info()).toBeUndefined();
  expect(medals()).toEqual([911]); // of the first two months
});

test('whoever has chosen another medal goes on wearing it', () => {
  const { uid } = signedInPerson(service);
  moveCoins(service, { requestId: 'choice', to: uid, amount: 399, reason: 'test' });
  joinPremium(service, uid, PremiumLevel.LEVEL_10000, 'first');
  // Both outlast the 30 days of the membership. As 901 is still valid too, the check would fail if
  // endPremium changed to it.
  for (const id of [901, 913]) giveDecoration(service, uid, id, 60);
  endPremium({ ...service, now: () => Date.now() + MONTH * 1000 + 1000 });
  expect(standingOf(service, uid).worn.filter(({ id }) => id > 900 && id < 920)).toMatchObject([{ id: 913 }]);
});
