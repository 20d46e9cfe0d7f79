import type { Signal } from '@preact/signals';

const YEARS_BACK = 100;

interface DateFieldProps {
  /** "2001-05-23", with `time` "2001-05-23T18:30"; empty while nothing is chosen */
  value: Signal<string>;
  label: string;
  time?: boolean;
  class?: string;
}

/** Asks for a day of the last hundred years with the phone's own date picker. */
export function DateField({ value, label, time, class: className = '' }: DateFieldProps) {
  const year = new Date().getFullYear();
  const clock = time ? ['T00:00', 'T23:59'] : ['', ''];
  return (
    <input
      type={time ? 'datetime-local' : 'date'}
      aria-label={label}
      min={`${year - YEARS_BACK}-01-01${clock[0]}`}
      max={`${year}-12-31${clock[1]}`}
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
