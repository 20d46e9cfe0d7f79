/*
 * Listens for chat messages that carry a game id and keeps the latest text of each seated sender.
 * An entry goes after three minutes, or as soon as its person is no longer on a seat, both through
 * hide. Readers of idOf follow the signal.
 */
import { type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import type { OnRoomEvent } from '../roomEvents';

const SHOWN_MS = 180_000;

interface Surroundings {
  on: OnRoomEvent;
  scope: Scope;
  seats: ReadonlySignal<readonly MicSpace[]>;
}

/** What people on seats are called in the game outside: shown over the seat for a while after they told it in the chat. */
export function createGameIds({ on, scope, seats }: Surroundings) {
  const shown = signal<ReadonlyMap<bigint, string>>(new Map());
  const ends = new Map<bigint, () => void>();

  function hide(uids: readonly bigint[]) {
    for (const uid of uids) ends.get(uid)?.();
    shown.value = new Map([...shown.peek()].filter(([uid]) => !uids.includes(uid)));
  }

  on('channelImMessage', ({ sender, message }) => {
    const uid = sender?.uid ?? 0n;
    const text = message?.content.case === 'gameId' && message.content.value.copyString;
    if (!text || !seats.peek().some(({ micUid }) => micUid === uid)) return;
    // Telling it again restarts the three minutes; the old timer would otherwise hide the new text
    // early.
    ends.get(uid)?.();
    shown.value = new Map(shown.peek()).set(uid, text);
    ends.set(
      uid,
      setScopedTimeout(scope, () => hide([uid]), SHOWN_MS),
    );
  });
  watch(scope, () => {
    const seated = new Set(seats.value.map(({ micUid }) => micUid));
    // Peeked, so this runs on seat changes and not on its own writes to shown.
    const gone = [...shown.peek().keys()].filter((uid) => !seated.has(uid));
    if (gone.length) hide(gone);
    return undefined;
  });

  return { idOf: (uid: bigint) => shown.value.get(uid) };
}
