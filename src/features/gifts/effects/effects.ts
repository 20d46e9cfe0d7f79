import { signal } from '@preact/signals';
import { performanceLimits } from '#core/performance';
import { countLoad, notePlaying, noteQueue } from '#core/roomLoad';
import { type Scope, setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { isForeground } from '#platform/foreground';
import { AnimationLevel, GiftLevel, type GivingGift } from '#proto/gift/gift_pb';

export interface Effect {
  readonly key: number;
  readonly gift: GivingGift;
}

const smallMs: { readonly [Level in AnimationLevel]?: number } = {
  [AnimationLevel.LV1]: 10_000,
  [AnimationLevel.LV2]: 18_000,
  [AnimationLevel.LV3]: 20_000,
};
/** No effect may hold up the others for longer than this, for each who gets the gift. */
function longestOf({ gift, animationLevel }: GivingGift): number {
  if (gift?.level === GiftLevel.HIGH) return 30_000;
  if (gift?.level === GiftLevel.MIDDLE) return 12_000;
  return gift?.level === GiftLevel.LOW ? (smallMs[animationLevel] ?? 9000) : 4000;
}

/** Whether a gift comes with an animation of its own. */
const hasFlash = ({ gift }: GivingGift): boolean =>
  (gift?.level === GiftLevel.MIDDLE || gift?.level === GiftLevel.HIGH) && gift.resourceUri !== '';

const isSame = (one: GivingGift, other: GivingGift) =>
  one.senderId === other.senderId &&
  one.gift?.giftId === other.gift?.giftId &&
  Object.keys(one.receivers).join() === Object.keys(other.receivers).join();

interface Rules {
  lane: 0 | 1;
  /** At the same time. */
  most: () => number;
  /** The longest row of those that wait. */
  longest: () => number;
}

function createLane(scope: Scope, { lane, most, longest }: Rules) {
  const playing = signal<readonly Effect[]>([]);
  const watchdogs = new Map<number, () => void>();
  let waiting: GivingGift[] = [];
  let lastKey = 0;

  function fill() {
    while (waiting.length && playing.peek().length < most()) {
      const effect = { key: ++lastKey, gift: waiting.shift()! };
      const passes = Math.max(1, Object.keys(effect.gift.receivers).length);
      watchdogs.set(
        effect.key,
        setScopedTimeout(scope, () => finish(effect.key), longestOf(effect.gift) * passes),
      );
      playing.value = [...playing.peek(), effect];
    }
    notePlaying(lane, playing.peek().length);
    noteQueue(lane ? 'flyHighQ' : 'flyLowQ', waiting.length);
  }

  function finish(key: number): void {
    watchdogs.get(key)?.();
    watchdogs.delete(key);
    playing.value = playing.peek().filter((effect) => effect.key !== key);
    fill();
  }

  return {
    playing,
    finish,
    waiting: () => waiting.length,
    /** Lets only these play on. */
    keep(isWanted: (gift: GivingGift) => boolean) {
      waiting = waiting.filter(isWanted);
      for (const { key, gift } of playing.peek()) if (!isWanted(gift)) finish(key);
    },
    offer(gift: GivingGift): void {
      const same = waiting.findIndex((one) => isSame(one, gift));
      if (same >= 0) {
        waiting[same] = { ...waiting[same]!, amount: waiting[same]!.amount + gift.amount };
        countLoad('flyMerge');
        return;
      }
      waiting.push(gift);
      if (waiting.length > longest()) {
        const me = currentUserId.peek();
        const oldest = waiting.findIndex(({ senderId }) => senderId !== me);
        waiting.splice(Math.max(oldest, 0), 1);
        countLoad('flyDrop');
      }
      fill();
    },
  };
}

/**
 * The gifts that fly and glow over the room: small ones side by side, those that fill the screen one after another. How
 * many there may be depends on the device; own gifts are the last to be left out.
 */
export function createEffects(scope: Scope) {
  const limits = performanceLimits;
  const small = createLane(scope, {
    lane: 0,
    most: () => limits.peek().roomEffectPlayMaxItems,
    longest: () => limits.peek().roomGiftQueueCapLow,
  });
  const large = createLane(scope, { lane: 1, most: () => 1, longest: () => limits.peek().roomGiftQueueCapHigh });
  let isWatched = false;
  function keep(isWanted: (gift: GivingGift) => boolean) {
    small.keep(isWanted);
    large.keep(isWanted);
  }
  const clear = () => keep(() => false);
  return {
    small,
    large,
    /** Nobody wants to see later what has flown by unseen. */
    offer: (gift: GivingGift) => {
      if (isWatched && isForeground.peek()) (hasFlash(gift) ? large : small).offer(gift);
    },
    keep,
    clear,
    /** Somebody looks at the room, until the returned function is called. */
    watch() {
      isWatched = true;
      return () => {
        isWatched = false;
        clear();
      };
    },
  };
}
