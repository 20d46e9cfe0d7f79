import { signal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { ServiceError } from '#core/rpc/serviceError';
import { lookupMessage, type PlainMessageKey, requestErrorText } from '#l10n';

interface Toast {
  text: ComponentChildren;
  large: boolean;
}

const shown = signal<Toast | undefined>(undefined);
let timer: ReturnType<typeof setTimeout> | undefined;

/** Says something short at the bottom of the screen. A newer notice takes the place of an older one. */
export function showToast(text: ComponentChildren, { ms = 2000, large = false } = {}): void {
  if (!text) return;
  clearTimeout(timer);
  shown.value = { text, large };
  timer = setTimeout(() => {
    shown.value = undefined;
  }, ms);
}

export const showLocalizedToast = (key: PlainMessageKey): void => showToast(lookupMessage(key), { large: true });

/** Says why a call failed, unless the person should not hear of it. */
export function showRequestError(error: unknown): void {
  if (!(error instanceof ServiceError)) throw error;
  if (!error.muted) showToast(requestErrorText(error));
}

/** The place of the notices; the root view holds it. */
export function ToastPlace() {
  const toast = shown.value;
  return (
    <div
      role="status"
      class="pointer-events-none absolute inset-x-6 bottom-[calc(env(safe-area-inset-bottom)+140px)] flex justify-center text-center"
    >
      {toast && (
        <div
          class={`toast line-clamp-4 min-w-13 rounded-card bg-deep px-6 py-2.5 text-white shadow-float ${toast.large ? 'text-base' : 'text-sm'}`}
        >
          {toast.text}
        </div>
      )}
    </div>
  );
}
