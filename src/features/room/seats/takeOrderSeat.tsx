import type { ComponentChildren } from 'preact';
import { currentUserId } from '#core/session';
import { type HowOften, isDue } from '#core/store/howOften';
import { isCompanion } from '#features/companions/isCompanion';
import { coins, refreshCoins } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { showAppDialog, showInTurn, showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { CUSTOMER, holdMic } from './holdMic';

/** What somebody must have who wants to hire a companion */
const CUSTOMER_COINS = 700;

/** Takes a seat where companions are hired: one is for who can pay, those behind it are for companions. */
export async function takeOrderSeat(room: Room, position = CUSTOMER): Promise<void> {
  if (position === CUSTOMER) {
    await refreshCoins();
    if (coins.peek() < CUSTOMER_COINS) return showTopUp();
  } else if (!(await isCompanion(currentUserId.peek()))) {
    return showLocalizedToast('playmate_only_support_location');
  }
  await holdMic(room, room.seats.all.peek()[position]?.micId);
}

async function topUp(): Promise<void> {
  await refreshCoins();
  if (coins.peek() < CUSTOMER_COINS) await openWallet({ currency: 'goldCoin', from: 'playmate_order', source: 'playmate_order' });
}

/** Shows where whoever pays sits, above what can be done now. */
const describe = (name: string, actions: (close: () => void) => ComponentChildren): Promise<void> =>
  showAppDialog(
    (dialog) => (
      <div class="flex w-73.75 flex-col items-center rounded-sheet bg-surface px-6 py-6 text-ink">
        <h2 class="font-semibold text-base">{lookupMessage('channel_topic_title')}</h2>
        <Picture name="assets/ladder_players/ico_room_boss_en.webp" class="mt-3 mb-6 h-auto w-61.75" />
        {actions(() => dialog.close())}
      </div>
    ),
    { name, label: lookupMessage('channel_topic_title') },
  );

const MainButton = ({ children, onPress }: { children: ComponentChildren; onPress: () => void }) => (
  <button
    type="button"
    class="pressable flex h-12.5 w-full items-center justify-center gap-2 rounded-full bg-linear-to-r from-[#FF9B33] to-[#FF338E] font-semibold text-white rtl:bg-linear-to-l"
    onClick={onPress}
  >
    {children}
  </button>
);

const showTopUp = () =>
  describe('LadderTopUpDialog', (close) => (
    <>
      <MainButton onPress={() => void topUp().finally(close)}>
        <Picture name="assets/ladder_players/ic_gold_coin.webp" class="size-6" />
        {lookupMessage('present_recharge')}
      </MainButton>
      <button type="button" class="pressable touch-target mt-3 h-6 text-ink-quiet text-sm" onClick={close}>
        {lookupMessage('cancel')}
      </button>
    </>
  ));

const onceADay: HowOften = { key: 'ladder_channel_same_day_first_enter', nights: 1 };

/** Offers the seat for customers, while it is free, to all but companions and those who look after the room. Once a day, whoever can't pay yet reads how these rooms work. */
export async function welcomeCustomer({ scope, chat, roles, seats }: Room): Promise<void> {
  if (roles.isManager.peek() || (await isCompanion(currentUserId.peek())) || scope.ended) return;
  if (!seats.all.peek()[CUSTOMER]?.micUid) chat.add({ content: { case: 'customerSeat' } });
  if (!isDue(onceADay)) return;
  await refreshCoins();
  if (coins.peek() >= CUSTOMER_COINS) return;
  const show = () => describe('LadderChannelDescTopUpDialog', (close) => <MainButton onPress={close}>{lookupMessage('ok')}</MainButton>);
  await showInTurn(show, { ...onceADay, when: () => !scope.ended });
}
