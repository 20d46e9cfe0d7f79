import { OvoRecommendNotifyMessageSchema } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import type { Service } from '#server/base/service';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { type Call, otherThan } from './call';

const MINUTE_MS = 60_000;
const INCOME_PERCENT = 80;
/** What is left moves on with the clock; only more than this is news. */
const SAME_MS = 3000;
/** Who hangs up after such a silence does so because the connection is away. */
const LOST_MS = 5000;

const nameOf = ({ id }: Call, minute: number) => `call ${id} minute ${minute}`;

/** What the one who is paid has earned so far, in blue diamonds. */
export const incomeOf = ({ price, paid_minutes }: Call): number => Number(paid_minutes) * incomeOfMinute(price);
export const incomeOfMinute = (price: bigint): number => Math.floor((Number(price) * INCOME_PERCENT) / 100);

function earn(service: Service, call: Call, minute: number): void {
  const amount = incomeOfMinute(call.price);
  if (!minute || !amount) return;
  const reason = `${nameOf(call, minute)} income`;
  moveCoins(service, {
    requestId: reason,
    to: otherThan(call, call.payer!),
    amount,
    currency: 'blueDiamond',
    reason,
  });
}

/**
 * Takes the coins for a minute when it begins, by the time that both were connected. Tells whether the payer is short
 * of coins, or what is left has changed.
 */
export function payMinute(service: Service, call: Call): 'short' | 'changed' | undefined {
  const { database, now } = service;
  const payer = call.payer!;
  const [price, paid, talked] = [Number(call.price), Number(call.paid_minutes), Number(call.talked_ms)];
  const minute = Math.floor(talked / MINUTE_MS) + 1;
  if (minute > paid) {
    if (balanceOf(service, payer) < call.price) return 'short';
    moveCoins(service, { requestId: nameOf(call, minute), from: payer, amount: price, reason: nameOf(call, minute) });
    earn(service, call, minute - 1);
    database.run('UPDATE call SET paid_minutes = ? WHERE id = ?', [minute, call.id]);
  }
  const more = Number(balanceOf(service, payer) / call.price);
  const paidUntil = now() + (Math.max(minute, paid) + more) * MINUTE_MS - talked;
  if (minute === paid && Math.abs(paidUntil - Number(call.paid_until)) < SAME_MS) return undefined;
  database.run('UPDATE call SET paid_until = ? WHERE id = ?', [paidUntil, call.id]);
  if (!more) {
    const localizableString = {
      namespace: 'app',
      id: 'pay_call_not_enough_tips',
      defaultValue: 'Not enough coins. Top up to keep talking.',
    };
    service.pushToUser(payer, OvoRecommendNotifyMessageSchema, { event: { case: 'chargeNotify', value: { localizableString } } });
  }
  return 'changed';
}

/**
 * The last minute is earned as well, unless the one who is paid broke it off before half of it was over: by a lost
 * connection, or in the first minute by hanging up. Then it costs nothing. Who pays can't get it back by going away.
 */
export function settle(service: Service, call: Call, { by, isPaidHere }: { by: bigint | undefined; isPaidHere: boolean }): void {
  const minute = Number(call.paid_minutes);
  const isLost = !isPaidHere && Number(call.ended_at) - Number(call.together_at) > LOST_MS;
  const isLeft = minute === 1 && by !== undefined && by !== call.payer;
  const isHalfOver = Number(call.talked_ms) % MINUTE_MS >= MINUTE_MS / 2;
  if (isHalfOver || !(isLost || isLeft)) earn(service, call, minute);
  else if (minute) {
    const reason = `${nameOf(call, minute)} back`;
    moveCoins(service, { requestId: reason, to: call.payer!, amount: Number(call.price), reason });
    service.database.run('UPDATE call SET paid_minutes = paid_minutes - 1 WHERE id = ?', [call.id]);
  }
}
