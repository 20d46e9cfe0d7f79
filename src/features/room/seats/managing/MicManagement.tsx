/*
 * Draws a sheet whose two parts take effect differently. The switches for automatic lock and
 * automatic invitations send each change at once and show what the seats' own signals say. The
 * number of seats is first only picked, in a signal local to the sheet, and goes out when the
 * person confirms. The parts appear independently of each other: a song stage hides the switches,
 * and the counts need a party that has some to offer.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { SwitchRow } from '#ui/lists/rows';
import { runWithLoading, showLocalizedToast, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Room } from '../../room';

/** Settings of all seats together: how many there are, and whether they lock by themselves. */
export const openMicManageSheet = (room: Room): Promise<void> =>
  showSheet((sheet) => <MicManagement room={room} close={() => sheet.close()} />, {
    name: 'channel_mic_manage',
    title: lookupMessage('channel_mic_manage'),
    inRoom: true,
  });

/**
 * The room is taken apart in the parameters, so the signals read with `.value` below redraw the
 * sheet when they change, while the handlers call the methods on `seats` directly.
 */
function MicManagement({ room: { seats, info, pk, battle }, close }: { room: Room; close: () => void }) {
  // The starting value is read once with `peek`, so a later change of the seats does not overwrite
  // what the person picked. The confirm button compares with the live length instead: with 9
  // seats, picking 12 enables it and going back to 9 disables it.
  const chosen = useSignal(seats.all.peek().length);
  const isParty = info.kind.value === 'party';
  // An empty list hides the whole section, button included, so `confirm` can only be reached where
  // there are counts to pick from.
  const counts = isParty ? info.seatCounts.value : [];

  // The toast comes after the request has succeeded; a rejection skips it and passes on to whoever
  // called `onChange`. No local copy of the switch is kept, so there is nothing to turn back after
  // a failure.
  async function switchAutomaticLock(on: boolean) {
    await runWithLoading(() => seats.setAutoLock(on));
    showLocalizedToast(on ? 'channel_automatic_on_toast' : 'channel_automatic_off_toast');
  }
  async function switchAutomaticInvitations(on: boolean) {
    await runWithLoading(() => seats.setAutoInvite(on));
    showLocalizedToast(on ? 'channel_mic_auto_invite_open' : 'channel_mic_auto_invite_close');
  }
  async function confirm() {
    if (pk.running.peek() ?? battle.running.peek()) return showLocalizedToast('channel_pk_ing_change_mic_count_toast');
    // The sheet closes only once the new count has been accepted. If the request fails, `close` is
    // not reached and the choice is still there for another try.
    await seats.setCount(chosen.value);
    close();
  }

  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      {!info.has('songStage') && (
        <div class="overflow-hidden rounded-card bg-fill">
          <SwitchRow title={lookupMessage('channel_mic_auto_lock')} checked={seats.autoLock.value} onChange={switchAutomaticLock} />
          <SwitchRow
            title={lookupMessage('channel_mic_auto_invite_up_mic')}
            checked={seats.autoInvite.value}
            onChange={switchAutomaticInvitations}
          />
        </div>
      )}
      {counts.length > 0 && (
        <section class="flex flex-col gap-4 rounded-card bg-fill p-4">
          <div class="flex items-center justify-between">
            <h3 class="font-semibold text-sm">{lookupMessage('channel_mic_change_title')}</h3>
            <CapsuleButton size="small" disabled={chosen.value === seats.all.value.length} onPress={confirm}>
              {lookupMessage('confirm')}
            </CapsuleButton>
          </div>
          <div class="grid grid-cols-3 gap-3">
            {counts.map((count) => (
              <CountOption key={count} count={count} isChosen={chosen.value === count} onChoose={() => (chosen.value = count)} />
            ))}
          </div>
        </section>
      )}
    </div>
  );
}

/** How many dots stand in each row of the small drawing of the seats, and how large they are. */
const drawings: Readonly<Record<number, { rows: readonly number[]; dot: number; gap?: number }>> = {
  2: { rows: [2], dot: 24, gap: 6 },
  5: { rows: [1, 4], dot: 16 },
  9: { rows: [1, 4, 4], dot: 16 },
  12: { rows: [2, 5, 5], dot: 12 },
  15: { rows: [5, 5, 5], dot: 12 },
  19: { rows: [1, 6, 6, 6], dot: 10 },
  20: { rows: [5, 5, 5, 5], dot: 12 },
};
/** With these two sides can compete. */
const countsForContests = [9, 19];

/**
 * Holds no state: the parent compares `chosen` with each count and passes the result down, so
 * picking one option takes the mark off the former one.
 */
function CountOption({ count, isChosen, onChoose }: { count: number; isChosen: boolean; onChoose: () => void }) {
  // A count of 5 gives a row of one dot above a row of four, each 16 pixels wide and 2 apart; only
  // the drawing for 2 sets its own gap, 6. A count without a drawing, say 8, leaves the square
  // empty but still shows its number and can be chosen.
  const { rows, dot, gap = 2 } = drawings[count] ?? { rows: [], dot: 0 };
  return (
    <button type="button" aria-pressed={isChosen} class="pressable relative flex flex-col items-center gap-1 text-sm" onClick={onChoose}>
      <span
        class={`flex aspect-square w-full flex-col items-center justify-center gap-1 rounded-card-small border ${isChosen ? 'border-accent text-accent' : 'border-transparent bg-white/5 text-ink-quiet'}`}
      >
        {rows.map((dots, row) => (
          <span key={row} class="flex" style={{ gap }}>
            {Array.from({ length: dots }, (_, index) => (
              <span
                key={index}
                class="grid place-items-center rounded-full border border-current/40 bg-current/10"
                style={{ width: dot, height: dot }}
              >
                <span class="size-1/3 rounded-full bg-current" />
              </span>
            ))}
          </span>
        ))}
      </span>
      <span class={isChosen ? 'font-semibold text-accent' : ''}>{count}</span>
      {countsForContests.includes(count) && (
        <Picture name="assets/channel/channel_mic_count_pk_status.webp" class="absolute inset-e-1 top-1 h-4 w-auto" />
      )}
    </button>
  );
}
