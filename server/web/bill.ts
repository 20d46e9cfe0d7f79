import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { giftOf } from '#server/gifts/giftList';
import { nameIn } from '#server/gifts/lists';
import { decorationOf } from '#server/profile/decorations';
import { userInfoOf } from '#server/profile/people';
import { premiumRanks } from '#server/profile/premium';
import type { Currency } from '#server/wallet/wallet';

const REFUND = / (back|returned)$/;

/** What coins have moved for, by the reasons that `moveCoins` was given; the first that fits. What people get besides is a reward. */
const occasions: readonly (readonly [RegExp, string])[] = [
  [/^call/, 'Voice call'], // also one whose last minute came back
  [REFUND, 'Refunded'],
  [/^won with gift/, 'Reward'],
  [/^gift/, 'Gift'],
  [/^companion/, 'Playmate order'],
  [/^lucky bag/, 'Lucky bag'],
  [/wheel/, 'Lucky wheel'],
  [/^championship/, 'Tournament'],
  [/^background/, 'Room background'],
  [/^decoration/, 'Decorations'],
  [/^premium/, 'Aristocracy'],
  [/^fly message/, 'Message'],
  [/^crystals/, 'Crystals'],
  [/^income/, 'Diamonds from orders and calls'],
  [/^bought/, 'Recharge'],
];
const occasionOf = (reason: string): string => occasions.find(([pattern]) => pattern.test(reason))?.[1] ?? 'Reward';

/** Which gift it was, who played or talked, what was bought or given back. */
function subjectOf(service: Service, uid: bigint, reason: string, language: string): string {
  const [, kind, id = ''] = /(gift|companion|call|decoration|premium) (\d+)/.exec(reason) ?? [];
  const otherIn = (sql: string) => {
    const other = service.database.get<{ uid: bigint }>(sql, [uid, BigInt(id)])?.uid;
    return other === undefined ? '' : (userInfoOf(service, other).nickname ?? '');
  };
  switch (kind) {
    case 'gift':
      return nameIn(language, giftOf(BigInt(id))?.name ?? '');
    case 'companion':
      return otherIn('SELECT iif(uid = ?1, companion_uid, uid) AS uid FROM companion_order WHERE id = ?2');
    case 'call':
      return otherIn('SELECT iif(caller = ?1, callee, caller) AS uid FROM call WHERE id = ?2');
    case 'decoration':
      return named(decorationOf(BigInt(id))?.name ?? '', language);
    case 'premium':
      return named(premiumRanks.find(({ level }) => level === Number(id))?.name ?? '', language);
    default:
      return REFUND.test(reason) ? named(occasionOf(reason.replace(REFUND, '')), language) : '';
  }
}

const pictures: Record<Currency, string> = { coin: 'coin', amethyst: 'crystal-ball', blueDiamond: 'gem-stone', bean: 'bean' };
const FIRST = 20;
const MOST = 500;

/**
 * The latest coins, diamonds and crystals that came and went. A call is paid by the minute, and stands there once; crystals
 * that were bought stand there as the coins that they cost.
 */
export function billOf(service: Service, uid: bigint, language: string, wanted: number) {
  const length = Math.min(Math.max(FIRST, wanted || 0), MOST);
  const payments = service.database.all<{ amount: bigint; currency: Currency; reason: string; at: bigint }>(
    `SELECT sum(iif(to_uid = ?1, amount, -amount)) AS amount, currency, reason, max(at) AS at
     FROM (SELECT * FROM payment WHERE currency <> 'bean' AND NOT (currency = 'amethyst' AND reason = 'crystals') AND (from_uid = ?1 OR to_uid = ?1) ORDER BY at DESC LIMIT ?2)
     GROUP BY currency, iif(reason LIKE 'call % minute %', substr(reason, 1, instr(reason, ' minute')), request_id)
     HAVING sum(iif(to_uid = ?1, amount, -amount)) <> 0 ORDER BY at DESC LIMIT ?3`,
    [uid, MOST, length + 1],
  );
  return {
    hasMorePayments: payments.length > length && length < MOST,
    payments: payments.slice(0, length).map(({ amount, currency, reason, at }) => ({
      amount: Number(amount),
      picture: pictures[currency],
      what: named(occasionOf(reason), language),
      subject: subjectOf(service, uid, reason, language),
      at: Number(at),
    })),
  };
}
