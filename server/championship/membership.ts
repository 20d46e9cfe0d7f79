import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { ChampionPushMessageSchema, UserTeamDismissType as DismissType } from '#proto/champion/pushes_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { leaveRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import {
  feeOf,
  gameOfTeam,
  gameStateOf,
  type Member,
  membersOf,
  modeOf,
  Result,
  State,
  type Team,
  teamById,
  teamOf,
  userTeamInfo,
} from './records';
import { endRegistration } from './registrations';
import { type Game, type Mode, modeText } from './schedule';

type News = NonNullable<MessageInitShape<typeof ChampionPushMessageSchema>['event']>;
export const tell = (service: Service, uid: bigint, event: News): unknown => service.pushToUser(uid, ChampionPushMessageSchema, { event });

const languageFor = (service: Service, uid: bigint): string => userInfoOf(service, uid).language || 'en';

export const livesInWorld = ({ database }: Service, uid: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM world_person WHERE uid = ?', [uid]));

/** Members whom somebody can ask something: not those of the world */
export const realMembers = (service: Service, teamId: bigint): Member[] =>
  membersOf(service, teamId).filter(({ uid }) => !livesInWorld(service, uid));

/** In SQL: somebody real plays in this team. */
export const hasRealMembers =
  'EXISTS (SELECT 1 FROM champion_member WHERE team_id = champion_team.id AND uid NOT IN (SELECT uid FROM world_person))';

/** In SQL: nobody in the team ?1 has blocked, or was blocked by, somebody in this one. */
export const isWelcomeToPlay = `NOT EXISTS (
  SELECT 1 FROM champion_member AS own JOIN apart ON apart.uid = own.uid JOIN champion_member AS their ON their.uid = apart.other
  WHERE own.team_id = ?1 AND their.team_id = champion_team.id)`;

/** Somebody of the world who plays in no team, and waits for none; to play against a team, nobody whom one of its members has blocked */
export const freePerson = ({ database }: Service, opponents?: Team): bigint | undefined =>
  database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM champion_member) AND uid NOT IN (SELECT uid FROM champion_alone)
       AND uid NOT IN (SELECT other FROM apart JOIN champion_member USING (uid) WHERE team_id = ?1)
     ORDER BY random() LIMIT 1`,
    [opponents?.id ?? 0n],
  )?.uid;

/** Shows the members who is in their team now and how its game stands, and those who were in it before. */
export function tellTeam(service: Service, { id }: Pick<Team, 'id'>, before: readonly bigint[] = []): void {
  const team = teamById(service, id);
  const members = team ? realMembers(service, id) : [];
  for (const uid of new Set([...members.map(({ uid }) => uid), ...before])) {
    const value = { userTeamInfo: team && userTeamInfo(service, team, uid, languageFor(service, uid)) };
    tell(service, uid, { case: 'userTeamUpdate', value });
  }
}

/** How many of the games that a mode asks for somebody has played. */
export function gamesPlayed({ database }: Service, uid: bigint, { gamesBefore = 0 }: Mode): number {
  const { games } = database.get<{ games: bigint }>('SELECT count(*) AS games FROM champion_played WHERE uid = ?', [uid])!;
  return Math.min(Number(games), gamesBefore);
}

/** What somebody pays for a game. For people of the world the house does. */
export const feeFor = (service: Service, uid: bigint, game: Game): number => (livesInWorld(service, uid) ? 0 : feeOf(game));

export function needCrystals(crystals: bigint, fee: number): void {
  if (crystals < fee) throw refusal(Code.FailedPrecondition, 'CUSTOM_ERROR_NOT_ENOUGH_MONEY', 'You don’t have enough crystals');
}

/** Whoever signs up pays, for a place in a team or to play alone: `place` names it on their bill. */
export function takeFee(service: Service, uid: bigint, game: Game, place: bigint | string): number {
  const fee = feeFor(service, uid, game);
  needCrystals(balanceOf(service, uid, 'amethyst'), fee);
  const reason = `championship ${place}`;
  // Somebody who was removed and comes again pays again.
  const requestId = `${reason} ${game.id} ${uid} ${service.now()}`;
  if (fee) moveCoins(service, { requestId, from: uid, amount: fee, currency: 'amethyst', reason });
  return fee;
}

export function payBack(service: Service, { uid, team_id, fee, joined_at }: Member): void {
  if (!fee) return;
  const reason = `championship ${team_id} back`;
  const { database } = service;
  const { game_id } = teamById(service, team_id)!;
  const requestId = `${reason} ${game_id} ${uid} ${joined_at}`;
  database.run('UPDATE champion_member SET fee = 0 WHERE uid = ?', [uid]);
  moveCoins(service, { requestId, to: uid, amount: Number(fee), currency: 'amethyst', reason });
}

/** What somebody has won is theirs as soon as they are out of the team. */
function payPrizes(service: Service, uid: bigint): void {
  const won = service.database.all<{ match_id: bigint; amount: bigint }>(
    'UPDATE champion_prize SET paid_at = ? WHERE uid = ? AND paid_at = 0 RETURNING match_id, amount',
    [service.now(), uid],
  );
  for (const { match_id, amount } of won) {
    const reason = `championship ${match_id} prize`;
    moveCoins(service, { requestId: `${reason} ${uid}`, to: uid, amount: Number(amount), currency: 'amethyst', reason });
  }
}

/** Some modes are only for who has played others. */
export function needUnlocked(service: Service, uid: bigint, mode: Mode): void {
  if (gamesPlayed(service, uid, mode) < (mode.gamesBefore ?? 0) && !livesInWorld(service, uid))
    throw refusal(Code.FailedPrecondition, 'CUSTOM_ERROR_GAME_MODE_LOCK', 'Play other tournament games first');
}

export function addMember(service: Service, team: Team, uid: bigint): void {
  needUnlocked(service, uid, modeOf(team));
  endRegistration(service, uid);
  const fee = takeFee(service, uid, gameOfTeam(team), team.id);
  service.database.run('INSERT INTO champion_member VALUES (?, ?, ?, ?)', [uid, team.id, fee, service.now()]);
}

/** Somebody who is out of the team gets their crystals back: so many. */
export function removeMember(service: Service, team: Team, uid: bigint): number | undefined {
  const { database } = service;
  return database.transaction(() => {
    const member = membersOf(service, team.id).find((one) => one.uid === uid);
    if (!member) return undefined;
    payBack(service, member);
    payPrizes(service, uid);
    database.run('DELETE FROM champion_member WHERE uid = ?', [uid]);
    return Number(member.fee);
  });
}

export function createTeam(service: Service, game: Game, uid: bigint): Team {
  const { database, now } = service;
  return database.transaction(() => {
    const team = database.get<Team>(
      'INSERT INTO champion_team (game_id, begins_at, leader_uid, created_at) VALUES (?, ?, ?, ?) RETURNING *',
      [game.id, game.beginsAt, uid, now()],
    )!;
    addMember(service, team, uid);
    return team;
  });
}

/** The team is no more; everybody gets what is theirs. Tells who they were. */
export function disband(service: Service, team: Team): bigint[] {
  return service.database.transaction(() => {
    const members = membersOf(service, team.id).map(({ uid }) => uid);
    for (const uid of members) removeMember(service, team, uid);
    service.database.run('DELETE FROM champion_team WHERE id = ?', [team.id]);
    return members;
  });
}

/** The way of a team is over. Its members still see how it ended, until they sign up again. */
export function endTeam(service: Service, team: Team, state: State, result = Result.TEAM_GAME_RESULT_UNKNOWN): void {
  const { database, now } = service;
  for (const { uid } of membersOf(service, team.id)) payPrizes(service, uid);
  database.run('UPDATE champion_team SET state = ?, result = ?, ended_at = ? WHERE id = ?', [state, result, now(), team.id]);
  if (!realMembers(service, team.id).length) disband(service, team);
}

/** The game doesn't take place for this team: everybody gets their fee back and hears why. */
export function callOff(service: Service, team: Team, state: State, dismissType: DismissType, onMicUids: readonly bigint[] = []): void {
  const members = membersOf(service, team.id);
  for (const member of members) payBack(service, member);
  endTeam(service, team, state);
  const ended = { ...team, state: BigInt(state), ended_at: BigInt(service.now()) };
  for (const { uid } of members) {
    const currentGameStatus = gameStateOf(service, ended, languageFor(service, uid));
    tell(service, uid, { case: 'userTeamDismiss', value: { teamId: team.id, dismissType, currentGameStatus, onMicUids: [...onMicUids] } });
  }
}

/** Signed up for a game that hasn't begun */
export const isPreparing = ({ state, ended_at }: Team): boolean => Number(state) === State.TEAM_GAME_STATUS_PREPARE && !ended_at;

const playing = [State.TEAM_GAME_STATUS_MATCHING, State.TEAM_GAME_STATUS_PLAYING, State.TEAM_GAME_STATUS_WAITING_JUDGE];
export const isPlaying = ({ state }: Team): boolean => playing.includes(Number(state));

/** Whether everybody in the team has a seat in its room. */
export const isTogether = ({ database }: Service, { id, room_id }: Team): boolean =>
  !database.get(
    'SELECT 1 FROM champion_member WHERE team_id = ?1 AND uid NOT IN (SELECT uid FROM seat WHERE room_id = ?2 AND uid NOT NULL)',
    [id, room_id],
  );

/** The team plays as soon as there is somebody to play against. */
export function setReady(service: Service, team: Team): void {
  service.database.run('UPDATE champion_team SET state = ? WHERE id = ?', [State.TEAM_GAME_STATUS_MATCHING, team.id]);
  tellTeam(service, team);
}

/** Whoever goes takes the team that they lead with them. */
export function leaveTeam(service: Service, team: Team, uid: bigint): void {
  if (team.leader_uid !== uid || team.ended_at) {
    removeMember(service, team, uid);
    if (!team.ended_at && isInRoom(service, uid, team.room_id)) leaveRoom(service, uid); // it is the team's alone
    tellTeam(service, team, [uid]);
    return;
  }
  const value = {
    teamId: team.id,
    dismissType: DismissType.USER_TEAM_DISMISS_TYPE_QUIT,
    currentGameStatus: gameStateOf(service, team, languageFor(service, uid)),
  };
  for (const member of disband(service, team)) tell(service, member, { case: 'userTeamDismiss', value });
}

/** Somebody else leads the team: the first real person who has come into it. */
export function handOver(service: Service, team: Team): boolean {
  const next = realMembers(service, team.id).find(({ uid }) => uid !== team.leader_uid);
  if (!next) return false;
  service.database.run('UPDATE champion_team SET leader_uid = ? WHERE id = ?', [next.uid, team.id]);
  service.database.run('UPDATE champion_lineup SET leads = (uid = ?) WHERE match_id = ? AND team_id = ?', [
    next.uid,
    team.match_id,
    team.id,
  ]);
  return true;
}

/** The round for which a team can sign up that has played one: the next after a victory, the same when nobody has won. */
export function nextRoundOf(team: Team): number | undefined {
  const { mode, round } = gameOfTeam(team);
  if (team.ended_at) return undefined;
  if (Number(team.state) === State.TEAM_GAME_STATUS_MATCHING_FAILED) return round;
  const hasWon = Number(team.state) === State.TEAM_GAME_STATUS_FINISH_NORMAL && Number(team.result) === Result.TEAM_GAME_RESULT_WIN;
  return hasWon && round < mode.prizes.length ? round + 1 : undefined;
}

/** The same people play once more. */
export function signUpAgain(service: Service, team: Team, game: Game): void {
  const { database } = service;
  database.transaction(() => {
    database.run(
      'UPDATE champion_team SET game_id = ?, begins_at = ?, state = ?, result = 0, match_id = 0, room_id = 0, is_reminded = 0 WHERE id = ?',
      [game.id, game.beginsAt, State.TEAM_GAME_STATUS_PREPARE, team.id],
    );
    for (const { uid } of membersOf(service, team.id)) {
      const isShort = balanceOf(service, uid, 'amethyst') < feeFor(service, uid, game);
      if (isShort && uid !== team.leader_uid)
        throw refusal(Code.FailedPrecondition, 'MEMBER_SHORT', 'Somebody in your team doesn’t have enough crystals');
      database.run('UPDATE champion_member SET fee = ? WHERE uid = ?', [takeFee(service, uid, game, team.id), uid]);
    }
  });
  tellTeam(service, team);
}

/** The leader puts somebody out of the team. */
export function kick(service: Service, team: Team, uid: bigint): void {
  const fee = removeMember(service, team, uid);
  if (fee === undefined) return;
  if (isInRoom(service, uid, team.room_id)) leaveRoom(service, uid, team.leader_uid); // it is the team's alone
  const value = {
    leaderNickname: userInfoOf(service, team.leader_uid).nickname,
    seasonName: { defaultValue: modeText(modeOf(team), languageFor(service, uid)) },
    gameBeginTime: timestampFromMs(Number(team.begins_at)),
    gameRound: gameOfTeam(team).round,
    payBackFee: fee,
    isKeepRegister: !fee,
  };
  tell(service, uid, { case: 'userKicked', value });
  tellTeam(service, team);
}

/** Who has just been blocked doesn't play in the team of who did it, nor the other way round. */
export function partTeam(service: Service, uid: bigint, other: bigint): void {
  const team = teamOf(service, uid);
  if (!team || team.ended_at || isPlaying(team) || teamOf(service, other)?.id !== team.id) return;
  if (team.leader_uid === uid) kick(service, team, other);
  else if (team.leader_uid === other) leaveTeam(service, team, uid);
}

export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  const team = teamOf(service, uid);
  // The others play on.
  if (team && isPlaying(team) && (team.leader_uid !== uid || handOver(service, team))) {
    removeMember(service, team, uid);
    tellTeam(service, team);
  } else if (team) leaveTeam(service, team, uid);
  endRegistration(service, uid);
  database.run('DELETE FROM champion_application WHERE leader_uid = ?', [uid]);
  for (const table of ['champion_played', 'champion_lineup', 'champion_prize', 'champion_application', 'champion_welcome'])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}
