import { signal } from '@preact/signals';
import { LoadingMark } from '#ui/lists/LoadingMark';

const LONGEST_MS = 30_000;

/** What the person waits for. The cover stays until the last of it has ended, and says what the latest is. */
const waits = signal<readonly { text: string }[]>([]);

/** Covers the screen while the person has to wait, until the returned function is called, and 30 seconds at most. */
export function showLoading(text = ''): () => void {
  const wait = { text };
  waits.value = [...waits.peek(), wait];
  const end = () => {
    clearTimeout(timer);
    waits.value = waits.peek().filter((each) => each !== wait);
  };
  const timer = setTimeout(end, LONGEST_MS);
  return end;
}

/** Runs something under the loading cover and passes on its result or failure. */
export async function runWithLoading<T>(action: () => Promise<T>, text?: string): Promise<T> {
  const end = showLoading(text);
  try {
    return await action();
  } finally {
    end();
  }
}

export const isLoadingShown = (): boolean => waits.value.length > 0;

/** The place of the loading cover; the root view holds it. */
export function LoadingPlace() {
  const wait = waits.value.at(-1);
  if (!wait) return null;
  return (
    <div role="alert" aria-busy="true" class="absolute inset-0 grid place-items-center">
      <div class="toast flex min-w-20 flex-col items-center gap-2 rounded-card bg-deep p-5 text-sm text-white">
        <LoadingMark size={32} />
        {wait.text}
      </div>
    </div>
  );
}
