import type { Signal } from '@preact/signals';
import { dayText } from '#core/clock';

const YEARS_BACK = 100;

interface DateFieldProps {
  /** "2001-05-23", with `time` "2001-05-23T18:30"; empty while nothing is chosen */
  value: Signal<string>;
  label: string;
  time?: boolean;
  class?: string;
}

/** Asks for a day of the last hundred years, up to today, with the phone's own date picker. */
export function DateField({ value, label, time, class: className = '' }: DateFieldProps) {
  const today = dayText();
  const earliest = `${Number(today.slice(0, 4)) - YEARS_BACK}-01-01`;
  const clock = time ? ['T00:00', 'T23:59'] : ['', ''];
  return (
    <input
      type={time ? 'datetime-local' : 'date'}
      aria-label={label}
      min={`${earliest}${clock[0]}`}
      max={`${today}${clock[1]}`}
      value={value.value}
      class={`min-h-12 w-full rounded-card-small bg-fill px-4 text-base outline-2 outline-transparent -outline-offset-2 focus:outline-accent ${className}`}
      onInput={(event) => {
        const { value: next, validity } = event.currentTarget;
        // A year that is still being typed is out of range for a moment.
        if (validity.valid) value.value = next;
      }}
    />
  );
}
