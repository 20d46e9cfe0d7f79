import { type Signal, useSignal } from '@preact/signals';
import type { ComponentChildren, InputHTMLAttributes } from 'preact';
import { useId } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

interface TextFieldProps {
  value: Signal<string>;
  /** What belongs in the field. Screen readers say it; `showLabel` also writes it above the field. */
  label: string;
  showLabel?: boolean;
  /** Marks the written label: nothing goes on without a value. */
  required?: boolean;
  /** An example or a wish, shown while the field is empty */
  hint?: string;
  /** What is wrong with the value */
  error?: string;
  maxLength?: number;
  /** What is left of a text that was entered, where `maxLength` would cut without a word. */
  limit?: (text: string) => string;
  /** Writes how many of the allowed characters are used. */
  counter?: boolean;
  /** More than one line makes it a field for longer texts that grows up to that many lines. */
  lines?: number;
  start?: ComponentChildren;
  end?: ComponentChildren;
  /** Offers to empty the field, where one rather begins anew than corrects. */
  clearable?: boolean;
  /** A password can be looked at by who writes it. */
  type?: 'text' | 'email' | 'password' | 'tel' | 'url';
  inputMode?: InputHTMLAttributes['inputMode'];
  /** What the browser may fill in: "tel-national", "email" … */
  autoComplete?: string;
  autoFocus?: boolean;
  onEnter?: () => void;
  class?: string;
}

/** Stands after the name of what has to be filled in. */
export const RequiredMark = () => (
  <span aria-hidden="true" class="text-danger">
    {' '}
    *
  </span>
);

export function TextField(props: TextFieldProps) {
  const { value, label, showLabel, hint, error, maxLength, counter, lines = 1, start, end, onEnter, class: className = '' } = props;
  const id = useId();
  const isShown = useSignal(false);
  const shared = {
    id,
    value: value.value,
    placeholder: hint,
    maxLength,
    autoFocus: props.autoFocus,
    autoComplete: props.autoComplete ?? 'off',
    'aria-invalid': error ? true : undefined,
    'aria-describedby': error ? `${id}-error` : undefined,
    class: 'min-w-0 flex-1 resize-none bg-transparent py-3 text-base outline-none placeholder:text-ink-quiet',
    onInput: ({ currentTarget }: { currentTarget: { value: string } }) => {
      const entered = currentTarget.value;
      value.value = props.limit?.(entered) ?? entered;
      // An equal value draws nothing anew, so what is too much would stay in the field.
      if (entered !== value.value) currentTarget.value = value.value;
    },
  };

  return (
    <div class={`flex min-w-0 flex-col gap-1.5 ${className}`}>
      <label for={id} class={showLabel ? 'font-semibold text-sm' : 'sr-only'}>
        {label}
        {props.required && <RequiredMark />}
      </label>
      <div
        // Phone numbers and what stands before them are read from left to right in every language.
        dir={props.type === 'tel' ? 'ltr' : undefined}
        class={`flex items-center gap-2 rounded-card-small bg-fill px-4 outline-2 -outline-offset-2 ${error ? 'outline-danger' : 'outline-transparent focus-within:outline-accent'}`}
      >
        {start}
        {lines > 1 ? (
          <textarea
            {...shared}
            rows={lines}
            class={`${shared.class} field-sizing-content`}
            style={{ minHeight: '3lh', maxHeight: `calc(${lines}lh + 24px)` }}
          />
        ) : (
          <input
            {...shared}
            // The types know only one kind of field at a time.
            type={(isShown.value ? 'text' : (props.type ?? 'text')) as 'text'}
            inputMode={props.inputMode}
            onKeyDown={(event) => {
              // Enter that picks a word of an input method is not meant for us.
              if (event.key === 'Enter' && !event.isComposing) onEnter?.();
            }}
          />
        )}
        {props.clearable && value.value && (
          <CompactIconButton
            label={lookupMessage('control_clear')}
            class="text-ink-faint"
            onPress={() => {
              value.value = '';
              document.getElementById(id)?.focus();
            }}
          >
            <Picture name="assets/login/ico_enter_cancel.webp" class="size-5" />
          </CompactIconButton>
        )}
        {props.type === 'password' && (
          <CompactIconButton
            label={lookupMessage('control_show_password')}
            pressed={isShown.value}
            class="ms-2 text-ink-quiet"
            onPress={() => {
              isShown.value = !isShown.peek();
            }}
          >
            <Picture name={isShown.value ? 'assets/login/ic_login_according.webp' : 'assets/login/ic_login_hide.webp'} class="size-5" />
          </CompactIconButton>
        )}
        {end}
      </div>
      {(error || counter) && (
        <div class="flex justify-between gap-4 px-4 text-xs">
          <span id={`${id}-error`} role="alert" class="text-danger">
            {error}
          </span>
          {counter && (
            <span class="text-2xs text-ink-quiet tabular-nums">
              {value.value.length}/{maxLength}
            </span>
          )}
        </div>
      )}
    </div>
  );
}
