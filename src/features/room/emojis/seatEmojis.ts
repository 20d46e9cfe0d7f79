import { signal } from '@preact/signals';
import { type Scope, setScopedTimeout } from '#core/scope';
import type { OnRoomEvent } from '../roomEvents';
import { builtInPicture } from './builtIn';

const SHOWN_MS = 2000;

export interface SeatEmoji {
  readonly id: string;
  /** Tells one playing from the next. */
  readonly key: number;
}

/** The emojis that play over people's seats now, by person. A newer one takes the place of the one before. */
export function createSeatEmojis(on: OnRoomEvent, scope: Scope) {
  const playing = signal<ReadonlyMap<bigint, SeatEmoji>>(new Map());

  function put(uid: bigint, emoji: SeatEmoji | undefined) {
    const next = new Map(playing.peek());
    if (emoji) next.set(uid, emoji);
    else next.delete(uid);
    playing.value = next;
  }

  let count = 0;
  function play(uid: bigint, id: string) {
    if (!uid || !builtInPicture(id)) return;
    const emoji = { id, key: ++count };
    put(uid, emoji);
    setScopedTimeout(scope, () => playing.peek().get(uid) === emoji && put(uid, undefined), SHOWN_MS);
  }

  on('channelImMessage', ({ sender, message }) => {
    if (message?.content.case === 'genericMicEmoji') play(sender?.uid ?? 0n, message.content.value.emojiId);
  });

  return { playing, play };
}
