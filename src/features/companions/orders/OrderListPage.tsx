/*
 * Lists orders by month and filter, either those placed or those received. createOrderList
 * supplies the list and the signals for month, filter and income together with the setters; the
 * two choices at the top open action sheets that call the setters, and the list component draws
 * the rows. Received orders add a header of sums and a button that opens the list of placed ones.
 */
import { useMemo } from 'preact/hooks';
import { twoDigits } from '#core/clock';
import { openPage, type PageProps } from '#core/pages';
import { openWallet } from '#features/wallet/openWallet';
import { currentLanguage, lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showActionSheet } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Amount } from '../skills/skillFacts';
import { OrderTile } from './OrderTile';
import { orderOf } from './order';
import { createOrderList, type Filter, filters } from './orderList';

/**
 * Counts the current month, so the oldest on offer is 35 months ago.
 */
const MONTHS_BACK = 36;

/** The orders that the person has placed, or has received as a companion. */
export default function OrderListPage({ parameters: { type }, scope }: PageProps<'orderList'>) {
  // Any type but 'receive', a missing one included, shows placed orders. The list is made once for
  // the mounted page, so its kind stays what it was at the start.
  const received = type === 'receive';
  const { list, month, filter, income, setMonth, setFilter } = useMemo(() => createOrderList(received, scope), []);
  const monthText = (date: Date) => new Intl.DateTimeFormat(currentLanguage.value, { year: 'numeric', month: 'long' }).format(date);

  function chooseMonth() {
    const now = new Date();
    // Day 1 is needed: counted back from 31 March, 31 February would roll over into March again. A
    // negative month runs into the year before, so in January 2027 one month back is 0 - 1 = -1,
    // December 2026.
    const months = Array.from({ length: MONTHS_BACK }, (_, back) => new Date(now.getFullYear(), now.getMonth() - back, 1));
    void showActionSheet(
      months.map((date) => ({ label: monthText(date), action: () => setMonth(date) })),
      { label: 'play_wall_filter_field_time' },
    );
  }
  // The sheet follows the order of the keys in filters, so a new entry there appears here without
  // further work.
  const chooseFilter = () =>
    void showActionSheet(
      (Object.keys(filters) as Filter[]).map((name) => ({ label: lookupMessage(filters[name].label), action: () => setFilter(name) })),
      { label: 'home_game_tab_filter' },
    );

  // Each row prefers the order from orderOf, whose signal redraws it on a change, and falls back
  // on the copy in the list while there is none. Income is read and drawn for received orders
  // alone.
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar
        title={lookupMessage(received ? 'me_tab_page_playmate_center_order_text' : 'ladder_player_orders_records')}
        actions={
          received && (
            <CompactIconButton
              label={lookupMessage('ladder_player_orders_records')}
              class="size-10"
              onPress={() => void openPage('orderList', { type: 'order' })}
            >
              <Picture name="assets/ladder_players/ic_sk_list_order.webp" class="size-6" />
            </CompactIconButton>
          )
        }
      />
      <div class="flex min-h-12 items-center justify-between px-4 font-semibold text-sm">
        <Choice text={shortMonth(month.value)} onPress={chooseMonth} />
        <Choice text={lookupMessage(filters[filter.value].label)} onPress={chooseFilter} />
      </div>
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        header={received && <Income {...income.value} />}
        empty={
          <EmptyStateView
            picture="assets/default/empty_orders.webp"
            text={lookupMessage('order_list_empty')}
            action={lookupMessage('ladder_player_list_page_title')}
            onAction={() => openPage('ladderPlayers')}
          />
        }
      >
        {(order) => <OrderTile order={orderOf(order.orderId).value ?? order} />}
      </PullRefreshList>
    </div>
  );
}

/** "2027.03" */
const shortMonth = (date: Date) => `${date.getFullYear()}.${twoDigits(date.getMonth() + 1)}`;

const Choice = ({ text, onPress }: { text: string; onPress: () => void }) => (
  <button type="button" aria-haspopup="dialog" class="pressable touch-target flex items-center gap-1" onClick={onPress}>
    {text}
    <Picture name="assets/ladder_players/ic_brinzel_triangle.webp" class="size-3" />
  </button>
);

function Income({ received, expected, refunded }: { received: bigint; expected: bigint; refunded: bigint }) {
  // `as const` keeps the message keys literal instead of widening them to string. All three sums
  // are shown, 0n too. The label comes first in the markup, and the reversed column puts it under
  // its amount.
  const sums = [
    ['order_list_recieved_title', received],
    ['order_list_unrecieved_title', expected],
    ['order_list_refund_title', refunded],
  ] as const;
  return (
    <section class="mx-4 mb-2.5 rounded-card bg-surface text-center">
      <dl class="flex py-4">
        {sums.map(([label, sum]) => (
          <div key={label} class="flex flex-1 flex-col-reverse items-center gap-1">
            <dt class="text-ink-quiet text-xs">{lookupMessage(label)}</dt>
            <dd>
              <Amount value={sum} income class="text-base" />
            </dd>
          </div>
        ))}
      </dl>
      <button
        type="button"
        class="min-h-11 w-full border-divider border-t font-semibold text-sm"
        onClick={() => void openWallet({ currency: 'diamond', from: 'order_list' })}
      >
        {lookupMessage('my_wallet')}
      </button>
    </section>
  );
}
