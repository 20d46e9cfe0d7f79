import { named } from '#server/configuration/names';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const GAMES_AHEAD = 6;

/** A game's clock: how long before or after its beginning something happens. */
export const AUTOMATCH_BEFORE_MS = 10 * MINUTE_MS;
/** Who wants to play has to be there a little earlier. */
export const SIGN_UP_ENDS_MS = 5 * MINUTE_MS;
export const READY_BEFORE_MS = 2 * MINUTE_MS;
export const SEARCH_MS = 5 * MINUTE_MS;
export const REPORTS_FROM_MS = 10 * MINUTE_MS;
export const REPORTS_UNTIL_MS = 40 * MINUTE_MS;

/** What everybody in a team gets on top for a victory together with somebody who is new */
export const NEWCOMER_POINTS = 5;

export interface Mode {
  id: number;
  name: string;
  size: string;
  /** Members of a team */
  capacity: number;
  /** Crystals that each member pays */
  fee: number;
  /** The crystals that a team wins in each of its rounds */
  prizes: readonly number[];
  /** What a game counts in the ranking for everybody who plays it; a victory counts twice */
  points: number;
  /** How many games one must have played before */
  gamesBefore?: number;
}

export const modes: readonly Mode[] = [
  { id: 1, name: 'Classic', size: '5V5', capacity: 5, fee: 0, prizes: [50, 150, 300], points: 10 },
  { id: 2, name: 'Duel', size: '2V2', capacity: 2, fee: 0, prizes: [100], points: 5 },
  { id: 3, name: 'Masters', size: '5V5', capacity: 5, fee: 10, prizes: [200, 600, 1200], points: 20 },
  { id: 4, name: 'Champions', size: '5V5', capacity: 5, fee: 20, prizes: [500, 1500, 3000], points: 40, gamesBefore: 2 },
];

/** "5V5 Classic" */
export const modeText = ({ size, name }: Mode, language = 'en'): string => `${size} ${named(name, language)}`;

export interface Game {
  /** "1-487123" is the first round of Classic in that hour since 1970, "1-487123-2" the second. */
  id: string;
  mode: Mode;
  round: number;
  beginsAt: number;
}

export function gameOf(id: string): Game | undefined {
  const [, modeId, hour, round = 1] = /^(\d+)-(\d{1,9})(?:-([23]))?$/.exec(id) ?? [];
  const mode = modes.find((one) => one.id === Number(modeId));
  return mode && Number(round) <= mode.prizes.length ? { id, mode, round: Number(round), beginsAt: Number(hour) * HOUR_MS } : undefined;
}

/** The games of a mode that are still to come: one at each full hour. */
export function gamesAhead(mode: Mode, now: number, round = 1): Game[] {
  const next = Math.floor((now + SIGN_UP_ENDS_MS) / HOUR_MS) + 1;
  return Array.from({ length: GAMES_AHEAD }, (_, index) => ({
    id: `${mode.id}-${next + index}${round > 1 ? `-${round}` : ''}`,
    mode,
    round,
    beginsAt: (next + index) * HOUR_MS,
  }));
}

/** A game that one can still sign up for. */
export function openGame(id: string, now: number): Game | undefined {
  const game = gameOf(id);
  return game && gamesAhead(game.mode, now, game.round).find((ahead) => ahead.id === id);
}

export const signUpEndsAt = ({ beginsAt }: Pick<Game, 'beginsAt'>): number => beginsAt - SIGN_UP_ENDS_MS;
