import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeammateMatchingStatus } from '#proto/champion/pushes_pb';
import { callerOf, languageOf } from '#server/caller';
import { each } from '#server/failures';
import { tellTags } from '#server/profile/choosingTags';
import { userInfoOf } from '#server/profile/people';
import { RANKED_GAME, saveTags } from '#server/profile/tags';
import { refusal } from '#server/refusal';
import { tellRoom } from '#server/room/news';
import { tellGameId } from '#server/room/seats';
import type { Router, Service } from '#server/service';
import { fillUp, findTeammates } from './alone';
import { takeInApplicants } from './applications';
import { refreshMatchCard } from './matchCard';
import { realMembers, tell, tellTeam } from './membership';
import { tellOutcome } from './outcomes';
import { gameOfTeam, gameStateOf, membersOf, modeOf, State, type Team, teamInfosOf, userTeamInfo } from './records';
import { registrationOf } from './registrations';
import { AUTOMATCH_BEFORE_MS, READY_BEFORE_MS } from './schedule';
import { ledTeam, ownTeam } from './teams';

/** A few minutes before its game, a team that isn't full hears of it, and can still have players found. */
export function remindTeams(service: Service): void {
  const { database, now } = service;
  const near = database.all<Team>(
    'SELECT * FROM champion_team WHERE NOT is_reminded AND ended_at = 0 AND state = ?1 AND begins_at <= ?2 + ?3 AND begins_at > ?2',
    [State.TEAM_GAME_STATUS_PREPARE, now(), AUTOMATCH_BEFORE_MS],
  );
  each(service, near, function remindTeam(team) {
    database.run('UPDATE champion_team SET is_reminded = 1 WHERE id = ?', [team.id]);
    if (membersOf(service, team.id).length >= modeOf(team).capacity) return;
    const value = { gameBeginTime: timestampFromMs(Number(team.begins_at)), gameRound: gameOfTeam(team).round };
    for (const { uid } of realMembers(service, team.id)) tell(service, uid, { case: 'notFullRemind', value });
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  const refuse = (reason: string, text: string) => refusal(Code.FailedPrecondition, reason, text);

  function needPreparing({ state, ended_at, begins_at }: Team) {
    if (Number(state) !== State.TEAM_GAME_STATUS_PREPARE || ended_at || now() >= Number(begins_at)) {
      throw refuse('GAME_CLOSED', 'The game has started already');
    }
  }

  router.rpc(ChampionService.method.getUserGameStatus, (_request, context) =>
    gameStateOf(service, ownTeam(service, callerOf(context)), languageOf(context)),
  );

  router.rpc(ChampionService.method.tryTeamGameReady, (_request, context) => {
    const uid = callerOf(context);
    database.transaction(() => {
      const team = ledTeam(service, uid);
      if (Number(team.state) === State.TEAM_GAME_STATUS_MATCHING) return; // a second tap
      needPreparing(team);
      if (now() < Number(team.begins_at) - READY_BEFORE_MS) {
        throw refuse('TOO_EARLY', 'Teams can be ready two minutes before their game');
      }
      if (membersOf(service, team.id).length < modeOf(team).capacity) throw refuse('NOT_FULL', 'Your team isn’t full yet');
      const standing = database.get(
        `SELECT 1 FROM champion_member WHERE team_id = ?1 AND uid NOT IN (SELECT uid FROM seat WHERE room_id = ?2 AND uid NOT NULL)`,
        [team.id, team.room_id],
      );
      if (standing) throw refuse('NOT_ON_MIC', 'Everybody in your team has to take a seat in its room first');
      database.run('UPDATE champion_team SET state = ? WHERE id = ?', [State.TEAM_GAME_STATUS_MATCHING, team.id]);
      tellTeam(service, team);
    });
    return { gameStatus: gameStateOf(service, ledTeam(service, uid), languageOf(context)) };
  });

  // Shortly before the game, nobody has to look for teammates any more.
  router.rpc(ChampionService.method.matchGame, (_request, context) => {
    const uid = callerOf(context);
    const alone = registrationOf(service, uid);
    const team = alone ? undefined : ledTeam(service, uid);
    if (team) needPreparing(team);
    if (now() < Number((alone ?? team)!.begins_at) - AUTOMATCH_BEFORE_MS) {
      throw refuse('TOO_EARLY', 'Teammates are found ten minutes before the game');
    }
    if (alone) findTeammates(service, alone);
    if (!team) return {};
    database.transaction(() => {
      takeInApplicants(service, team);
      fillUp(service, team);
    });
    const isFull = membersOf(service, team.id).length === modeOf(team).capacity;
    const { TEAMMATE_MATCHING_STATUS_SUCCESS: success, TEAMMATE_MATCHING_STATUS_FAILED_EXPIRED: failed } = TeammateMatchingStatus;
    const result = { team: teamInfosOf(service, [team])[0] };
    tell(service, uid, { case: 'teammateMatchingNotify', value: { status: isFull ? success : failed, result } });
    return {};
  });

  // How one is found in the game, for teammates and opponents. It stands on the person's card of that game.
  router.rpc(ChampionService.method.sendGameID, ({ gameProfile }, context) => {
    const uid = callerOf(context);
    const id = gameProfile?.gameId.trim() ?? '';
    if (!/^\d{4,15}$/.test(id)) throw refusal(Code.InvalidArgument, 'INVALID_ID', 'A game ID has only digits');
    const card = database.get<{ chosen: string }>('SELECT chosen FROM person_tags WHERE uid = ? AND collection = ?', [uid, RANKED_GAME]);
    saveTags(service, uid, RANKED_GAME, { ...JSON.parse(card?.chosen ?? '{}'), game_id: [id] });
    tellTags(service, uid);
    tellGameId(service, uid, id);
    const team = ownTeam(service, uid);
    const both = database.all<Team>('SELECT * FROM champion_team WHERE id = ?1 OR (match_id = ?2 AND ?2 > 0)', [team.id, team.match_id]);
    for (const one of both) tellTeam(service, one);
    refreshMatchCard(service, team.match_id);
    return { isAffected: true, userTeamInfo: userTeamInfo(service, team, uid, languageOf(context)) };
  });

  router.rpc(ChampionService.method.sendGameIDRemindNotify, ({ teamId, uid }, context) => {
    const caller = callerOf(context);
    const own = ownTeam(service, caller);
    const other = database.get<Team>('SELECT * FROM champion_team WHERE id = ? AND match_id = ? AND match_id > 0', [teamId, own.match_id]);
    if (!other || !membersOf(service, teamId).some((member) => member.uid === uid))
      throw refuse('NO_OPPONENT', 'You don’t play against them');
    tellOutcome(service, other, uid, 'idWanted');
    // Those who sit together read it there, too.
    if (other.room_id) {
      const { nickname, gender } = userInfoOf(service, caller);
      const content = { id: 'championship_team_game_id_hint_me_not_send', defaultValue: 'Please send your ID in time.' };
      const value = { channelId: other.room_id, sender: { uid: caller, nickname, gender }, content };
      tellRoom(service, other.room_id, { case: 'championSendGameIdRemind', value });
    }
    return {};
  });
}
