import { logWarn } from '#core/log';
import type { Scope } from '#core/scope';
import { isOnline } from '#platform/connection/network';
import { ServiceError, StatusCode } from './serviceError';

type Refuse = (reason: string) => void;
const waiting = new WeakMap<Scope, Map<unknown, Refuse>>();

/**
 * Runs a request now, or when the network is back, so that a list which was opened in a tunnel fills itself.
 * Of several that wait under one key only the latest runs; none outlives the scope.
 */
export async function runWhenOnline<T>(action: () => Promise<T>, scope: Scope, key: unknown = action): Promise<T> {
  while (true) {
    if (isOnline.peek()) {
      try {
        return await action();
      } catch (error) {
        if (isOnline.peek()) throw error;
        logWarn('network', 'a request failed as the network went; it waits for it', error);
      }
    }
    await networkBack(scope, key);
  }
}

const cancelled = (reason: string) => new ServiceError(StatusCode.cancelled, reason);

function networkBack(scope: Scope, key: unknown): Promise<void> {
  if (scope.ended) return Promise.reject(cancelled('its page was closed'));
  const others = waiting.get(scope) ?? new Map<unknown, Refuse>();
  waiting.set(scope, others);
  others.get(key)?.('a newer request took its place');

  return new Promise((resolve, reject) => {
    const refuse: Refuse = (reason) => {
      stop();
      reject(cancelled(reason));
    };
    const stopListening = isOnline.subscribe((online) => {
      if (!online) return;
      queueMicrotask(stop);
      resolve();
    });
    const release = scope.own(() => refuse('its page was closed'));
    const stop = () => {
      if (others.get(key) === refuse) others.delete(key);
      stopListening();
      release();
    };
    others.set(key, refuse);
  });
}
