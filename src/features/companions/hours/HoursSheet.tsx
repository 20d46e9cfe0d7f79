/*
 * Lets the user pick weekdays with a start and an end time, and hands the result to the caller's
 * save. The sheet edits a draft in a signal: chips and wheels send partial changes into it, and
 * the preview line and the button are drawn from it. Pressing the button passes the draft up to
 * openHoursSheet, which closes the sheet once save has succeeded.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { showRequestError, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { Wheel } from '#ui/write/Wheel';
import { dayName, type Hours, hoursText, timeText } from './hours';

const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];
/**
 * Half-hour steps in minutes of the day, from 0 to 47 * 30 = 1410, which is 23:30.
 */
const times = Array.from({ length: 48 }, (_, half) => half * 30);
const usual: Hours = { days: EVERY_DAY, since: 9 * 60, until: 18 * 60 };

/** Asks when somebody works; `save` keeps it. */
export const openHoursSheet = (hours: Hours = usual, save: (hours: Hours) => Promise<unknown>): Promise<void> =>
  showSheet(
    (sheet) => (
      <HoursSheet
        first={hours}
        onSave={async (next) => {
          // A rejected save skips the close and reaches the button's catch, so the sheet stays
          // open with the draft intact.
          await save(next);
          sheet.close();
        }}
      />
    ),
    { label: 'ladder_players_center_time', name: 'LadderWorkTimeSheet' },
  );

function HoursSheet({ first, onSave }: { first: Hours; onSave: (hours: Hours) => Promise<unknown> }) {
  const hours = useSignal(first);
  const { days, since, until } = hours.value;
  const change = (next: Partial<Hours>) => {
    hours.value = { ...hours.peek(), ...next };
  };
  // Adding 1 to [0, 6] gives [0, 1, 6]. The spread copies before the sort, which keeps the shared
  // EVERY_DAY unchanged; sorting as text is enough because days are single digits.
  const toggle = (day: number) => change({ days: days.includes(day) ? days.filter((one) => one !== day) : [...days, day].sort() });
  return (
    <div class="flex flex-col gap-3 px-6 pb-6">
      <h2 class="text-center font-semibold text-base">{lookupMessage('ladder_players_center_time')}</h2>
      <h3 class="font-semibold text-sm">{lookupMessage('ladder_players_center_time_edit_week_title')}</h3>
      <div class="flex flex-wrap gap-2">
        {EVERY_DAY.map((day) => (
          <Chip key={day} selected={days.includes(day)} onPress={() => toggle(day)}>
            {dayName(day)}
          </Chip>
        ))}
      </div>
      <h3 class="font-semibold text-sm">{lookupMessage('ladder_players_center_time_edit_title')}</h3>
      <div class="flex items-center gap-2">
        <Wheel
          label={`${lookupMessage('ladder_players_center_time_edit_title')} 1`}
          values={times}
          value={since}
          nameOf={timeText}
          onChange={(next) => change({ since: next })}
        />
        –
        <Wheel
          label={`${lookupMessage('ladder_players_center_time_edit_title')} 2`}
          values={times}
          value={until}
          nameOf={timeText}
          onChange={(next) => change({ until: next })}
        />
      </div>
      <p class="min-h-5 text-center text-ink-quiet text-sm">{days.length > 0 && hoursText(hours.value)}</p>
      <CapsuleButton wide look="dark" disabled={!days.length} onPress={() => onSave(hours.peek()).catch(showRequestError)}>
        {lookupMessage('my_save')}
      </CapsuleButton>
    </div>
  );
}
