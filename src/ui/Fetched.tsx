import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { LoadingView, NetworkErrorView } from './StatePlaceholder';

interface FetchedProps<T> {
  /** Runs when this is first drawn, and when the person tries again. Give it a `key` to fetch something else. */
  fetch: () => Promise<T>;
  /** For what stands here until it has come */
  class?: string;
  children: (fetched: T) => ComponentChildren;
}

/** Shows what has to be fetched first: that it is on its way, why it could not come, and then the thing itself. */
export function Fetched<T>({ fetch, class: className, children }: FetchedProps<T>) {
  const state = useSignal<{ value: T } | { error: unknown } | undefined>(undefined);
  const load = () =>
    fetch().then(
      (value) => {
        state.value = { value };
      },
      (error) => {
        state.value = { error };
      },
    );
  useEffect(() => void load(), []);
  if (!state.value) return <LoadingView class={className} />;
  if ('error' in state.value) return <NetworkErrorView error={state.value.error} onRetry={load} class={className} />;
  return <>{children(state.value.value)}</>;
}
