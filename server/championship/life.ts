import type { Service } from '#server/service';
import { gamesAhead, modes } from './schedule';
import { addMember, createTeam, type Team, tellTeam } from './teams';

const TEAMS_PER_GAME = 3;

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
