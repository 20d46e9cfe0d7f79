/** The rules of the race: throw the die, walk, and send back whom you land on. */
export const GOAL = 24;

export interface Racer {
  uid: string;
  /** From 0, the start, to `GOAL` */
  place: number;
}

export interface Race {
  racers: Racer[];
  /** Whose turn it is, as a place in the list */
  turn: number;
  /** The last throw */
  die: number;
}

/** The race after a throw: with a six one throws again, and the first one at the goal has won. */
export function walk({ racers, turn }: Race, die: number): Race {
  const place = Math.min(GOAL, racers[turn]!.place + die);
  const isMet = (racer: Racer) => racer.place === place && place < GOAL;
  const next = racers.map((racer, index) => (index === turn ? { ...racer, place } : isMet(racer) ? { ...racer, place: 0 } : racer));
  return { racers: next, turn: die === 6 ? turn : (turn + 1) % racers.length, die };
}

export const isWon = ({ racers }: Race): boolean => racers.some(({ place }) => place === GOAL);

/** Without whoever left; the turn stays with the one who had it, or goes on. */
export function without({ racers, turn, die }: Race, isGone: (uid: string) => boolean): Race {
  const stay = racers.filter(({ uid }) => !isGone(uid));
  const before = racers.slice(0, turn).filter(({ uid }) => !isGone(uid)).length;
  return { racers: stay, turn: stay.length ? before % stay.length : 0, die };
}
