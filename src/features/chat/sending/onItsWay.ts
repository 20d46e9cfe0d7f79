import { subscribeEvent } from '#core/events';
import { isPushConnected } from '#core/push';
import { runWhenOnline, ServiceError, StatusCode } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { appScope } from '#core/session';
import type { ChatMessage } from '../store/message';
import { messagesChanged } from '../store/messageStore';

/** What waits to be sent, as it is now */
const unsent = new Map<string, ChatMessage>();
subscribeEvent(
  messagesChanged,
  ({ saved = [], removed = [] }) => {
    for (const message of saved) if (unsent.has(message.key)) unsent.set(message.key, message);
    for (const key of removed) unsent.delete(key);
  },
  appScope,
);

/** Follows a message that waits to be sent: it moves when those before it arrive, and can be deleted. Then it gives nothing. */
export function followUnsent(message: ChatMessage, scope: Scope): () => ChatMessage | undefined {
  unsent.set(message.key, message);
  scope.own(() => void unsent.delete(message.key));
  return () => unsent.get(message.key);
}

const isLost = (error: unknown) =>
  error instanceof ServiceError && [StatusCode.unavailable, StatusCode.deadlineExceeded].some((code) => code === error.code);

const MOST_TRIES = 5;
const LONGEST_PAUSE = 30_000;

/** Tries until the service answers, however long the network is away. Gives up when it can be reached, and still doesn't answer. */
export async function insist<T>(send: () => Promise<T>, scope: Scope): Promise<T> {
  for (let tries = 1; ; tries++) {
    try {
      return await runWhenOnline(send, scope);
    } catch (error) {
      if (scope.ended || !isLost(error) || (tries >= MOST_TRIES && isPushConnected.peek())) throw error;
      await new Promise<void>((resolve) => {
        const pause = scope.child('pause');
        pause.own(resolve);
        setScopedTimeout(pause, () => pause.end(), Math.min(500 * 2 ** tries, LONGEST_PAUSE));
      });
    }
  }
}
