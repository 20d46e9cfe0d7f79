import type { Signal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { SearchField } from './SearchField';

interface SearchBarProps {
  keyword: Signal<string>;
  hint: string;
  autoFocus?: boolean;
  /** The person asks for results; without it they come while one types. */
  onSearch?: (text: string) => void;
  onCancel: () => unknown;
}

/** The field at the top of a search, and the way out of it. */
export const SearchBar = ({ keyword, hint, autoFocus, onSearch, onCancel }: SearchBarProps) => (
  <header class="flex shrink-0 items-center gap-3 px-4 pt-[calc(env(safe-area-inset-top)+8px)] pb-2">
    <SearchField value={keyword} hint={hint} autoFocus={autoFocus} onSearch={onSearch} class="flex-1" />
    <button type="button" class="pressable touch-target shrink-0 font-semibold text-accent text-sm" onClick={() => void onCancel()}>
      {lookupMessage('cancel')}
    </button>
  </header>
);
