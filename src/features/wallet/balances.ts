import { computed, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { CoinUpdateEventSchema, Pay } from '#proto/pay/pay_pb';

const none = { coins: 0, amethyst: 0, diamonds: 0, blueDiamonds: 0 };
type Balances = Readonly<typeof none>;

/** What the signed-in person has, as the service counts it. */
export const balances = signal<Balances>(none);

/** What will be left after each payment that is on its way. */
const leftAfter = signal<readonly { coins: number }[]>([]);

/** The coins to show: what is being paid is gone already, and is back when the payment fails. */
export const coins = computed(() => Math.max(0, Math.min(balances.value.coins, ...leftAfter.value.map((left) => left.coins))));

/** Counts coins as spent before the service confirms it. Call the returned function when it has answered. */
export function takeInAdvance(amount: number): () => void {
  const left = { coins: coins.peek() - amount };
  leftAfter.value = [...leftAfter.peek(), left];
  return () => {
    leftAfter.value = leftAfter.peek().filter((one) => one !== left);
  };
}

/** What was asked later, or told meanwhile, is newer than an answer that comes late. */
let [lastAsked, newest] = [0, 0];

/** Asks the service for all balances. */
export async function refreshCoins(): Promise<void> {
  const uid = currentUserId.peek();
  if (!uid) return;
  const asked = ++lastAsked;
  const { coinFen, diamondFen, amethyst, blueDiamonds } = await unaryCall(Pay.method.getCurrency, {}, { silent: true });
  if (uid !== currentUserId.peek()) return;
  const isLate = asked < newest;
  newest = Math.max(asked, newest);
  const fresh = {
    coins: isLate ? balances.peek().coins : Number(coinFen) / 100,
    diamonds: Number(diamondFen) / 100,
    amethyst: Number(amethyst),
    blueDiamonds: Number(blueDiamonds),
  };
  logInfo('wallet_manager', `refreshCoins: cur coins:${balances.peek().coins} new coins:${fresh.coins}`);
  balances.value = fresh;
}

export const refreshCoinsQuietly = (): Promise<void> =>
  refreshCoins().catch((error) => logWarn('wallet_manager', 'the balances are not refreshed', error));

/** Whether the person has so many coins. Nobody is called short of them before the service has said so, or can't be asked. */
export async function canPay(price: number): Promise<boolean> {
  if (price <= coins.peek()) return true;
  // When the service can't be reached, the payment itself says so.
  return refreshCoins().then(
    () => price <= coins.peek(),
    () => true,
  );
}

/** Follows the balances of whoever is signed in, until they sign out. */
export function keepBalances(session: Scope): void {
  session.own(() => {
    balances.value = none;
    leftAfter.value = [];
  });
  subscribePush(
    CoinUpdateEventSchema,
    ({ uid, coin }) => {
      if (uid !== currentUserId.peek()) return;
      newest = ++lastAsked;
      balances.value = { ...balances.peek(), coins: Number(coin) };
    },
    session,
  );
  whenHeard(refreshCoins, session);
}
