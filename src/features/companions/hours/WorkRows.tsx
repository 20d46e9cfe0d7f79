/*
 * Shows a switch for taking orders and a row with the working hours, both drawn from one kept
 * TimeTag. It is loaded on mount, and nothing is drawn until an answer with a time tag has come.
 * The switch changes the kept value at once and puts it back on failure, while new hours are sent
 * first and then read again from the service.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { TakeOrderType } from '#proto/game_accompany/enums_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { TimeTag } from '#proto/game_accompany/skills_pb';
import { SectionList, SettingRow, SwitchRow } from '#ui/lists/rows';
import { useComeback } from '#ui/lists/useComeback';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { openHoursSheet } from './HoursSheet';
import { hoursIn, hoursText, timeTagFor } from './hours';

/** Whether the companion can be ordered now, and when they work. */
export function WorkRows() {
  const kept = useSignal<TimeTag | undefined>(undefined);
  async function load() {
    kept.value = (await unaryCall(GameAccompany.method.getPersonalCenter, {}, { silent: true })).timeTag;
  }
  const loadQuietly = () => void load().catch((error) => logWarn('companions', 'working hours are not known', error));
  useEffect(loadQuietly, []);
  // Asks again only while nothing is kept, so coming back makes up for a failed first load without
  // replacing what is shown.
  useComeback(() => kept.peek() || loadQuietly());
  if (!kept.value) return null;
  const hours = hoursIn(kept.value);

  async function takeOrders(takes: boolean) {
    // The switch is drawn only once kept has a value, hence the assertion. The whole tag is
    // remembered so that a failed call can restore it.
    const before = kept.peek()!;
    const takeOrderType = takes ? TakeOrderType.TAKE_ORDER_NORMAL : TakeOrderType.TAKE_ORDER_REJECT;
    kept.value = { ...before, takeOrderType };
    try {
      await unaryCall(GameAccompany.method.setPersonalCenter, { takeOrderType });
      showLocalizedToast(takes ? 'take_order_type_switch_success_on' : 'take_order_type_switch_success_off');
    } catch (error) {
      kept.value = before;
      showRequestError(error);
    }
  }
  return (
    <SectionList>
      <SwitchRow
        title={lookupMessage('ladder_center_switch_title')}
        caption={lookupMessage('ladder_center_switch_tips')}
        checked={kept.value.takeOrderType !== TakeOrderType.TAKE_ORDER_REJECT}
        onChange={takeOrders}
      />
      <SettingRow
        title={lookupMessage('ladder_players_center_time')}
        value={hours ? hoursText(hours) : lookupMessage('ladder_players_center_time_not_set')}
        onTap={() =>
          openHoursSheet(hours, async (next) => {
            // The hours go out converted to UTC by timeTagFor. If this call fails, the sheet shows
            // the error and stays open.
            await unaryCall(GameAccompany.method.setPersonalCenter, { timeTag: timeTagFor(next) });
            showLocalizedToast('ladder_players_center_time_set_success');
            await load();
          })
        }
      />
    </SectionList>
  );
}
