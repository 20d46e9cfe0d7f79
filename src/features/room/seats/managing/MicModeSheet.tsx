/*
 * Edits how seats are given in a draft that lives outside the components, because the save button
 * in the sheet's header and the options in its body are drawn separately and must see the same
 * signals. The body only writes to the draft; the room changes when the save button sends it. Each
 * opening makes a new draft from the room's present state, so choices that were not saved are gone
 * the next time.
 */
import { signal } from '@preact/signals';
import { closeTopPage } from '#core/pages';
import { ServiceError } from '#core/rpc';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet, showToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { Slider } from '#ui/press/Slider';
import type { Room } from '../../room';

/**
 * Both bounds apply to the slider only; the upper one is also printed at its end.
 */
const FEWEST = 2;
const MOST = 15;

/** What the person has chosen so far. */
function createDraft({ seats }: Room) {
  // Read with `peek`, so the draft keeps its own course if the room changes its mode while the
  // sheet is open. A room with 5 fixed seats starts at 5; one in any other mode starts at 9, which
  // shows once the fixed mode is chosen.
  const isFixed = signal(seats.spaceMode.peek() === MicSpaceMode.FIXED_MODE);
  return { isFixed, count: signal(isFixed.peek() ? seats.all.peek().length : 9), isChanged: signal(false) };
}
type Draft = ReturnType<typeof createDraft>;

/** Lets a manager choose how listeners get a seat: by waiting for one, or by taking one of a fixed number. */
export function openMicModeSheet(room: Room): Promise<void> {
  const draft = createDraft(room);
  return showSheet(() => <MicModes draft={draft} />, {
    name: 'channel_mic_mode',
    title: lookupMessage('channel_switch_mic_mode'),
    trailing: <Save room={room} draft={draft} />,
    inRoom: true,
  });
}

/**
 * `isChanged` only colours the button. A tap saves even when nothing was touched, and then sends
 * the values the draft began with.
 */
function Save({ room: { seats }, draft: { isFixed, count, isChanged } }: { room: Room; draft: Draft }) {
  async function save() {
    const mode = isFixed.value ? MicSpaceMode.FIXED_MODE : MicSpaceMode.RANK_MODE;
    try {
      // The count goes along only with the fixed mode. A number set on the slider before switching
      // to the queue stays in the draft but is not sent.
      await runWithLoading(() => seats.setSpaceMode(mode, isFixed.value ? count.value : undefined));
      if (isFixed.value) showToast(lookupMessage('channel_rank_to_fixed_toast', { n: count.value }));
      else showLocalizedToast('channel_fixed_to_rank_toast');
    } catch (error) {
      // An answer from the service that carries a reason is final: the error is shown and the
      // sheet closes below, as after a success. Any other error leaves the sheet open with the
      // draft intact.
      showRequestError(error);
      if (!(error instanceof ServiceError && error.reason)) return; // nobody has answered: it can be tried again
    }
    closeTopPage();
  }
  return (
    <button
      type="button"
      class={`pressable touch-target font-bold text-sm ${isChanged.value ? 'text-accent-bright' : 'text-ink-quiet'}`}
      onClick={save}
    >
      {lookupMessage('my_save')}
    </button>
  );
}

function MicModes({ draft: { isFixed, count, isChanged } }: { draft: Draft }) {
  const choose = (wanted: boolean) => () => {
    // Tapping the option that is already chosen must not count as a change. Switching there and
    // back does, since `isChanged` is not set back to false.
    if (isFixed.value === wanted) return;
    isFixed.value = wanted;
    isChanged.value = true;
  };
  return (
    <div class="flex flex-col gap-4 px-4 pb-8">
      <fieldset class="flex flex-col">
        <legend class="pb-2 font-semibold text-ink-quiet text-sm">{lookupMessage('channel_mic_mode')}</legend>
        <Option label="channel_line_mode" isChosen={!isFixed.value} onChoose={choose(false)} />
        <Option label="channel_fixed_mode" isChosen={isFixed.value} onChoose={choose(true)} />
      </fieldset>
      {isFixed.value && (
        <div class="flex items-center gap-3 font-semibold text-sm">
          <span class="w-6 text-accent-bright tabular-nums">{count.value}</span>
          <Slider
            min={FEWEST}
            max={MOST}
            value={count.value}
            label={lookupMessage('channel_mic_change_title')}
            class="flex-1"
            onInput={(seats) => {
              count.value = seats;
              isChanged.value = true;
            }}
          />
          {MOST}
        </div>
      )}
    </div>
  );
}

const Option = ({ label, isChosen, onChoose }: { label: PlainMessageKey; isChosen: boolean; onChoose: () => void }) => (
  <button type="button" aria-pressed={isChosen} class="pressable flex min-h-12 items-center justify-between text-sm" onClick={onChoose}>
    {lookupMessage(label)}
    <Picture name={isChosen ? 'assets/channel/ic_choose_on.webp' : 'assets/channel/ic_choose_off.webp'} class="size-4" />
  </button>
);
