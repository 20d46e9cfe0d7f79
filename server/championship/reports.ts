/*
 * Lets leaders tell how their game ended: one call lists the possible answers and the pictures
 * they need, the other checks a report and stores it. A report has to pass the match and its time,
 * the result, the pictures and the check for an earlier one. Storing it sets the team to wait for
 * a judge; no winner is decided here.
 */
import { Code } from '@connectrpc/connect';
import { ChampionService } from '#proto/champion/champion_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { isUploaded } from '#server/files/uploads';
import { isPracticeGame } from './judging';
import { tellTeam } from './membership';
import { matchOf, Result, State } from './records';
import { REPORTS_FROM_MS, REPORTS_UNTIL_MS } from './schedule';
import { ledTeam } from './teams';

/**
 * The answers are listed in this order, after victory and defeat.
 */
const otherResults = [
  [Result.TEAM_GAME_RESULT_NO_ENEMY, 'The opponents didn’t come'],
  [Result.TEAM_GAME_RESULT_ENEMY_NO_GAME_ID, 'The opponents didn’t tell their ID'],
  [Result.TEAM_GAME_RESULT_TEMPORARY_LEAVE, 'Somebody of us had to leave'],
  [Result.TEAM_GAME_RESULT_OTHER, 'Something else'],
] as const;

/** What leaders tell of their games. */
export function routes(router: Router, service: Service) {
  const { database, now } = service;

  // Where nobody has really played there are no pictures to show.
  router.rpc(ChampionService.method.getReportGameResultConfig, (_request, context) => {
    const needsPictures = !isPracticeGame(service, ledTeam(service, callerOf(context)).match_id);
    // A practice game asks for no pictures. Otherwise the result needs one, and the profile too
    // unless the answer is OTHER.
    const option = (val: Result, text: string) => ({
      val,
      key: { value: named(text, languageOf(context)) },
      isGameProfileRequired: needsPictures && val !== Result.TEAM_GAME_RESULT_OTHER,
      isGameResultRequired: needsPictures,
      uploadImgTip: text ? { value: named('Please show what happened with a screenshot', languageOf(context)) } : undefined,
    });
    const usual = [Result.TEAM_GAME_RESULT_WIN, Result.TEAM_GAME_RESULT_LOSE].map((val) => option(val, ''));
    return { otherOptions: [...usual, ...otherResults.map(([val, text]) => option(val, text))] };
  });

  router.rpc(ChampionService.method.reportGameResult, (request, context) => {
    const { gameRecordId, gameResult, imageUrl, gameProfileImageUrl } = request;
    const team = ledTeam(service, callerOf(context));
    const match = matchOf(service, gameRecordId);
    // The match must be the team's present one, so the id of an earlier round is refused. The
    // deadline itself is already too late.
    const isOpen = match && match.id === team.match_id && !match.ended_at && now() < Number(match.begins_at) + REPORTS_UNTIL_MS;
    if (!isOpen) throw refusal(Code.FailedPrecondition, 'GAME_OVER', 'The result of this game can’t be changed any more');
    if (now() < Number(match.begins_at) + REPORTS_FROM_MS) {
      throw refusal(Code.FailedPrecondition, 'TOO_EARLY', 'Results can be sent ten minutes after the game has begun');
    }
    // A numeric enum also maps its values back to names, so a number without a name is refused
    // here.
    if (gameResult === Result.TEAM_GAME_RESULT_UNKNOWN || !Result[gameResult]) {
      throw refusal(Code.InvalidArgument, 'NO_RESULT', 'Please say how the game ended');
    }
    // For OTHER the second entry is true, which passes as given.
    const needed = isPracticeGame(service, match.id) ? [] : [imageUrl, gameResult === Result.TEAM_GAME_RESULT_OTHER || gameProfileImageUrl];
    const given = [imageUrl, gameProfileImageUrl].filter(Boolean);
    // Pictures that weren't needed are checked as well if they were sent. The address loses its
    // prefix first: /files/a.png is looked up as a.png.
    if (needed.some((picture) => !picture) || !given.every((picture) => isUploaded(service, 'image', picture.replace(/^\/files\//, '')))) {
      throw refusal(Code.InvalidArgument, 'FILE_MISSING', 'A file did not arrive');
    }
    // Looking for an earlier report and storing this one belong together, so that a team has one
    // report per match.
    database.transaction(() => {
      if (database.get('SELECT 1 FROM champion_report WHERE match_id = ? AND team_id = ?', [match.id, team.id])) {
        throw refusal(Code.AlreadyExists, 'REPORTED', 'You have sent the result of this game already');
      }
      const values = [match.id, team.id, gameResult, imageUrl, gameProfileImageUrl, now()];
      // The values go in by position, so their order has to follow the table's columns. The last
      // stays NULL until the picture is read.
      database.run('INSERT INTO champion_report VALUES (?, ?, ?, ?, ?, ?, NULL)', values);
      database.run('UPDATE champion_team SET state = ? WHERE id = ?', [State.TEAM_GAME_STATUS_WAITING_JUDGE, team.id]);
      tellTeam(service, team);
    });
    return {};
  });
}
