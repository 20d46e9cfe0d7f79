import type { Random } from '#server/base/random';

/** What a game's page gets to know of the players: an open id for each uid. */
type NameOf = (uid: string) => string;

export interface Ranked {
  uid: string;
  score: number;
  /** How often they have sent others back, or the like */
  hits?: number;
}

/**
 * How a game is played; who may sit, join and start is the same for all. A state is kept as JSON, so that a match
 * outlives the service.
 */
export interface Rules<State extends { until: number } = { until: number }> {
  /** The page that it is played on. */
  page: string;
  /** How many can play in each mode. The first mode is the usual one. */
  modes: Readonly<Record<string, readonly number[]>>;
  /** What the app has to know of the game. */
  properties?: object;
  begin(players: readonly string[], mode: string, now: number): State;
  /** What somebody asks for from the page. What isn't theirs to ask changes nothing. */
  play(state: State, uid: string, wants: Readonly<Record<string, unknown>>, now: number): State;
  /** Without whoever left. */
  without(state: State, isGone: (uid: string) => boolean, now: number): State;
  /** From the winner on, once the match is over. */
  ranking(state: State): readonly Ranked[] | undefined;
  /** What the page shows to this person. `since` tells what it shows already. */
  view(state: State, uid: string, nameOf: NameOf, since: number): object;
  /** What one of the world's people does now, if it is up to them. */
  moveOf(state: State, uid: string, random: Random): Readonly<Record<string, unknown>> | undefined;
  /** The page looks by itself how things stand; otherwise the room is told of every change. */
  isPolled?: boolean;
}
