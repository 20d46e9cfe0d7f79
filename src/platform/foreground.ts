import { signal } from '@preact/signals';

const page = globalThis.document;

/** False while the person looks at another tab or another app. */
export const isForeground = signal(page?.visibilityState !== 'hidden');

page?.addEventListener('visibilitychange', () => {
  isForeground.value = page.visibilityState === 'visible';
});
