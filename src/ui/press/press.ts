import { computed, signal, useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { logError } from '#core/log';
import { ServiceError } from '#core/rpc/serviceError';
import { showRequestError } from '#ui/overlay/toast';

const REPEAT_AFTER_MS = 1000;
const LONGEST_WAIT_MS = 5000;
const FAILED_LOOK_MS = 1500;

/**
 * Keeps an action from running twice: while it still runs (for five seconds at most, so that a call that never
 * answers can't lock a button for good), and with `throttle` also within a second of the last accepted tap. What counts
 * is when the person tapped: a busy device hears of it later.
 */
export function createTapGuard({ throttle = false } = {}) {
  const running = signal<Promise<unknown> | undefined>(undefined);
  const busy = computed(() => running.value !== undefined);
  let [lastTap, doneAt] = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY];

  async function run(action: () => unknown, tappedAt = performance.now()): Promise<void> {
    if (busy.value || tappedAt < doneAt) return;
    if (throttle && tappedAt - lastTap <= REPEAT_AFTER_MS) return;
    lastTap = tappedAt;

    const result = action();
    if (!(result instanceof Promise)) return;
    const letNextThrough = () => {
      if (running.value !== result) return;
      running.value = undefined;
      doneAt = performance.now();
    };
    running.value = result;
    const timer = setTimeout(letNextThrough, LONGEST_WAIT_MS);
    try {
      await result;
    } finally {
      clearTimeout(timer);
      letNextThrough();
    }
  }

  return { busy, run };
}

/** For what must never happen twice, however long it takes: who asks again meanwhile waits for the first. */
export function onceAtATime<T>(action: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined;
  return () => {
    running ??= action().finally(() => {
      running = undefined;
    });
    return running;
  };
}

/** Runs what a control is pressed for, once at a time; says why the service refused it, and tells the control that it failed. */
export function usePress(action: (() => unknown) | undefined, { throttle = false } = {}) {
  const [guard] = useState(() => createTapGuard({ throttle }));
  const failed = useSignal(false);

  async function press(tap?: Event) {
    if (!action) return;
    failed.value = false;
    try {
      await guard.run(action, tap?.timeStamp);
    } catch (error) {
      logError('ui', 'what a control was pressed for failed', error);
      if (error instanceof ServiceError) showRequestError(error);
      failed.value = true;
      setTimeout(() => {
        failed.value = false;
      }, FAILED_LOOK_MS);
    }
  }

  return { press, busy: guard.busy.value, failed: failed.value };
}
