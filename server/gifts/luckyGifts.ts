import { randomUUID } from 'node:crypto';
import { Code } from '@connectrpc/connect';
import { GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { requestOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { tellWorld } from '#server/room/worldBanners';
import { moveCoins } from '#server/wallet/wallet';
import { DRAWS, pickByChance, wins } from './chance';
import { deliver, type RoomGift, readWish } from './giving';
import { giftRecordOf } from './lists';

const BIG_WIN = 50;
/** The same gift again within this time counts on. */
const COMBO_MS = 8000;

const draw = (): number => pickByChance(wins, ({ chances }) => chances, DRAWS)?.times ?? 0;

/** How splendidly a win is shown, from 1 to 4. */
const tierOf = (times: number) => (times >= 100 ? 4 : times >= BIG_WIN ? 3 : times >= 5 ? 2 : times ? 1 : 0);

/** Takes the price and gives back what was won, for each receiver as much. */
function giveLucky(service: Service, requestId: string, gift: RoomGift, comboId: string): number {
  const { data, amount, sender, receivers, price } = gift;
  if (data.type !== GiftType.GIFT_TYPE_BACK_COINS_MYSTERY) {
    throw refusal(Code.InvalidArgument, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');
  }
  moveCoins(service, { requestId, from: sender, amount: price, reason: `gift ${data.id}` });
  const multiplier = draw();
  const won = price * multiplier;
  // The caller chooses how a request's name ends, so what sets this one apart stands in front.
  if (won) moveCoins(service, { requestId: `won ${requestId}`, to: sender, amount: won, reason: `won with gift ${data.id}` });
  deliver(service, gift, {
    comboId,
    comboCount: amount,
    backCoins: BigInt(won / receivers.length),
    multiplier,
    comboTier: tierOf(multiplier),
    isBigReward: multiplier >= BIG_WIN,
    // A row has lines of its own in the chat.
    disableChannelIm: comboId !== '',
  });
  if (multiplier >= BIG_WIN)
    tellWorld(service, 'world_banner_win', { roomId: gift.roomId, uid: sender, values: { coins: String(won) }, multiplier });
  return won;
}

export function routes(router: Router, service: Service) {
  const { now } = service;
  router.rpc(GiftSrv.method.givingBackCoinsMysteryGift, (wish, context) => {
    const requestId = requestOf(context);
    return service.database.transaction(() => {
      const gift = readWish(service, context, wish);
      return { gift: giftRecordOf(gift.data), backCoins: BigInt(giveLucky(service, requestId, gift, '')) };
    });
  });

  router.rpc(GiftSrv.method.givingBackCoinsMysteryGiftV2, (wish, context) => {
    const requestId = requestOf(context);
    return service.database.transaction(() => {
      const gift = readWish(service, context, wish);
      const comboId = wish.comboId || randomUUID();
      return {
        gift: giftRecordOf(gift.data),
        backCoins: BigInt(giveLucky(service, requestId, gift, comboId)),
        comboId,
        comboCount: gift.amount,
        comboExpireAt: BigInt(now() + COMBO_MS),
      };
    });
  });
}
