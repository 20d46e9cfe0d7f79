import { signal } from '@preact/signals';

const page = globalThis.document;

/** False while the person looks at another tab or another app, and in the last moment of a page that closes. */
export const isForeground = signal(page?.visibilityState !== 'hidden');

const look = () => {
  isForeground.value = page.visibilityState === 'visible';
};
page?.addEventListener('visibilitychange', look);
globalThis.addEventListener?.('pageshow', look);
// Not every browser says that a closing page can't be seen any more.
globalThis.addEventListener?.('pagehide', () => {
  isForeground.value = false;
});
