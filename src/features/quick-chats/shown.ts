import { signal } from '@preact/signals';
import { type Scope, setScopedTimeout } from '#core/scope';
import type { SoundReply } from '#proto/channelmusic/voice_ball_pb';
import { type QuickChat, soundOf } from './catalogue';

/** A quick chat that somebody has let the room hear or see. */
export interface Shown {
  messageId: string;
  uid: bigint;
  item: QuickChat;
  /** When it began, and how long its sound takes: milliseconds */
  startedAt: number;
  lengthMs: number;
  /** Who has answered it */
  answeredBy: readonly bigint[];
}

const PICTURE_MS = 3_000;
const TIME_TO_ANSWER_MS = 4_000;
/** Nobody reads a name in the half second that a short sound takes. */
const TIME_TO_READ_MS = 2_000;
/** An answer stays in view for so long, also when it comes at the last moment. */
const ANSWER_MS = 2_000;

/** What others can answer with one tap */
export const answerOf = (item: QuickChat): SoundReply | undefined => soundOf(item)?.replyList[0];

function shownMs({ item, lengthMs }: Shown): number {
  if (!soundOf(item)) return PICTURE_MS;
  if (answerOf(item)) return lengthMs + TIME_TO_ANSWER_MS;
  return lengthMs > TIME_TO_READ_MS ? lengthMs + TIME_TO_READ_MS : TIME_TO_READ_MS;
}

/**
 * Shows one quick chat at a time. One's own, and the next of the same person, take the place of what is shown; those of
 * others wait, the latest of each, for as long as they are there.
 */
export function createShown(ownUid: () => bigint, scope: Scope, isThere: (uid: bigint) => boolean = () => true) {
  const current = signal<Shown | undefined>(undefined);
  let waiting: readonly Shown[] = [];
  let endsAt = 0;
  let stopTimer = () => {};

  function end() {
    stopTimer();
    current.value = undefined;
  }
  function endAt(at: number) {
    endsAt = at;
    stopTimer();
    stopTimer = setScopedTimeout(
      scope,
      () => {
        end();
        showNext();
      },
      at - Date.now(),
    );
  }
  function showNext() {
    while (!current.peek() && waiting.length) {
      const [next, ...rest] = waiting as readonly [Shown, ...Shown[]];
      waiting = rest;
      const at = next.startedAt + shownMs(next);
      if (at <= Date.now() || !isThere(next.uid)) continue; // it was over before its turn came
      current.value = next;
      endAt(at);
    }
  }

  return {
    current,
    show(next: Shown) {
      waiting = waiting.filter(({ uid }) => uid !== next.uid);
      if (next.uid === ownUid() || next.uid === current.peek()?.uid) {
        end();
        waiting = [next, ...waiting];
      } else waiting = [...waiting, next];
      showNext();
    },
    answered(messageId: string, uid: bigint) {
      const shown = current.peek();
      if (shown?.messageId !== messageId || shown.answeredBy.includes(uid)) return;
      current.value = { ...shown, answeredBy: [...shown.answeredBy, uid] };
      endAt(Math.max(endsAt, Date.now() + ANSWER_MS));
    },
  };
}
