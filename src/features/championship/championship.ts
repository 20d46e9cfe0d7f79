import type { Scope } from '#core/scope';
import { createSignUp } from './joining/signUp';
import { createSeason } from './season';
import { createTeamActions } from './teamActions';

/** The tournament as its pages show it: the games of the season, and what the person can do with them and with their team. */
export function createChampionship(scope: Scope) {
  const season = createSeason(scope);
  return { ...season, ...createSignUp(season, scope), ...createTeamActions(season) };
}

export type Championship = ReturnType<typeof createChampionship>;
