import { Code } from '@connectrpc/connect';
import { CoinUpdateEventSchema, Pay, PopUpTopUpDashboardSchema } from '#proto/pay/pay_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';

export type Currency = 'coin' | 'amethyst' | 'blueDiamond' | 'bean';

const names: Record<Currency, string> = { coin: 'coins', amethyst: 'crystals', blueDiamond: 'diamonds', bean: 'golden beans' };

export interface Movement {
  /** Names what the coins move for, once. `requestOf(context)` names what a call pays for. */
  requestId: string;
  /** Whole coins. */
  amount: number;
  currency?: Currency;
  /** Without a payer or a receiver, the house pays or takes. */
  from?: bigint;
  to?: bigint;
  /** What for, as the person's bill tells it: "gift 12". */
  reason: string;
}

export const balanceOf = ({ database }: Service, uid: bigint, currency: Currency = 'coin'): bigint =>
  database.get<{ amount: bigint }>('SELECT amount FROM balance WHERE uid = ? AND currency = ?', [uid, currency])?.amount ?? 0n;

export const hasMoved = ({ database }: Service, requestId: string): boolean =>
  Boolean(database.get('SELECT 1 FROM payment WHERE request_id = ?', [requestId]));

/** The app answers it with its top-up page. */
const tooFew = (currency: Currency) =>
  refusal(Code.FailedPrecondition, 'BALANCE_NOT_ENOUGH', `You don’t have enough ${names[currency]}`, {
    desc: PopUpTopUpDashboardSchema,
    value: {},
  });

/** Refuses what somebody couldn't pay later. */
export function needCoins(service: Service, uid: bigint, amount: number): void {
  if (balanceOf(service, uid) < amount) throw tooFew('coin');
}

/**
 * Moves coins, or throws: when there are too few, and when this request has moved them already. Put what the coins pay
 * for into the same `database.transaction`: then nobody pays for nothing, and nobody gets what isn't paid.
 */
export function moveCoins(service: Service, { requestId, amount, currency = 'coin', from, to, reason }: Movement): void {
  const { database, now } = service;
  if (!Number.isSafeInteger(amount) || amount <= 0) throw refusal(Code.InvalidArgument, 'INVALID_AMOUNT', 'This amount can’t be paid');
  database.transaction(() => {
    if (hasMoved(service, requestId)) throw refusal(Code.AlreadyExists, 'PAID_ALREADY', 'This has been paid already');
    if (from !== undefined) {
      const paid = database.run('UPDATE balance SET amount = amount - ?1 WHERE uid = ?2 AND currency = ?3 AND amount >= ?1', [
        amount,
        from,
        currency,
      ]);
      if (!paid) throw tooFew(currency);
    }
    if (to !== undefined) {
      database.run('INSERT INTO balance VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET amount = amount + ?3', [to, currency, amount]);
    }
    database.run('INSERT INTO payment VALUES (?, ?, ?, ?, ?, ?, ?)', [requestId, currency, amount, from, to, reason, now()]);
  });
  if (currency === 'coin') {
    for (const uid of [from, to])
      if (uid !== undefined) service.pushToUser(uid, CoinUpdateEventSchema, { uid, coin: balanceOf(service, uid) });
  }
}

export function forgetPerson({ database }: Service, uid: bigint): void {
  for (const table of ['balance', 'bonus_offer']) database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}

export function routes(router: Router, service: Service) {
  router.rpc(Pay.method.getCurrency, (_request, context) => {
    const uid = callerOf(context);
    const coinFen = balanceOf(service, uid) * 100n;
    return {
      coinFen,
      coinFenV2: coinFen,
      amethyst: balanceOf(service, uid, 'amethyst'),
      blueDiamonds: balanceOf(service, uid, 'blueDiamond'),
    };
  });
}
