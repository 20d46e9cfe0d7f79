import type { HandlerContext } from '@connectrpc/connect';
import { addressIn, deviceOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import type { Service } from '#server/base/service';
import { accountOf } from './accounts';

/** On a device on which its owner has been signed in */
const MOST_AT_HOME = 10;
/** From so many addresses somebody must try before a number is closed for all new devices. */
const ADDRESSES = 5;

/** Whether the owner of an account has been signed in on this device. */
function isHome(service: Service, receiver: string, device: string): boolean {
  const uid = accountOf(service, receiver)?.uid;
  return Boolean(device && service.database.get('SELECT 1 FROM known_device WHERE uid = ? AND device_id = ?', [uid, device]));
}

/**
 * Counts tries to get into accounts by where they come from, so that a stranger uses up only their own. A device on which
 * an account's owner has been signed in has tries of its own, which nobody else can use up.
 */
export function createTries(service: Service, fromAddress: number, minutes: number) {
  const [atHome, byAddress, byReceiver] = [MOST_AT_HOME, fromAddress, fromAddress * ADDRESSES].map((most) =>
    createLimit(most, minutes, service.now),
  );

  /** Refuses a try too many. The returned function takes back one that was right. */
  return function count(receiver: string, context: HandlerContext): () => void {
    const device = deviceOf(context);
    const counted = isHome(service, receiver, device)
      ? ([[atHome!, `${receiver} ${device}`]] as const)
      : ([
          [byAddress!, addressIn(context)],
          [byReceiver!, receiver],
        ] as const);
    for (const [limit, key] of counted) limit.count(key);
    return () => {
      for (const [limit, key] of counted) limit.count(key, -1);
    };
  };
}

export type Tries = ReturnType<typeof createTries>;

/**
 * Counts wrong codes, beside the few that each code allows: a new one can be asked for, and whoever goes on like that for
 * weeks would find one that is right.
 */
export function createGuesses(service: Service) {
  const [here, anywhere] = [20, 300].map((most) => createLimit(most, 24 * 60, service.now));
  return function guess<T>(receiver: string, context: HandlerContext, work: () => T): T {
    if (isHome(service, receiver, deviceOf(context))) return work(); // the codes that it gets are counted
    const key = `${receiver} ${addressIn(context)}`;
    here!.count(key);
    anywhere!.count(receiver);
    const result = work();
    here!.count(key, -1);
    anywhere!.count(receiver, -1);
    return result;
  };
}
