import { countLoad } from '#core/roomLoad';
import type { Scope } from '#core/scope';
import type { InTurn } from '#core/turns';
import { showVipBlockDialog } from '#features/people/showVipBlock';
import { vipLevelBlocks } from '#features/people/vip';
import { canPay, coins, takeInAdvance } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { type Gift, GiftComboType, GiftLevel, GiftType } from '#proto/gift/gift_pb';
import { showToast } from '#ui/overlay';
import type { Choice } from './choice';
import type { ComboModel } from './combo';
import { askToRecharge, type GiftSendStatus } from './failures';
import { type createCalls, type Delivery, isPaid } from './giving';
import type { LuckyCombo } from './luckyCombo';
import type { LuckyPoints } from './luckyPoints';
import type { Receivers } from './receivers';
import { showBackCoinsResult, showBoxGiftResult, showSurprise } from './results';
import type { Shop } from './shop';

/** What comes of these is a surprise of its own, shown beside the panel. */
const surprising: readonly GiftType[] = [
  GiftType.GIFT_TYPE_BACK_COINS_MYSTERY,
  GiftType.GIFT_TYPE_LUCKY_MYSTERY,
  GiftType.GIFT_TYPE_MYSTERY,
];

const topUpAtOnce = () => openWallet({ currency: 'goldCoin', from: 'recharge_room_giftboard', half: true });

interface Surroundings {
  shop: Shop;
  choice: Choice;
  combo: ComboModel;
  lucky: LuckyCombo;
  points: LuckyPoints;
  calls: ReturnType<typeof createCalls>;
  inTurn: InTurn;
  scope: Scope;
  /** The person sings on the stage, where others would get the gifts. */
  isOnStage: () => boolean;
  /** Shows a row at once to who gives it. */
  preview: (gift: Gift, amount: number, receiver: { uid: bigint; name: string }) => void;
}

/**
 * What the button "Send" does. It answers "done" when the panel has done its work and can close, and "stay" when the
 * person has something to change or may want to give more.
 */
