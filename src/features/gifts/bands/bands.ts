import { signal } from '@preact/signals';
import { performanceLimits } from '#core/performance';
import { type Scope, setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { ChannelBannerLevel, GiftComboType, GiftType, type GivingGift } from '#proto/gift/gift_pb';

const SLIDE_MS = 200;

/** A notice that slides in: who gave what to whom, and how many. */
export interface Band {
  readonly key: number;
  readonly gift: GivingGift;
  readonly isLeaving: boolean;
}

const receiversOf = ({ receivers }: GivingGift) => Object.keys(receivers).join('_');

/** Tells the gifts of one row of lucky ones; empty for all others. */
function comboKey(gift: GivingGift): string {
  const { sendGiftInfo, comboId, senderId } = gift;
  const isLucky = sendGiftInfo?.sendGiftType === GiftType.GIFT_TYPE_BACK_COINS_MYSTERY && comboId;
  return isLucky ? `${comboId}_${senderId}_${receiversOf(gift)}_${sendGiftInfo.giftId}` : '';
}

/** An own row is shown while it grows: each press tells how many there are by now. */
const isOwnRow = ({ comboEnd, senderId }: GivingGift) => comboEnd && senderId === currentUserId.peek();

const showKey = (gift: GivingGift) => `${gift.senderId}_${gift.gift?.giftId}_${isOwnRow(gift) ? 'row' : gift.amount}_${receiversOf(gift)}`;

/** Own gifts come first, then those for oneself, then the dear ones. */
function rankOf({ senderId, receivers, channelBannerLevel }: GivingGift): number {
  const me = currentUserId.peek();
  if (senderId === me) return 0;
  if (`${me}` in receivers) return 1;
  return channelBannerLevel >= ChannelBannerLevel.CB_LV2 ? 2 : 3;
}

const joined = (one: GivingGift, more: GivingGift): GivingGift => ({
  ...one,
  amount: one.amount + more.amount,
  backCoins: one.backCoins + more.backCoins,
});

interface Rules {
  slots: number;
  stayMs: (gift: GivingGift) => number;
}

/** A few notices at a time; the others wait, the more important ones further in front. */
export function createBands(scope: Scope, { slots, stayMs }: Rules) {
  const shown = signal<readonly (Band | undefined)[]>(Array.from({ length: slots }));
  const stops: (() => void)[] = [];
  let waiting: GivingGift[] = [];
  let lastKey = 0;

  const put = (slot: number, band: Band | undefined) => {
    shown.value = shown.peek().map((one, index) => (index === slot ? band : one));
  };

  function stay(slot: number, band: Band) {
    stops[slot]?.();
    put(slot, band);
    stops[slot] = setScopedTimeout(
      scope,
      () => {
        put(slot, { ...band, isLeaving: true });
        stops[slot] = setScopedTimeout(
          scope,
          () => {
            put(slot, undefined);
            fill();
          },
          SLIDE_MS,
        );
      },
      SLIDE_MS + stayMs(band.gift),
    );
  }
  const show = (slot: number, gift: GivingGift) => stay(slot, { key: ++lastKey, gift, isLeaving: false });

  function fill() {
    shown.peek().forEach((band, slot) => {
      const next = band ? undefined : waiting.shift();
      if (next) show(slot, next);
    });
  }

  /** Counts a gift on a notice that shows the same already, which then stays longer. */
  function renew(gift: GivingGift): boolean {
    const combo = comboKey(gift);
    const isCommon = gift.gift?.comboType === GiftComboType.COMMON;
    const slot = shown.peek().findIndex((band) => {
      if (!band) return false;
      return combo ? comboKey(band.gift) === combo : isCommon && showKey(band.gift) === showKey(gift);
    });
    const band = shown.peek()[slot];
    if (!band) return false;
    stay(slot, { ...band, gift: combo ? joined(band.gift, gift) : gift, isLeaving: false });
    return true;
  }

  /** Takes the place of a less important notice of somebody else. */
  function replace(gift: GivingGift): boolean {
    const ranks = shown.peek().map((band) => (band ? rankOf(band.gift) : Number.POSITIVE_INFINITY));
    const lowest = Math.max(...ranks);
    if (lowest === Number.POSITIVE_INFINITY || lowest <= rankOf(gift)) return false;
    show(ranks.indexOf(lowest), gift);
    return true;
  }

  function wait(gift: GivingGift) {
    const combo = comboKey(gift);
    const same = combo ? waiting.findIndex((one) => comboKey(one) === combo) : -1;
    if (same >= 0) {
      waiting[same] = joined(waiting[same]!, gift);
      return;
    }
    const row = isOwnRow(gift) ? waiting.findIndex((one) => showKey(one) === showKey(gift)) : -1;
    if (row >= 0) {
      waiting[row] = gift;
      return;
    }
    const place = waiting.findIndex((one) => rankOf(one) > rankOf(gift));
    waiting.splice(place < 0 ? waiting.length : place, 0, gift);
    waiting = waiting.slice(0, performanceLimits.peek().roomGiftQueueCapLow);
  }

  return {
    shown,
    waiting: () => waiting.length,
    offer(gift: GivingGift): void {
      if (renew(gift) || replace(gift)) return;
      wait(gift);
      fill();
    },
  };
}

export type Bands = ReturnType<typeof createBands>;
