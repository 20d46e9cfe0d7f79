import { watch } from '#core/scope';
import type { Ground } from '../../ground';
import { createShows } from './shows';

const SHOWN_MS = 180_000;

/** What people on seats are called in the game outside: shown over the seat for a while after they told it in the chat. */
export function createGameIds({ on, scope, seats }: Pick<Ground, 'on' | 'scope' | 'seats'>) {
  const ids = createShows<string>(scope);

  on('channelImMessage', ({ sender, message }) => {
    const uid = sender?.uid ?? 0n;
    const text = message?.content.case === 'gameId' && message.content.value.copyString;
    if (text && seats.all.peek().some(({ micUid }) => micUid === uid)) ids.show(uid, text, SHOWN_MS);
  });
  watch(scope, () => {
    const seated = new Set(seats.all.value.map(({ micUid }) => micUid));
    for (const uid of ids.all.peek().keys()) if (!seated.has(uid)) ids.hide(uid);
  });

  return { idOf: (uid: bigint) => ids.all.value.get(uid) };
}
