import { signal } from '@preact/signals';
import type { Scope } from '#core/scope';
import { sessionScope } from '#core/session';
import { guardedStoreOperation } from './guardedStoreOperation';

/**
 * Settings that the service keeps for all devices of the signed-in person. Another device may have changed them meanwhile: `load`
 * them when their page opens, and let `change` send no more than what was chosen here.
 */
export function sharedSettings<T>(read: () => Promise<T>) {
  const current = signal<T | undefined>(undefined);
  let owner: Scope | undefined;
  let changes = 0;

  function take(session: Scope, settings: T) {
    if (session.ended) return;
    current.value = settings;
    if (owner === session) return;
    owner = session;
    session.own(() => {
      current.value = undefined;
    });
  }

  return {
    /** Nothing until the service has told */
    current,
    async load(): Promise<void> {
      const [session, before] = [sessionScope(), changes];
      const settings = await read();
      if (before === changes) take(session, settings); // else it is older than what was chosen meanwhile
    },
    /** One change after the other: `send` gets what the last one has left, and gives what the service has now. */
    change(send: (latest: T | undefined) => Promise<T>): Promise<void> {
      const session = sessionScope();
      return guardedStoreOperation(current, async () => {
        changes++;
        take(session, await send(current.peek()));
        changes++;
      });
    },
  };
}
