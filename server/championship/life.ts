import type { Service } from '#server/service';
import type { Random } from '#server/world/random';
import { gamesAhead, modes } from './schedule';
import { addMember, createTeam, type Team, tellTeam } from './teams';

const TEAMS_PER_GAME = 3;
const HOUR_MS = 3_600_000;
const [TWO_WEEKS, DAYS] = [14 * 24, 3 * 24];

/** People of the world form teams for the next game of each free mode, and leave a place for others. */
export function formChampionTeams(service: Service): void {
  const { database, now } = service;
  for (const mode of modes.filter(({ fee }) => !fee)) {
    const game = gamesAhead(mode, now())[0]!;
    const free = database.get<{ uid: bigint }>(
      'SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM champion_member) ORDER BY random() LIMIT 1',
    );
    if (!free) return;
    const teams = database.all<Team & { members: bigint }>(
      'SELECT champion_team.*, (SELECT count(*) FROM champion_member WHERE team_id = id) AS members FROM champion_team WHERE game_id = ?',
      [game.id],
    );
    const open = teams.find(({ members }) => members < mode.capacity - 1);
    if (open) {
      addMember(service, open, free.uid);
      tellTeam(service, open);
    } else if (teams.length < TEAMS_PER_GAME) createTeam(service, game, free.uid);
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
      database.run('INSERT OR IGNORE INTO champion_played VALUES (?, ?, ?)', [uid, `${id}-${hour}`, hour * HOUR_MS]);
    }
  }
}
