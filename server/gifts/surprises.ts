import { Code } from '@connectrpc/connect';
import { OpenSelfOpenResSchema } from '#proto/gift/backpack_pb';
import { GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GivingMysteryGiftRespSchema } from '#proto/gift/mystery_gifts_pb';
import { callerOf, languageOf, requestOf } from '#server/caller';
import { pictureUrl } from '#server/pictures';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { addToBackpack, backpackOf, takeFromBackpack } from './backpack';
import { pickByChance } from './chance';
import { type GiftData, giftBox, giftOf, surprises } from './giftList';
import { deliver, once, readWish } from './giving';
import { giftRecordOf, nameIn } from './lists';

const MOST_BOXES = 100;

/** A gift twice as dear comes half as often. */
const drawGift = (): GiftData => pickByChance(surprises, ({ price }) => Math.ceil(100_000 / price))!;

export function routes(router: Router, service: Service) {
  router.rpc(GiftSrv.method.openSelfOpen, ({ giftId, giftNum }, context) =>
    once(service, requestOf(context), OpenSelfOpenResSchema, () => {
      const uid = callerOf(context);
      const language = languageOf(context);
      if (giftOf(giftId) !== giftBox || giftNum < 1 || giftNum > MOST_BOXES) {
        throw refusal(Code.InvalidArgument, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');
      }
      takeFromBackpack(service, uid, giftBox.id, giftNum);
      const found = new Map<GiftData, number>();
      for (let box = 0; box < giftNum; box++) {
        const gift = drawGift();
        found.set(gift, (found.get(gift) ?? 0) + 1);
      }
      for (const [{ id }, amount] of found) addToBackpack(service, uid, id, amount);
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

  // Nobody knows what comes out of the hat: all receivers get the same.
  router.rpc(GiftSrv.method.givingMysteryGift, (wish, context) => {
    const requestId = requestOf(context);
    return once(service, requestId, GivingMysteryGiftRespSchema, () => {
      const hat = readWish(service, callerOf(context), wish);
      if (hat.data.type !== GiftType.GIFT_TYPE_MYSTERY) {
        throw refusal(Code.InvalidArgument, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');
      }
      moveCoins(service, { requestId, from: hat.sender, amount: hat.price, reason: `gift ${hat.data.id}` });
      const data = drawGift();
      deliver(service, { ...hat, data });
      const drawn = { giftId: BigInt(data.id), imageUri: pictureUrl(data.icon), amount: hat.amount, price: BigInt(data.price) };
      return { gift: giftRecordOf(data), giftList: [drawn] };
    });
  });
}
