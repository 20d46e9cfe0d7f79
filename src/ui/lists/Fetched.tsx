import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { currentLanguage } from '#l10n';
import { LoadingView, NetworkErrorView } from './StatePlaceholder';

interface FetchedProps<T> {
  /** Runs when this is first drawn, and when the person tries again. Give it a `key` to fetch something else. */
  fetch: () => Promise<T>;
  /** It runs anew when one of them changes, or the language. What stands here stays until the new has come, also when it can't come. */
  keys?: readonly unknown[];
  /** For what stands here until it has come */
  class?: string;
  children: (fetched: T) => ComponentChildren;
}

/** Shows what has to be fetched first: that it is on its way, why it could not come, and then the thing itself. */
export function Fetched<T>({ fetch, keys = [], class: className, children }: FetchedProps<T>) {
  const state = useSignal<{ value: T } | { error: unknown } | undefined>(undefined);
  const round = useRef(0);
  async function load() {
    const mine = ++round.current;
    const next = await fetch().then(
      (value) => ({ value }),
      (error: unknown) => ({ error }),
    );
    const now = state.peek();
    if (mine === round.current && ('value' in next || !now || 'error' in now)) state.value = next;
  }
  useEffect(() => void load(), [currentLanguage.value, ...keys]);
  if (!state.value) return <LoadingView class={className} />;
  if ('error' in state.value) return <NetworkErrorView error={state.value.error} onRetry={load} class={className} />;
  return <>{children(state.value.value)}</>;
}
