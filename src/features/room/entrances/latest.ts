import { signal } from '@preact/signals';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import type { ChannelOnlineEvent_Enter } from '#proto/channel/presence_pb';
import type { Ground } from '../ground';

const SHOWN_MS = 6_000;

/** Who has just come in, one after the other, the newest first. */
export function createLatestGuests({ on, scope }: Pick<Ground, 'on' | 'scope'>) {
  const latest = signal<ChannelOnlineEvent_Enter | undefined>(undefined);
  const waiting: ChannelOnlineEvent_Enter[] = [];

  function next(): void {
    latest.value = waiting.pop();
    if (latest.peek()) setScopedTimeout(scope, next, SHOWN_MS);
  }
  on('channelOnlineEvent', ({ event }) => {
    if (event.case !== 'enter' || event.value.uid === currentUserId.peek() || waiting.some(({ uid }) => uid === event.value.uid)) return;
    waiting.push(event.value);
    if (!latest.peek()) next();
  });
  return { latest };
}
