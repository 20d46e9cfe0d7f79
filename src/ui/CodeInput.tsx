import type { Signal } from '@preact/signals';

interface CodeInputProps {
  value: Signal<string>;
  /** What the code is: "Verification code" */
  label: string;
  length: number;
  /** The last digit was entered. */
  onComplete?: (code: string) => void;
  /** The code was wrong: the boxes shake and turn red until the next digit. */
  failed?: boolean;
  disabled?: boolean;
  class?: string;
}

/**
 * Digits in boxes, typed, pasted or filled in from the message that brought them. One real field lies over the
 * boxes, so that the browser's own handling of codes works.
 */
export function CodeInput({ value, label, length, onComplete, failed, disabled, class: className = '' }: CodeInputProps) {
  const code = value.value;

  function take(event: { currentTarget: HTMLInputElement }) {
    const next = event.currentTarget.value.replace(/\D/g, '').slice(0, length);
    event.currentTarget.value = next;
    if (next === code) return;
    value.value = next;
    if (next.length === length) onComplete?.(next);
  }

  return (
    <div
      dir="ltr"
      class={`relative flex justify-center gap-2 ${failed ? 'animate-shake' : ''} ${disabled ? 'opacity-30' : ''} ${className}`}
    >
      <input
        type="text"
        inputMode="numeric"
        autoComplete="one-time-code"
        aria-label={label}
        aria-invalid={failed}
        disabled={disabled}
        value={code}
        class="peer absolute inset-0 cursor-text opacity-0"
        onInput={take}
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
