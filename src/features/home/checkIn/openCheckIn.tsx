/*
 * Opens the check-in dialog from the last known standing, or from a fresh one when that is out of
 * date. The dialog has two faces: first the row of days with a button to claim, then the reward
 * that came back. The row is drawn from the standing handed over at the start, not from the
 * signal, so the reload which a claim sets off does not change it under the person's eyes. Errors
 * end up in a request error message, whether they come from loading or from claiming.
 */
import { useSignal } from '@preact/signals';
import type { OpenPage } from '#core/pages/stack';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { type RewardInfo, type RewardItem, UnitType } from '#proto/clock_in/clock_in_pb';
import { showAppDialog, showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { formatShort } from '#ui/tell/compactNumber';
import { type CheckIn, checkIn, claimCheckIn, loadCheckIn } from './checkIn';

/** Shows what each day in a row brings, and lets the person take today's. */
export async function openCheckIn(): Promise<void> {
  // Catches a failed load before there is a dialog; a failed claim is handled within the dialog
  // itself.
  try {
    // Peeked at, since nothing here should run again when the signal changes.
    const known = checkIn.peek();
    // A standing holds while its reward waits (opensAt is 0) or while the next is still ahead. If
    // opensAt was 10:00, it is reused at 9:59, but at 10:00 a new day has begun and isDone and
    // counter must be asked for again.
    const isOfToday = known && (!known.opensAt || known.opensAt > Date.now());
    const standing = isOfToday ? known : await loadCheckIn();
    await showAppDialog((dialog) => <CheckInDialog standing={standing} dialog={dialog} />, {
      name: 'check_in_record',
      dismissible: false, // it comes by itself once a day: a tap beside it would have cost the reward
      label: lookupMessage('check_in_record_page_title'),
    });
  } catch (error) {
    showRequestError(error);
  }
}

/**
 * Stays on the row of days until a reward is set, then shows that reward in the same box.
 */
function CheckInDialog({ standing, dialog }: { standing: CheckIn; dialog: OpenPage }) {
  const reward = useSignal<RewardInfo | undefined>(undefined);
  async function claim() {
    try {
      // Setting the signal is what swaps the row for the reward.
      reward.value = await claimCheckIn();
      // The service can answer without a reward; there is nothing to show then, so the dialog
      // goes.
      if (!reward.value) dialog.close();
    } catch (error) {
      // Closed first, so that the error does not appear together with a dialog whose standing may
      // no longer hold.
      dialog.close();
      showRequestError(error);
    }
  }
  return (
    <div class="relative mx-6 flex max-h-full w-82 max-w-[calc(100cqw-48px)] flex-col gap-4 overflow-y-auto rounded-sheet bg-surface p-5 text-center">
      <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
        <Picture name="assets/common/ic_general_close.webp" class="size-5 text-ink-quiet" />
      </CompactIconButton>
      {reward.value ? (
        <Received reward={reward.value} onDone={() => dialog.close()} />
      ) : (
        <>
          <h2 class="px-8 font-bold text-base">{lookupMessage('check_in_record_page_title')}</h2>
          <ol class="flex flex-col gap-1.5">
            {standing.rewards.map(({ items }, index) => (
              <Day key={index} items={items} index={index} state={stateOf(index, standing)} />
            ))}
          </ol>
          {standing.counter > 0 && (
            <p class="text-ink-quiet text-xs">{lookupMessage('check_in_record_page_tips', { count: standing.counter })}</p>
          )}
          <CapsuleButton wide disabled={standing.isDone} onPress={claim}>
            {lookupMessage('check_in_record_page_action')}
          </CapsuleButton>
        </>
      )}
    </div>
  );
}

type DayState = 'past' | 'present' | 'future';

/**
 * The counter is also the index of the next day to take. With counter 2 and today not done, days 0
 * and 1 are past, 2 is present and the rest future. Once today is done with counter 3, index 3 is
 * future, not present, as it cannot be taken yet.
 */
function stateOf(index: number, { counter, isDone }: CheckIn): DayState {
  if (index < counter) return 'past';
  return index === counter && !isDone ? 'present' : 'future';
}

/**
 * The class names are written out whole because Tailwind finds them by reading the source; names
 * put together from pieces would get no styles.
 */
const looks: Readonly<Record<DayState, string>> = {
  past: 'bg-ink/5 text-ink-quiet',
  present: 'bg-accent/5 text-accent outline-2 outline-accent -outline-offset-2',
  future: 'bg-accent/10 text-accent',
};

/**
 * Only items counted in days get a unit after the number; the others show the bare amount.
 */
const amountOf = ({ count, unitType }: RewardItem) =>
  `×${formatShort(count)}${unitType === UnitType.DAYS ? ` ${lookupMessage('check_in_record_page_day_unit')}` : ''}`;

const Day = ({ items, index, state }: { items: readonly RewardItem[]; index: number; state: DayState }) => (
  <li
    aria-current={state === 'present' ? 'date' : undefined}
    class={`flex min-h-9 items-center gap-2 rounded-sm px-2 font-semibold text-xs ${looks[state]}`}
  >
    {lookupMessage('check_in_record_page_day_index', { index: index + 1 })}
    <span class="scrollbar-none flex min-w-0 flex-1 gap-2.5 overflow-x-auto">
      {items.map((item) => (
        <span key={item.iconUri} class="flex shrink-0 items-center gap-1">
          <NetworkImageView address={state === 'past' ? item.iconUriReceived : item.iconUri} fit="contain" class="size-6" />
          {amountOf(item)}
        </span>
      ))}
    </span>
    {state === 'past' && <Picture name="assets/check_in/ic_choose_on.webp" class="size-4" />}
  </li>
);

/**
 * An odd number of items would leave a gap at the end of the two columns, so the last one then
 * spans both: of three items, index 2 is last and even. Of four, the last has index 3 and stays in
 * its column.
 */
const Received = ({ reward, onDone }: { reward: RewardInfo; onDone: () => void }) => (
  <>
    <h2 class="px-8 font-bold text-base">{lookupMessage('check_in_reward_page_title')}</h2>
    <ul class="grid grid-cols-2 gap-2">
      {reward.items.map((item, index) => (
        <li
          key={item.iconUri}
          class={`flex animate-pop-in flex-col items-center gap-0.5 rounded-card-small bg-ink/5 p-3 font-semibold ${index === reward.items.length - 1 && index % 2 === 0 ? 'col-span-2' : ''}`}
        >
          <NetworkImageView address={item.iconUriShow} fit="contain" class="size-12" />
          <span class="text-xs">{formatIgnoringPound(item.localizableName)}</span>
          <span class="text-accent text-sm">{amountOf(item)}</span>
        </li>
      ))}
    </ul>
    <CapsuleButton wide onPress={onDone}>
      {lookupMessage('ok')}
    </CapsuleButton>
  </>
);
