/*
 * Takes the ID under which somebody is found in the ranked game, keeps it among their tags, and
 * tells it to those who play with and against them. A second call reminds a player in the same
 * match to send theirs. Both start from the caller's own team, whose match_id leads to the other
 * side.
 */
import { Code } from '@connectrpc/connect';
import { ChampionService } from '#proto/champion/champion_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { tellTags } from '#server/profile/choosingTags';
import { userInfoOf } from '#server/profile/people';
import { chosenIn, RANKED_GAME, saveTags } from '#server/profile/tags';
import { tellRoom } from '#server/room/news';
import { tellGameId } from '#server/room/seats';
import { refreshMatchCard } from './matchCard';
import { tellTeam } from './membership';
import { tellOutcome } from './outcomes';
import { membersOf, type Team, userTeamInfo } from './records';
import { ownTeam } from './teams';

/** How people who play with and against each other find each other in the game. */
export function routes(router: Router, service: Service) {
  const { database } = service;

  // It stands on the person's card of that game.
  router.rpc(ChampionService.method.sendGameID, ({ gameProfile }, context) => {
    const uid = callerOf(context);
    const id = gameProfile?.gameId.trim() ?? '';
    // Spaces around the ID are trimmed first. A request without a profile gives an empty string
    // and is refused here, before anything is saved.
    if (!/^\d{4,15}$/.test(id)) throw refusal(Code.InvalidArgument, 'INVALID_ID', 'A game ID has only digits');
    // The tags already chosen for this game are spread in first, so that saving the ID replaces
    // game_id and keeps the others.
    saveTags(service, uid, RANKED_GAME, { ...chosenIn(service, uid, RANKED_GAME), game_id: [id] });
    tellTags(service, uid);
    tellGameId(service, uid, id);
    const team = ownTeam(service, uid);
    // Teams without a match share match_id 0. Without the check on ?2, such a team would find all
    // the others at 0 too; with it, it finds only itself.
    const both = database.all<Team>('SELECT * FROM champion_team WHERE id = ?1 OR (match_id = ?2 AND ?2 > 0)', [team.id, team.match_id]);
    for (const one of both) tellTeam(service, one);
    refreshMatchCard(service, team.match_id);
    return { isAffected: true, userTeamInfo: userTeamInfo(service, team, uid, languageOf(context)) };
  });

  router.rpc(ChampionService.method.sendGameIDRemindNotify, ({ teamId, uid }, context) => {
    const caller = callerOf(context);
    const own = ownTeam(service, caller);
    // The match has to be the caller's current one, and a real one: two teams that both stand at 0
    // don't count as playing each other.
    const other = database.get<Team>('SELECT * FROM champion_team WHERE id = ? AND match_id = ? AND match_id > 0', [teamId, own.match_id]);
    if (!other || !membersOf(service, teamId).some((member) => member.uid === uid))
      throw refusal(Code.FailedPrecondition, 'NO_OPPONENT', 'You don’t play against them');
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
