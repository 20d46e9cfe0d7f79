/*
 * Keeps the gifts that people own and lets them give these instead of paying. Each kind is a row
 * of `backpack` with an amount, which `addToBackpack` raises and `takeFromBackpack` lowers. Giving
 * reads the wish, takes the gifts out unless the house pays, delivers them and answers with what
 * is left, all in one transaction, so a refusal on the way undoes the rest.
 */
import { Code } from '@connectrpc/connect';
import { Backpack } from '#proto/gift/backpack_pb';
import { GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { isFirstGift } from './firstGift';
import { giftOf } from './giftList';
import { deliver, readWish } from './giving';
import { giftRecordOf } from './lists';

/**
 * Makes keys such as "gift 41". `backpackOf` looks for the same prefix and cuts it off again, so
 * the form must change in both places, and in stored rows too.
 */
const itemOf = (giftId: number) => `gift ${giftId}`;

/** The gifts that somebody has and can give without paying. */
export function backpackOf({ database, now }: Service, uid: bigint, language: string) {
  // Without an `expires_at` the comparison gives NULL, which `coalesce` turns into 1: such gifts
  // don't run out. Rows used up stay at 0 and are left out here.
  const rows = database.all<{ item: string; amount: bigint }>(
    `SELECT item, amount FROM backpack WHERE uid = ? AND item LIKE 'gift %' AND amount > 0 AND coalesce(expires_at > ?, 1)`,
    [uid, now()],
  );
  return rows.flatMap(({ item, amount }) => {
    const gift = giftOf(Number(item.slice('gift '.length)));
    // An item whose number is no longer in the gift list is passed over, so one old row doesn't
    // spoil the whole answer.
    return gift ? [{ info: giftRecordOf(gift, language), count: Number(amount) }] : [];
  });
}

/** Puts gifts into somebody's backpack. */
export function addToBackpack({ database }: Service, uid: bigint, giftId: number, amount: number): void {
  database.run('INSERT INTO backpack (uid, item, amount) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET amount = amount + ?3', [
    uid,
    itemOf(giftId),
    amount,
  ]);
}

/** Takes gifts out of somebody's backpack, or refuses. */
export function takeFromBackpack({ database, now }: Service, uid: bigint, giftId: number, amount: number): void {
  // The check and the subtraction are one statement, so the amount can't go below zero. Of 5
  // gifts, taking 3 leaves 2; taking 3 again matches no row, changes nothing and is refused.
  const taken = database.run(
    'UPDATE backpack SET amount = amount - ?1 WHERE uid = ?2 AND item = ?3 AND amount >= ?1 AND coalesce(expires_at > ?4, 1)',
    [amount, uid, itemOf(giftId), now()],
  );
  if (!taken) throw refusal(Code.FailedPrecondition, 'BACKPACK_NOT_ENOUGH', 'You don’t have enough of this gift');
}

/**
 * Gift numbers, offered to everybody in this order after what they own. One that `giftOf` doesn't
 * know is left out.
 */
const QUICK_GIFTS = [1, 4, 6, 8, 41];

/** What somebody gave stays on the walls of those who got it. */
export function forgetPerson({ database }: Service, uid: bigint): void {
  // Table names can't be bound as values, so they are put into the text from this fixed list; each
  // table named here needs a `uid` column.
  for (const table of ['backpack', 'gift_points', 'person_day']) database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}

export function routes(router: Router, service: Service) {
  // What somebody owns goes first: it costs them nothing.
  router.rpc(GiftSrv.method.getQuickGiftList, (_request, context) => {
    const language = languageOf(context);
    return {
      list: [
        ...backpackOf(service, callerOf(context), language)
          .filter(({ info }) => info.giftType !== GiftType.GIFT_TYPE_SELF_OPEN) // a box is opened, not given
          .map(({ info, count }) => ({ gift: info, num: BigInt(count) })),
        ...QUICK_GIFTS.flatMap((id) => giftOf(id) ?? []).map((gift) => ({ gift: giftRecordOf(gift, language) })),
      ],
    };
  });
  // Unlike the quick list, this one keeps the boxes, so their owner can find them.
  router.rpc(Backpack.method.getGiftItemList, (_request, context) => ({
    giftList: backpackOf(service, callerOf(context), languageOf(context)),
  }));

  router.rpc(GiftSrv.method.givingBackpackGift, (wish, context) =>
    service.database.transaction(() => {
      const gift = readWish(service, context, wish);
      // Has to be asked before `deliver`: the free gift is only for somebody without any
      // `gift_record` as sender.
      if (!isFirstGift(service, gift, wish.from)) {
        // Everyone gets the full amount: 2 gifts for each of 3 people take 6 from the backpack.
        takeFromBackpack(service, gift.sender, gift.data.id, gift.amount * gift.receivers.length);
      }
      deliver(service, gift, { isAll: wish.isAll, comboEnd: wish.comboEnd });
      return { giftItems: backpackOf(service, gift.sender, languageOf(context)) };
    }),
  );
}
