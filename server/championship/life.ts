import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { fillUp, registerAlone } from './alone';
import { applyFromTheWorld } from './applications';
import { createTeam, freePerson, livesInWorld } from './membership';
import { membersOf, type Team } from './records';
import { gamesAhead, modes } from './schedule';
import { isOpen } from './teams';

const TEAMS_PER_GAME = 3;
const HOUR_MS = 3_600_000;
const [TWO_WEEKS, DAYS] = [14 * 24, 3 * 24];

/** So many of the world's people wait for each game without a team, for whoever looks for players. */
const ALONE_PER_GAME = 3;

/** People of the world form teams for the next game of each mode, and leave a place for others as long as these may come. */
export function formChampionTeams(service: Service): void {
  const { database, now } = service;
  for (const mode of modes.filter(({ gamesBefore }) => !gamesBefore)) {
    const game = gamesAhead(mode, now())[0]!;
    const teams = database.all<Team>('SELECT * FROM champion_team WHERE game_id = ?', [game.id]);
    const open = teams.filter((team) => isOpen(service, team) && membersOf(service, team.id).length < mode.capacity);
    const ledByOthers = open.find(({ leader_uid }) => !livesInWorld(service, leader_uid));
    const alone = database.get<{ waiting: bigint }>('SELECT count(*) AS waiting FROM champion_alone WHERE game_id = ?', [game.id])!;
    if (alone.waiting < ALONE_PER_GAME) {
      const stranger = freePerson(service);
      if (stranger) registerAlone(service, game, stranger);
    }
    // Who leads a team decides whom they play with.
    if (ledByOthers) applyFromTheWorld(service, ledByOthers);
    const own = open.find((team) => team !== ledByOthers && mode.capacity - membersOf(service, team.id).length > 1);
    if (own && livesInWorld(service, own.leader_uid)) fillUp(service, own, 1);
    else if (teams.length < TEAMS_PER_GAME) {
      const free = freePerson(service);
      if (free) createTeam(service, game, free);
    }
  }
}

/** Some people of the world have played a few games, half of them only since some days. */
export function rememberGames({ database, now }: Service, random: Random, uids: readonly bigint[]): void {
  const thisHour = Math.floor(now() / HOUR_MS);
  for (const uid of uids) {
    const since = random.chance(0.5) ? DAYS : TWO_WEEKS;
    for (let games = random.below(7); games > 0; games--) {
      const hour = thisHour - random.below(since);
      const { id } = random.pick(modes.filter(({ gamesBefore }) => !gamesBefore));
      database.run('INSERT OR IGNORE INTO champion_played (uid, game_id, begins_at) VALUES (?, ?, ?)', [
        uid,
        `${id}-${hour}`,
        hour * HOUR_MS,
      ]);
    }
  }
}
