import { unaryCall } from '#core/rpc';
import { refreshCoinsQuietly, takeInAdvance } from '#features/wallet/balances';
import { GiftPayType } from '#proto/gift/enums_pb';
import type { Gift } from '#proto/gift/gift_pb';
import { ClientPlatform, GiftSrv } from '#proto/gift/gift_srv_pb';
import { explainFailure, type GiftSendStatus } from './failures';
import type { LuckyWish } from './luckyCombo';
import { noteGiven } from './offers/askedToday';
import type { Shop } from './shop';

interface Outcome<Answer> {
  status: GiftSendStatus;
  answer?: Answer;
}

export interface Delivery {
  gift: Gift;
  amount: number;
  receivers: readonly bigint[];
  isAll?: boolean;
  comboEnd?: boolean;
  /** Which place of the app gives it */
  from?: string;
}

export const isPaid = ({ price, payType }: Gift) => price > 0 && payType !== GiftPayType.AMETHYST;

/** Gives something: the price is gone from the balance at once, and back when the call fails. */
export async function payFor<Answer>(
  { gift, amount, receivers }: Delivery,
  reloadGifts: () => unknown,
  call: () => Promise<Answer>,
): Promise<Outcome<Answer>> {
  const settle = isPaid(gift) ? takeInAdvance(gift.price * amount * receivers.length) : () => {};
  try {
    const answer = await call();
    await refreshCoinsQuietly();
    return { status: 'success', answer };
  } catch (error) {
    void refreshCoinsQuietly(); // they may be spent elsewhere, or here, and only the answer got lost
    return { status: explainFailure(error, reloadGifts) };
  } finally {
    settle();
  }
}

/** The calls that give something in a room. None fails: each tells the person what went wrong, and answers how it went. */
export function createCalls(channelId: bigint, shop: Shop) {
  const once = true;
  const pay = <Answer>(delivery: Delivery, call: () => Promise<Answer>) =>
    payFor(delivery, shop.reload, async () => {
      const answer = await call();
      if (isPaid(delivery.gift)) noteGiven(channelId);
      return answer;
    });

  const wish = ({ gift, amount, receivers }: Delivery) => ({
    channelId,
    receivers: [...receivers],
    giftId: gift.giftId,
    giftVersion: gift.version,
    amount,
  });

  return {
    give: (delivery: Delivery) =>
      pay(delivery, () =>
        unaryCall(GiftSrv.method.givingGiftV2, { ...wish(delivery), isAll: delivery.isAll, comboEnd: delivery.comboEnd }, { once }),
      ),
    async giveOwned(delivery: Delivery): Promise<Outcome<unknown>> {
      const { isAll, comboEnd, from } = delivery;
      try {
        const request = { ...wish(delivery), isAll, comboEnd, from, platform: ClientPlatform.ANDROID };
        const answer = await unaryCall(GiftSrv.method.givingBackpackGift, request, { once });
        shop.keepBackpack(answer.giftItems);
        if (isPaid(delivery.gift)) noteGiven(channelId);
        return { status: 'success', answer };
      } catch (error) {
        void shop.refreshBackpack();
        return { status: explainFailure(error, shop.reload) };
      }
    },
    giveMystery: (delivery: Delivery) => pay(delivery, () => unaryCall(GiftSrv.method.givingMysteryGift, wish(delivery), { once })),
    /** `exchangeGift` gives the collected points for a great gift. */
    giveForPoints: (delivery: Delivery, exchangeGift: boolean) =>
      pay(delivery, () => unaryCall(GiftSrv.method.givingLuckyMysteryGift, { ...wish(delivery), exchangeGift }, { once })),
    /** Gives something once that may bring coins back. */
    giveForLuck: (delivery: Delivery) =>
      pay(delivery, () => unaryCall(GiftSrv.method.givingBackCoinsMysteryGift, wish(delivery), { once })),
    open: (gift: Gift, giftNum: number) =>
      pay({ gift, amount: giftNum, receivers: [] }, () =>
        unaryCall(GiftSrv.method.openSelfOpen, { channelId, giftId: gift.giftId, giftVersion: gift.version, giftNum }, { once }),
      ),
    giveLucky: (lucky: LuckyWish) =>
      pay(lucky, () =>
        unaryCall(
          GiftSrv.method.givingBackCoinsMysteryGiftV2,
          { ...wish(lucky), comboId: lucky.comboId, comboSeq: lucky.comboId ? 0 : 1 },
          { once },
        ),
      ),
  };
}