export function createSending({ shop, choice, combo, lucky, points, calls, inTurn, scope, isOnStage, preview }: Surroundings) {
  let isSending = false;
  /** Gives the coins of the running row back, before they are paid in one go. */
  const giveBack: (() => void)[] = [];
  const giveAllBack = (taken = giveBack.splice(0)) => {
    for (const back of taken) back();
  };
  // Whom the service puts out of the room can't give the row any more.
  scope.own(() => giveAllBack());

  async function sendLucky(gift: Gift, amount: number, receivers: readonly bigint[]): Promise<'done' | 'stay'> {
    if (isSending) {
      countLoad('panelSkipSending');
      return 'stay';
    }
    const row = lucky.running.peek()?.wish;
    const isSame = row?.gift.giftId === gift.giftId && row.amount === amount && `${row.receivers}` === `${receivers}`;
    if (row && !isSame) {
      countLoad('panelSkipCannon');
      lucky.end(); // something else begins a row of its own
    }
    isSending = true;
    const status = await lucky.give({ gift, amount, receivers, comboId: isSame ? row.comboId : '' }).finally(() => {
      isSending = false;
    });
    return status === 'success' || status === 'price_error' ? 'done' : 'stay';
  }

  /** Opens boxes from the backpack: what is in them goes there too. */
  async function open(box: Gift): Promise<'done' | 'stay'> {
    const { status, answer } = await calls.open(box, choice.count.peek());
    if (!answer) return status === 'price_error' ? 'done' : 'stay';
    if (answer.giftItems.length) shop.keepBackpack(answer.giftItems);
    else await shop.refreshBackpack(); // nothing was told of it
    if (!ownedOf(box)) choice.clear();
    if (answer.giftBoxs.length) void showBoxGiftResult(answer.giftBoxs);
    return 'stay';
  }

  const ownedOf = ({ giftId }: Gift) => shop.backpack.peek().find(({ gift }) => gift.giftId === giftId)?.count ?? 0;

  /** A row of presses for one person, or the start of one. */
  function countUp(gift: Gift, receivers: Receivers, mostPresses: number): 'done' {
    const amount = choice.count.peek();
    const isOwned = choice.isOwned.peek();
    const [uid = 0n] = receivers.chosen.peek();
    if (combo.continues(gift.giftId, amount, [uid], isOwned)) {
      pressAgain();
      return 'done';
    }
    const deliver = isOwned ? calls.giveOwned : calls.give;
    const receiver = { uid, name: receivers.people.peek().find((one) => one.uid === uid)?.name ?? '' };
    combo.start({
      gift,
      receiver: uid,
      isOwned,
      perPress: amount,
      mostPresses,
      onPress() {
        if (!isOwned && isPaid(gift)) giveBack.push(takeInAdvance(gift.price * amount));
        preview(gift, combo.total.peek(), receiver);
      },
      send(total) {
        const taken = giveBack.splice(0);
        void inTurn(async () => {
          giveAllBack(taken);
          await deliver({ gift, amount: total, receivers: [uid], comboEnd: true });
          if (isOwned && choice.isOwned.peek() && choice.gift.peek()?.giftId === gift.giftId && !ownedOf(gift)) choice.clear();
        });
      },
    });
    return 'done';
  }

  /** One more for the row that is running. */
  function pressAgain(): void {
    const isOwned = combo.running.peek()?.isOwned;
    if (combo.press()) return;
    if (isOwned) {
      showToast(lookupMessage('present_backpack_gift_not_enough'));
      return;
    }
    combo.flush();
    void topUpAtOnce();
  }

  /** Tells whoever gives what they still have to do first. */
  function mayGive(gift: Gift, receivers: Receivers): boolean {
    if (!receivers.chosen.peek().length) {
      const otherwise = isOnStage() ? 'present_no_send_to_myself_toast' : 'present_no_one_send_to_toast';
      showToast(lookupMessage(receivers.people.peek().length ? 'present_choose_receiver' : otherwise));
      return false;
    }
    if (vipLevelBlocks(gift.minVipLv)) {
      void showVipBlockDialog(gift.minVipLv);
      return false;
    }
    return true;
  }

  async function send(receivers: Receivers): Promise<'done' | 'stay'> {
    const gift = choice.gift.peek();
    if (!gift) return 'stay';
    if (gift.giftType === GiftType.GIFT_TYPE_SELF_OPEN) return open(gift);
    if (!mayGive(gift, receivers)) return 'stay';
    const delivery = { gift, amount: choice.count.peek(), receivers: receivers.chosen.peek(), isAll: receivers.isToAll() };
    return choice.isOwned.peek() ? sendOwned(delivery, receivers) : buy(delivery, receivers);
  }

  const isRow = ({ gift, receivers }: Delivery) => gift.comboType === GiftComboType.COMMON && receivers.length === 1;

  async function sendOwned(delivery: Delivery, receivers: Receivers): Promise<'done' | 'stay'> {
    const { gift, amount } = delivery;
    const owned = ownedOf(gift);
    if (amount * delivery.receivers.length > owned) {
      showToast(lookupMessage('present_backpack_gift_not_enough'));
      return 'stay';
    }
    if (isRow(delivery)) return countUp(gift, receivers, Math.floor(owned / amount));
    combo.flush();
    await calls.giveOwned(delivery);
    if (!ownedOf(gift)) choice.clear();
    return 'stay';
  }

  async function buy(delivery: Delivery, receivers: Receivers): Promise<'done' | 'stay'> {
    const { gift, amount } = delivery;
    const isCounted = gift.comboType === GiftComboType.COMMON;
    const bringsCoinsBack = gift.giftType === GiftType.GIFT_TYPE_BACK_COINS_MYSTERY;
    const price = isPaid(gift) ? gift.price * amount * delivery.receivers.length : 0;
    if (!(await canPay(price))) {
      combo.flush();
      await (isCounted && !bringsCoinsBack ? topUpAtOnce() : askToRecharge());
      return 'stay';
    }
    if (isCounted && bringsCoinsBack) return sendLucky(gift, amount, delivery.receivers);
    if (isRow(delivery)) return countUp(gift, receivers, price ? Math.floor(coins.peek() / price) : Number.MAX_SAFE_INTEGER);
    combo.flush();
    const status = await giveOnce(delivery);
    // What fills the screen should be seen by who gave it, too.
    const isGreat = status === 'success' && gift.level === GiftLevel.HIGH && !surprising.includes(gift.giftType);
    return isGreat || status === 'price_error' ? 'done' : 'stay';
  }

  /** Gives what isn't counted in a row, and shows what it has brought. */
  async function giveOnce(delivery: Delivery): Promise<GiftSendStatus> {
    const { gift } = delivery;
    if (gift.giftType === GiftType.GIFT_TYPE_BACK_COINS_MYSTERY) {
      const { status, answer } = await calls.giveForLuck(delivery);
      if (answer?.backCoins) {
        showToast(lookupMessage('gain_back_coin_desc', { coins: `${answer.backCoins}` }));
        void showBackCoinsResult(answer.backCoins);
      }
      return status;
    }
    if (gift.giftType === GiftType.GIFT_TYPE_LUCKY_MYSTERY) {
      const { status, answer } = await calls.giveForPoints(delivery, points.isExchanging.peek());
      if (answer?.gift) void showSurprise(answer.gift);
      await points.load(gift);
      return status;
    }
    if (gift.giftType === GiftType.GIFT_TYPE_MYSTERY) {
      const { status, answer } = await calls.giveMystery(delivery);
      if (answer?.gift) void showSurprise(answer.gift);
      return status;
    }
    return (await calls.give(delivery)).status;
  }

  return { send, pressAgain };
}
