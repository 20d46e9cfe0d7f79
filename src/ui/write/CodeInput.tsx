import type { Signal } from '@preact/signals';
import { latinDigits } from '#l10n/digits';

interface CodeInputProps {
  value: Signal<string>;
  /** What the code is: "Verification code" */
  label: string;
  length: number;
  /** The last digit was entered. */
  onComplete?: (code: string) => void;
  /** The code was wrong: the boxes shake and turn red until the next digit. */
  failed?: boolean;
  /** It takes no digits for the moment, but keeps the keyboard open. */
  disabled?: boolean;
  autoFocus?: boolean;
}

/** The digits of a code in what was typed or pasted. A whole message may hold other numbers beside it. */
export function readCode(text: string, length: number): string {
  const digits = latinDigits(text);
  const alone = new RegExp(`(?<!\\d)\\d{${length}}(?!\\d)`).exec(digits);
  return alone?.[0] ?? digits.replace(/\D/g, '').slice(0, length);
}

/**
 * Digits in boxes, typed, pasted or filled in from the message that brought them. One real field lies over the
 * boxes, so that the browser's own handling of codes works.
 */
export function CodeInput({ value, label, length, onComplete, failed, disabled, autoFocus }: CodeInputProps) {
  const code = value.value;

  function take(text: string, field: HTMLInputElement) {
    const next = readCode(text, length);
    field.value = next;
    if (next === code) return;
    value.value = next;
    if (next.length === length) onComplete?.(next);
  }

  return (
    <div dir="ltr" class={`relative flex justify-center gap-2 ${failed ? 'animate-shake' : ''} ${disabled ? 'opacity-30' : ''}`}>
      <input
        type="text"
        inputMode="numeric"
        autoComplete="one-time-code"
        aria-label={label}
        aria-invalid={failed}
        readOnly={disabled}
        value={code}
        class="peer absolute inset-0 cursor-text opacity-0"
        // biome-ignore lint/a11y/noAutofocus: a page that only asks for a code starts with its field
        autoFocus={autoFocus}
        onInput={({ currentTarget }) => take(currentTarget.value, currentTarget)}
        onPaste={(event) => {
          event.preventDefault();
          if (!disabled) take(event.clipboardData?.getData('text') ?? '', event.currentTarget);
        }}
        // The next digit always goes to the end.
        onSelect={(event) => event.currentTarget.setSelectionRange(length, length)}
      />
      {Array.from({ length }, (_, i) => (
        <span
          key={i}
          aria-hidden="true"
          class={`flex h-14 min-w-0 max-w-12 flex-1 items-center justify-center rounded-card-small bg-fill font-semibold text-2xl outline-2 -outline-offset-2 ${failed ? 'text-danger outline-danger' : 'outline-transparent'} ${i === Math.min(code.length, length - 1) && !failed ? 'peer-focus:outline-accent' : ''}`}
        >
          {code[i]}
        </span>
      ))}
    </div>
  );
}
