import { useSignal } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { logWarn } from '#core/log';
import { currentLanguage } from '#l10n';
import { useComeback } from './useComeback';

/**
 * What a view can do without, once it has come; fetched anew when one of the keys or the language changes. What could not come is asked
 * for again when the service may be had again. For what a view is there for, use `Fetched`.
 */
export function useFetched<T>(fetch: () => Promise<T>, keys: readonly unknown[] = []): T | undefined {
  const found = useSignal<T | undefined>(undefined);
  const round = useRef(0);
  const hasFailed = useRef(false);
  async function load() {
    const mine = ++round.current;
    hasFailed.current = false;
    try {
      const value = await fetch();
      if (mine === round.current) found.value = value;
    } catch (error) {
      if (mine === round.current) hasFailed.current = true;
      logWarn('view', 'it does without something', error);
    }
  }
  useEffect(() => void load(), [currentLanguage.value, ...keys]);
  useComeback(() => hasFailed.current && load());
  return found.value;
}
