import type { Signal } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { latinDigits } from '#l10n/digits';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';

interface SearchFieldProps {
  value: Signal<string>;
  /** What can be found here: "Nickname or ID" */
  hint: string;
  /** The person asks for results, by the keyboard's search key. */
  onSearch?: (text: string) => void;
  /** For numbers by which something is found */
  digitsOnly?: boolean;
  maxLength?: number;
  autoFocus?: boolean;
  class?: string;
}

export function SearchField({ value, hint, onSearch, digitsOnly, maxLength = 30, autoFocus, class: className = '' }: SearchFieldProps) {
  const input = useRef<HTMLInputElement>(null);

  function search(event: Event) {
    event.preventDefault();
    // Makes room for the results by closing the phone's keyboard.
    input.current?.blur();
    onSearch?.(value.value.trim());
  }

  function clear() {
    value.value = '';
    input.current?.focus();
  }

  return (
    <search class={`min-w-0 ${className}`}>
      <form
        class="flex min-h-11 items-center gap-2 rounded-full bg-fill px-4 outline-2 outline-transparent -outline-offset-2 focus-within:outline-accent"
        onSubmit={search}
      >
        <Picture name="assets/common/general_search@3x.webp" class="size-5 shrink-0 text-ink-quiet" />
        <input
          ref={input}
          type="search"
          inputMode={digitsOnly ? 'numeric' : undefined}
          maxLength={maxLength}
          enterKeyHint="search"
          autoComplete="off"
          // biome-ignore lint/a11y/noAutofocus: a page that is opened to search starts with the field
          autoFocus={autoFocus}
          aria-label={hint}
          placeholder={hint}
          value={value.value}
          class="min-w-0 flex-1 appearance-none text-ellipsis bg-transparent text-base outline-none placeholder:text-ink-quiet [&::-webkit-search-cancel-button]:hidden"
          onInput={({ currentTarget }) => {
            if (digitsOnly) currentTarget.value = latinDigits(currentTarget.value).replace(/\D/g, '');
            value.value = currentTarget.value;
          }}
        />
        {value.value && (
          <CompactIconButton label={lookupMessage('control_clear')} class="text-ink-faint" onPress={clear}>
            <Picture name="assets/common/normal_input_clear_gray_ic.png" class="size-5" />
          </CompactIconButton>
        )}
      </form>
    </search>
  );
}
