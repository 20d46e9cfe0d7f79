import { signal } from '@preact/signals';
import { type Scope, setScopedTimeout } from '#core/scope';

interface Applause {
  /** The singer's points after it. */
  score: number;
  /** How many came at once. */
  count: number;
  /** Seen as it happened, not learned on the way in. */
  isLive: boolean;
}

const ONE_MS = 2500;
const MANY_MS = 1000;

/**
 * The likes or gifts of one singer, shown one after the other, so that many at a time don't blur. `celebrate` is told
 * when they reach the goal.
 */
export function createApplause(celebrate: () => void, scope: Scope) {
  const goal = signal(1);
  const current = signal<Applause | undefined>(undefined);
  const score = signal(0);
  let singer = 0n;
  let waiting: Applause[] = [];
  let cancel = () => {};

  function showNext() {
    const next = waiting.shift();
    current.value = next;
    if (!next) return;
    if (next.isLive && score.peek() < goal.peek() && next.score >= goal.peek()) celebrate();
    score.value = Math.max(score.peek(), next.score);
    cancel = setScopedTimeout(scope, showNext, next.count < 2 ? ONE_MS : MANY_MS);
  }

  return {
    goal,
    score,
    current,
    /** Begins anew for each song. */
    begin(uid: bigint) {
      cancel();
      singer = uid;
      waiting = [];
      current.value = undefined;
      score.value = 0;
    },
    /** What is for somebody who has stopped singing comes too late. */
    add(uid: bigint, applause: Applause) {
      if (uid !== singer) return;
      waiting.push(applause);
      if (!current.peek()) showNext();
    },
  };
}
