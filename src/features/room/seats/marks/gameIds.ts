import type { ReadonlySignal } from '@preact/signals';
import { type Scope, watch } from '#core/scope';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import type { OnRoomEvent } from '../../roomEvents';
import { createShows } from './shows';

const SHOWN_MS = 180_000;

interface Surroundings {
  on: OnRoomEvent;
  scope: Scope;
  seats: ReadonlySignal<readonly MicSpace[]>;
}

/** What people on seats are called in the game outside: shown over the seat for a while after they told it in the chat. */
export function createGameIds({ on, scope, seats }: Surroundings) {
  const ids = createShows<string>(scope);

  on('channelImMessage', ({ sender, message }) => {
    const uid = sender?.uid ?? 0n;
    const text = message?.content.case === 'gameId' && message.content.value.copyString;
    if (text && seats.peek().some(({ micUid }) => micUid === uid)) ids.show(uid, text, SHOWN_MS);
  });
  watch(scope, () => {
    const seated = new Set(seats.value.map(({ micUid }) => micUid));
    for (const uid of ids.all.peek().keys()) if (!seated.has(uid)) ids.hide(uid);
  });

  return { idOf: (uid: bigint) => ids.all.value.get(uid) };
}
