/*
 * Opens gift boxes from the backpack, and gives wands and hats whose content is drawn by chance.
 * All three calls draw with drawGift, where a gift's weight falls as its price rises, and each
 * does its reads and writes in one transaction. Boxes put what was drawn into the caller's own
 * backpack, while wands and hats are paid for in coins and hand the drawn gift to deliver. Wands
 * also keep a sum of points for each person and gift, which can be spent on a draw from the dearer
 * gifts.
 */
import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { GiftType, SendGiftInfoSchema } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { callerOf, languageOf, requestOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { pictureUrl } from '#server/pictures/pictures';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { addToBackpack, backpackOf, takeFromBackpack } from './backpack';
import { pickByChance } from './chance';
import { type GiftData, giftBox, giftOf, surprises } from './giftList';
import { deliver, readWish } from './giving';
import { giftRecordOf, nameIn, POINTS } from './lists';

/** The greatest number that the panel offers */
const MOST_BOXES = 1314;

/** A gift twice as dear comes half as often. */
const drawGift = (from: readonly GiftData[]): GiftData => pickByChance(from, ({ price }) => Math.ceil(100_000 / price))!;

/**
 * Both ends count. Here too the cheap ones lead: a gift for 520 weighs ceil(192.3) = 193, and one
 * for 5200 weighs 20.
 */
const greatGifts = surprises.filter(({ price }) => price >= 520 && price <= 5200);
/**
 * Also the answer when the gift exists but is of the wrong kind for the call.
 */
const noSuchGift = () => refusal(Code.InvalidArgument, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');

export function routes(router: Router, service: Service) {
  const { database } = service;
  router.rpc(GiftSrv.method.openSelfOpen, ({ giftId, giftNum }, context) =>
    database.transaction(() => {
      const uid = callerOf(context);
      const language = languageOf(context);
      // The upper bound also limits the loop below, which draws once for every box.
      if (giftOf(giftId) !== giftBox || giftNum < 1 || giftNum > MOST_BOXES) throw noSuchGift();
      takeFromBackpack(service, uid, giftBox.id, giftNum);
      const found = new Map<GiftData, number>();
      for (let box = 0; box < giftNum; box++) {
        const gift = drawGift(surprises);
        // Counted by kind, so that each kind is written once: boxes with A, B and A give A 2 and B
        // 1.
        found.set(gift, (found.get(gift) ?? 0) + 1);
      }
      for (const [{ id }, amount] of found) addToBackpack(service, uid, id, amount);
      // The balance goes out in hundredths, so 250 coins are 25000. The backpack is read after the
      // new gifts were added, so it shows them.
      return {
        coinFen: balanceOf(service, uid) * 100n,
        giftBoxs: Array.from(found, ([{ id, name, price, icon }, amount]) => ({
          giftId: BigInt(id),
          giftName: { defaultValue: nameIn(language, name) },
          giftNum: BigInt(amount),
          price,
          giftPic: pictureUrl(icon),
        })),
        giftItems: backpackOf(service, uid, language),
      };
    }),
  );

  // Whoever has no row yet has no points.
  const pointsOf = (uid: bigint, giftId: bigint): bigint =>
    database.get<{ points: bigint }>('SELECT points FROM gift_points WHERE uid = ? AND gift_id = ?', [uid, giftId])?.points ?? 0n;

  router.rpc(GiftSrv.method.getLuckyMysteryPoint, ({ giftId }, context) => ({
    sum: BigInt(POINTS.needed),
    point: pointsOf(callerOf(context), giftId),
  }));

  // Each brings points, and enough of them a great gift.
  router.rpc(GiftSrv.method.givingLuckyMysteryGift, ({ exchangeGift, ...wish }, context) => {
    const requestId = requestOf(context);
    return database.transaction(() => {
      const wand = readWish(service, context, wish);
      const { sender, amount, receivers, price } = wand;
      if (wand.data.type !== GiftType.GIFT_TYPE_LUCKY_MYSTERY) throw noSuchGift();
      // Paid before the points are checked; a refusal further down is thrown inside the
      // transaction, so that the payment doesn't stand alone.
      moveCoins(service, { requestId, from: sender, amount: price, reason: `gift ${wand.data.id}` });
      const earlier = Number(pointsOf(sender, wish.giftId));
      // Points count for every piece that arrives: 2 wands for 3 receivers are 6, which need or
      // bring six times the points.
      const count = amount * receivers.length;
      // Keeps the sum from falling below zero, which the table's CHECK would reject.
      if (exchangeGift && earlier < POINTS.needed * count)
        throw refusal(Code.FailedPrecondition, 'POINTS_NOT_ENOUGH', 'You don’t have enough points');
      const points = earlier + count * (exchangeGift ? -POINTS.needed : POINTS.each);
      // Stores the new sum and doesn't add to the old one, as points already includes what was
      // there.
      database.run('INSERT INTO gift_points VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET points = ?3', [sender, wish.giftId, points]);
      const data = exchangeGift ? drawGift(greatGifts) : drawGift(surprises);
      // Only data is replaced: sender, receivers, amount and price stay those of the wand.
      deliver(service, { ...wand, data });
      const list = { giftId: BigInt(data.id), imageUri: pictureUrl(data.icon), amount, price: BigInt(data.price) };
      return { gift: giftRecordOf(data), giftList: [{ list, giftName: { defaultValue: nameIn(languageOf(context), data.name) } }] };
    });
  });

  // Nobody knows what comes out of the hat: all receivers get the same.
  router.rpc(GiftSrv.method.givingMysteryGift, (wish, context) => {
    const requestId = requestOf(context);
    return database.transaction(() => {
      const hat = readWish(service, context, wish);
      if (hat.data.type !== GiftType.GIFT_TYPE_MYSTERY) throw noSuchGift();
      moveCoins(service, { requestId, from: hat.sender, amount: hat.price, reason: `gift ${hat.data.id}` });
      // Drawn once, outside any loop over receivers, and used for the delivery, the picture and
      // the answer alike, so these can't disagree.
      const data = drawGift(surprises);
      // All see the hat first, and then what comes out of it.
      const sendGiftInfo = create(SendGiftInfoSchema, {
        giftId: BigInt(data.id),
        sendGiftType: hat.data.type,
        imageUri: pictureUrl(data.icon),
      });
      deliver(service, { ...hat, data }, { sendGiftInfo });
      const drawn = { giftId: BigInt(data.id), imageUri: pictureUrl(data.icon), amount: hat.amount, price: BigInt(data.price) };
      return { gift: giftRecordOf(data), giftList: [drawn] };
    });
  });
}
