import { signal } from '@preact/signals';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import type { ChannelOnlineEvent_Enter } from '#proto/channel/presence_pb';
import type { Ground } from '../ground/ground';

const SHOWN_MS = 6_000;
/** By then nobody has "just" come, and some have left again. */
const STALE_MS = 30_000;

/** Who has just come in, one after the other, the newest first. */
export function createLatestGuests({ on, scope }: Pick<Ground, 'on' | 'scope'>) {
  const latest = signal<ChannelOnlineEvent_Enter | undefined>(undefined);
  let waiting: { guest: ChannelOnlineEvent_Enter; at: number }[] = [];

  function next(): void {
    waiting = waiting.filter(({ at }) => Date.now() - at < STALE_MS);
    latest.value = waiting.pop()?.guest;
    if (latest.peek()) setScopedTimeout(scope, next, SHOWN_MS);
  }
  on('channelOnlineEvent', ({ event }) => {
    if (event.case !== 'enter' || event.value.uid === currentUserId.peek() || waiting.some(({ guest }) => guest.uid === event.value.uid))
      return;
    waiting.push({ guest: event.value, at: Date.now() });
    if (!latest.peek()) next();
  });
  return { latest };
}
