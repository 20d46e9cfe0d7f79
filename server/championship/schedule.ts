import { named } from '#server/configuration/names';

const HOUR_MS = 3_600_000;
const GAMES_AHEAD = 6;
/** Who wants to play has to be there a little earlier. */
export const SIGN_UP_ENDS_MS = 5 * 60_000;

export interface Mode {
  id: number;
  name: string;
  size: string;
  /** Members of a team */
  capacity: number;
  /** Crystals that each member pays */
  fee: number;
  reward: string;
  /** What a game counts in the ranking for everybody who plays it */
  points: number;
  /** How many games one must have played before */
  gamesBefore?: number;
}

export const modes: readonly Mode[] = [
  { id: 1, name: 'Classic', size: '5V5', capacity: 5, fee: 0, reward: '500', points: 10 },
  { id: 2, name: 'Duel', size: '2V2', capacity: 2, fee: 0, reward: '100', points: 5 },
  { id: 3, name: 'Masters', size: '5V5', capacity: 5, fee: 10, reward: '2000', points: 20 },
  { id: 4, name: 'Champions', size: '5V5', capacity: 5, fee: 20, reward: '5000', points: 40, gamesBefore: 2 },
];

/** "5V5 Classic" */
export const modeText = ({ size, name }: Mode, language = 'en'): string => `${size} ${named(name, language)}`;

export interface Game {
  id: string;
  mode: Mode;
  beginsAt: number;
}

/** The games of a mode that are still to come: one at each full hour. */
export function gamesAhead(mode: Mode, now: number): Game[] {
  const next = Math.floor((now + SIGN_UP_ENDS_MS) / HOUR_MS) + 1;
  return Array.from({ length: GAMES_AHEAD }, (_, index) => ({
    id: `${mode.id}-${next + index}`,
    mode,
    beginsAt: (next + index) * HOUR_MS,
  }));
}

/** A game that one can still sign up for. */
export function openGame(id: string, now: number): Game | undefined {
  const mode = modes.find((one) => id.startsWith(`${one.id}-`));
  return mode && gamesAhead(mode, now).find((game) => game.id === id);
}

export const signUpEndsAt = ({ beginsAt }: Pick<Game, 'beginsAt'>): number => beginsAt - SIGN_UP_ENDS_MS;
