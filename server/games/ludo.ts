import { randomInt } from 'node:crypto';
import type { Rules } from './rules';

const TURN_MS = 15_000;
const goals: Readonly<Record<string, number>> = { long: 24, short: 12 };

interface Racer {
  uid: string;
  /** From 0, the start, to the goal */
  place: number;
}

export interface Race {
  goal: number;
  racers: Racer[];
  /** Whose turn it is, as a place in the list */
  turn: number;
  /** The last throw */
  die: number;
  /** When whoever has the turn is helped */
  until: number;
}

/** The race after a throw: with a six one throws again, and the first one at the goal has won. */
export function walk({ racers, turn, goal }: Race, die: number, now: number): Race {
  const place = Math.min(goal, racers[turn]!.place + die);
  const isMet = (racer: Racer) => racer.place === place && place < goal;
  const next = racers.map((racer, index) => (index === turn ? { ...racer, place } : isMet(racer) ? { ...racer, place: 0 } : racer));
  return { goal, racers: next, turn: die === 6 ? turn : (turn + 1) % racers.length, die, until: now + TURN_MS };
}

/** Throw the die, walk, and send back whom you land on. */
export const ludo: Rules<Race> = {
  page: '/omcCommonality/games/ludo/',
  modes: { long: [2, 3, 4], short: [2, 3, 4] },
  begin: (players, mode, now) => ({
    goal: goals[mode]!,
    racers: players.map((uid) => ({ uid, place: 0 })),
    turn: 0,
    die: 0,
    until: now + TURN_MS,
  }),
  /** Somebody who takes too long is helped by whoever looks on. */
  play: (race, uid, { wants }, now) =>
    wants === 'throw' && (race.racers[race.turn]!.uid === uid || now >= race.until) ? walk(race, randomInt(1, 7), now) : race,
  moveOf: ({ racers, turn }, uid) => (racers[turn]?.uid === uid ? { wants: 'throw' } : undefined),
  /** The turn stays with the one who had it, or goes on. */
  without({ racers, turn, ...race }, isGone) {
    const stay = racers.filter(({ uid }) => !isGone(uid));
    const before = racers.slice(0, turn).filter(({ uid }) => !isGone(uid)).length;
    return { ...race, racers: stay, turn: stay.length ? before % stay.length : 0 };
  },
  ranking({ racers, goal }) {
    if (racers.length > 1 && !racers.some(({ place }) => place === goal)) return undefined;
    return racers.map(({ uid, place }) => ({ uid, score: place })).sort((one, other) => other.score - one.score);
  },
  view({ racers, turn, die, goal }, _, nameOf) {
    const shown = racers.map(({ uid, place }) => ({ openId: nameOf(uid), place }));
    return { racers: shown, goal, die, turn: shown[turn]?.openId };
  },
};
