import { signal } from '@preact/signals';
import { LoadingMark } from '../LoadingMark';

const LONGEST_MS = 30_000;
const shownText = signal<string | undefined>(undefined);
let timer: ReturnType<typeof setTimeout> | undefined;

/** Covers the screen while the person has to wait. It goes by itself after 30 seconds. */
export function showLoading(text = ''): void {
  clearTimeout(timer);
  shownText.value = text;
  timer = setTimeout(hideLoading, LONGEST_MS);
}

export function hideLoading(): void {
  clearTimeout(timer);
  shownText.value = undefined;
}

/** Runs something under the loading cover and passes on its result or failure. */
export async function runWithLoading<T>(action: () => Promise<T>, text?: string): Promise<T> {
  showLoading(text);
  try {
    return await action();
  } finally {
    hideLoading();
  }
}

export const isLoadingShown = (): boolean => shownText.value !== undefined;

/** The place of the loading cover; the root view holds it. */
export function LoadingPlace() {
  const text = shownText.value;
  if (text === undefined) return null;
  return (
    <div role="alert" aria-busy="true" class="absolute inset-0 grid place-items-center">
      <div class="toast flex min-w-20 flex-col items-center gap-2 rounded-card bg-deep p-5 text-sm text-white">
        <LoadingMark size={32} />
        {text}
      </div>
    </div>
  );
}
