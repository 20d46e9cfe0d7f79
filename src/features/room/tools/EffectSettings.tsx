/*
 * Lets a person choose whether rides cross the screen and which gift effects may. Each control
 * shows a signal that starts from the stored preference. A change goes to that signal, then
 * through the setters of `./effects` into the preference store, and last to tracking together with
 * the room's id. Both preferences are stored per person and not per room; the room is needed for
 * its gift queue, its price threshold and the report.
 */
import { useSignal } from '@preact/signals';
import type { TrackedValues } from '#core/tracking/events';
import { track } from '#core/tracking/track';
import { lookupMessage } from '#l10n';
import { SwitchRow } from '#ui/lists/rows';
import { showSheet } from '#ui/overlay';
import type { Room } from '../room';
import { type GiftEffectMode, giftEffectMode, giftEffectModes, setGiftEffectMode, setShowsRides, showsRides } from './effects';

/** Chooses which effects of others may cross the own screen. */
export const openEffectSettingsSheet = (room: Room): Promise<void> =>
  showSheet(() => <EffectSettings room={room} />, {
    name: 'channel_effect_settings',
    title: lookupMessage('channel_function_setting_effect_setting'),
    inRoom: true,
  });

/**
 * Tracking gets these words instead of the mode names: picking 'expensive' is reported as type
 * 'gift' with result 'part'.
 */
const results: Record<GiftEffectMode, string> = { showAll: 'on', expensive: 'part', closeAll: 'off' };

function EffectSettings({ room }: { room: Room }) {
  // `useSignal` takes its argument at the first render alone, so a later write to the store
  // doesn't move an open sheet. That is why the handlers set the signal as well as the store.
  const rides = useSignal(showsRides());
  const gifts = useSignal(giftEffectMode());
  const report = (values: TrackedValues) => track('change_room_effect_setting', { ...values, room_id: Number(room.id) });
  const labels: Record<GiftEffectMode, string> = {
    showAll: lookupMessage('channel_special_effect_gift_option_show_all'),
    expensive: lookupMessage('channel_special_effect_gift_option_expensive'),
    closeAll: lookupMessage('channel_special_effect_gift_option_close_all'),
  };
  // Used for the tip under 'expensive' and nothing else here. 20,000 stands in while the room
  // gives no amount.
  const threshold = room.info.more.value?.giftEffectExpensiveAmount ?? 20_000;
  return (
    <div class="flex flex-col gap-4 px-4 pb-6">
      <div class="rounded-card bg-white/5">
        <SwitchRow
          title={lookupMessage('channel_special_effect_ride_content')}
          checked={rides.value}
          onChange={(shown) => {
            rides.value = shown;
            setShowsRides(shown);
            report({ type: 'ride', result: shown ? 'on' : 'off' });
          }}
        />
      </div>
      <fieldset class="rounded-card bg-white/5">
        <legend class="px-4 pb-2 text-ink-quiet text-xs">{lookupMessage('channel_special_effect_gift_title')}</legend>
        {giftEffectModes.map((mode) => (
          <label key={mode} class="pressable flex min-h-14 items-center gap-3 px-4 py-2">
            <span class="flex-1 font-semibold text-sm">
              {labels[mode]}
              {mode === 'expensive' && (
                <small class="block font-normal text-ink-quiet text-xs">
                  {lookupMessage('channel_special_effect_gift_option_expensive_tips', { amount: threshold })}
                </small>
              )}
            </span>
            <input
              type="radio"
              name="gift-effects"
              class="size-5 accent-violet"
              checked={gifts.value === mode}
              onChange={() => {
                gifts.value = mode;
                setGiftEffectMode(mode);
                // Comes after the mode is stored, because `giftEffectMode()` answers from the
                // store and not from this sheet's signal.
                room.gifts.dropUnwanted();
                report({ type: 'gift', result: results[mode] });
              }}
            />
          </label>
        ))}
      </fieldset>
    </div>
  );
}
