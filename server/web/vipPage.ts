/*
 * Tells the VIP page which ranks there are and how somebody earned points. Records are the 50
 * latest coin payments to the person whose request ID begins with "order ", so coins from tasks or
 * exchanges don't appear. Each coin is one point, and big integers become plain numbers.
 */
import type { Service } from '#server/base/service';
import { textsIn } from '#server/configuration/names';
import { vipRanks } from '#server/profile/vipRanks';

const texts = [
  'VIP rules',
  'VIP records',
  'Each coin that you buy brings one VIP point. A rank that you have reached stays.',
  'You haven’t bought coins yet',
  'Network error',
] as const;

/** How somebody has got their points, the latest first, and how many each rank needs. */
export const describeVip = ({ database }: Service, uid: bigint, { language }: { language: string }) => ({
  texts: textsIn(language, texts),
  ranks: vipRanks.map(({ level, threshold, badgeUrl }) => ({ level, threshold, badgeUrl })),
  records: database
    .all<{ amount: bigint; at: bigint }>(
      "SELECT amount, at FROM payment WHERE to_uid = ? AND currency = 'coin' AND request_id LIKE 'order %' ORDER BY at DESC LIMIT 50",
      [uid],
    )
    .map(({ amount, at }) => ({ points: Number(amount), at: Number(at) })),
});
