import { signal } from '@preact/signals';
import { currentUserId } from '#core/session';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import type { Gift, GivingGift } from '#proto/gift/gift_pb';
import { isPaid } from '../giving';
import type { Shop } from '../shop';

/** What is given back. */
const REBATE_GIFT = 240060n;
/** For a gift of up to so many coins, the person is asked once a day only. */
const SMALL = 200;
const MOMENT_MS = 90_000;

const declined: HowOften = { key: 'no_show_gift_rebate_dialog_today', nights: 1 };
const onceADay: HowOften = { key: 'first_show_gift_rebate_dialog_today', nights: 1 };

export interface Rebate {
  given: GivingGift;
  gift: Gift;
  /** Whoever is new has one to give that costs them nothing. */
  isFree: boolean;
}

export const worthOf = ({ gift, amount }: GivingGift): number => (gift && isPaid(gift) ? gift.price * amount : 0);

function mayAsk(given: GivingGift): boolean {
  if (!isDue(declined)) return false;
  return worthOf(given) > SMALL || isDue(onceADay);
}

/** Who gets a gift is asked whether to give one back. */
export function createRebates(
  shop: Pick<Shop, 'state' | 'reload' | 'giftOf'>,
  mayGet: (uid: bigint) => boolean,
  cameWithFreeGift = () => false,
) {
  let hasGiven = false;
  const cameAt = new WeakMap<GivingGift, number>();
  /** Nobody understands to give something back for what came minutes ago. */
  const isTimely = (given: GivingGift) => Date.now() < (cameAt.get(given) ?? 0) + MOMENT_MS && mayAsk(given);
  /** The latest gift of each person who waits for an answer. */
  const waiting = signal<readonly GivingGift[]>([]);

  return {
    waiting,
    take(given: GivingGift): void {
      const me = currentUserId.peek();
      if (given.senderId === me) hasGiven = true;
      if (given.senderId === me || !(`${me}` in given.receivers) || !worthOf(given) || !mayAsk(given)) return;
      cameAt.set(given, Date.now());
      waiting.value = [...waiting.peek().filter(({ senderId }) => senderId !== given.senderId), given];
    },
    /** The next one to ask about, which counts as asked. */
    async next(): Promise<Rebate | undefined> {
      if (shop.state.peek() !== 'ready') await shop.reload();
      const gift = shop.giftOf(REBATE_GIFT);
      const given = waiting.peek().find((one) => isTimely(one) && mayGet(one.senderId));
      waiting.value = given && gift ? waiting.peek().filter((other) => other !== given) : [];
      if (!given || !gift) return undefined;
      noteShown(onceADay);
      return { given, gift, isFree: !hasGiven && cameWithFreeGift() };
    },
    decline(): void {
      noteShown(declined);
      waiting.value = [];
    },
  };
}
