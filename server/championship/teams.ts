import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { InviteStatus } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChampionPushMessageSchema, UserTeamDismissType } from '#proto/champion/pushes_pb';
import { type TeamInfoSchema, TeamRole, TeamStatus } from '#proto/champion/team_pb';
import type { ChampionGameInviteSchema } from '#proto/messenger/champion_pb';
import { callerOf } from '#server/caller';
import { named } from '#server/configuration/names';
import { needNoBlock } from '#server/contacts/follows';
import { each } from '#server/failures';
import { peopleByUid, userInfoOf, userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { type Game, type Mode, modes, modeText, openGame } from './schedule';

const TEAMS_PER_PAGE = 20;

export interface Team {
  id: bigint;
  game_id: string;
  begins_at: bigint;
  leader_uid: bigint;
  created_at: bigint;
  /** Where it meets, once the game is near; else 0 */
  room_id: bigint;
}
interface Member {
  uid: bigint;
  team_id: bigint;
  fee: bigint;
  joined_at: bigint;
}

const modeOf = ({ game_id }: Team) => modes.find(({ id }) => game_id.startsWith(`${id}-`))!;

export const teamOf = ({ database }: Service, uid: bigint): Team | undefined =>
  database.get<Team>('SELECT champion_team.* FROM champion_team JOIN champion_member ON team_id = id WHERE uid = ?', [uid]);

/** Whether somebody's team meets in this room now: then it is open to them, locked or not. */
export const meetsIn = (service: Service, uid: bigint, roomId: bigint): boolean => teamOf(service, uid)?.room_id === roomId;

export function teamInfosOf(service: Service, teams: readonly Team[]): MessageInitShape<typeof TeamInfoSchema>[] {
  const members = service.database.all<Member>(
    'SELECT * FROM champion_member WHERE team_id IN (SELECT value FROM json_each(?)) ORDER BY joined_at',
    [`[${teams.map(({ id }) => id).join()}]`],
  );
  const people = peopleByUid(service, members, ({ uid }) => uid);
  return teams.map((team) => ({
    id: team.id,
    capacity: modeOf(team).capacity,
    leaderId: team.leader_uid,
    gameModeId: BigInt(modeOf(team).id),
    createTime: timestampFromMs(Number(team.created_at)),
    tempChannelId: team.room_id,
    status: TeamStatus.TEAM_STATUS_PREPARE,
    member: members
      .filter(({ team_id }) => team_id === team.id)
      .map(({ uid, joined_at }) => ({
        uid,
        role: uid === team.leader_uid ? TeamRole.TEAM_ROLE_LEADER : TeamRole.TEAM_ROLE_MEMBER,
        nickname: people.get(uid)?.nickname ?? '',
        joinTime: timestampFromMs(Number(joined_at)),
        displayInfo: { gender: people.get(uid)?.gender ?? 0, nickname: people.get(uid)?.nickname ?? '' },
      })),
  }));
}

type News = NonNullable<MessageInitShape<typeof ChampionPushMessageSchema>['event']>;
const tell = (service: Service, uid: bigint, event: News) => service.pushToUser(uid, ChampionPushMessageSchema, { event });

/** Shows the members who is in their team now, and those who were in it before, on all their devices. */
export function tellTeam(service: Service, team: Team, before: readonly bigint[] = []): void {
  const [info] = teamInfosOf(service, [team]);
  const members = (info?.member ?? []).map(({ uid }) => uid!);
  for (const uid of [...members, ...before]) tell(service, uid, { case: 'userTeamUpdate', value: { userTeamInfo: { team: info } } });
}

function payBack(service: Service, { uid, team_id, fee, joined_at }: Member): void {
  const reason = `championship ${team_id} back`;
  if (fee) moveCoins(service, { requestId: `${reason} ${uid} ${joined_at}`, to: uid, amount: Number(fee), currency: 'amethyst', reason });
}

/** Everybody gets their crystals back. Tells who they are. */
function disband(service: Service, team: Team): bigint[] {
  const { database } = service;
  return database.transaction(() => {
    const members = database.all<Member>('DELETE FROM champion_member WHERE team_id = ? RETURNING *', [team.id]);
    for (const member of members) payBack(service, member);
    database.run('DELETE FROM champion_team WHERE id = ?', [team.id]);
    return members.map(({ uid }) => uid);
  });
}

/** Somebody who is out of the team gets their crystals back: so many. */
function removeMember(service: Service, team: Team, uid: bigint): number | undefined {
  const { database } = service;
  return database.transaction(() => {
    const row = database.get<Member>('DELETE FROM champion_member WHERE uid = ? AND team_id = ? RETURNING *', [uid, team.id]);
    if (row) payBack(service, row);
    return row && Number(row.fee);
  });
}

/** There is no referee here: a team whose game has begun is free for the next one. */
export function endPastTeams(service: Service): void {
  const past = service.database.all<Team>('SELECT * FROM champion_team WHERE begins_at <= ?', [service.now()]);
  each(service, past, (team) => {
    service.database.run('INSERT OR IGNORE INTO champion_played SELECT uid, ?, ? FROM champion_member WHERE team_id = ?', [
      team.game_id,
      team.begins_at,
      team.id,
    ]);
    tellTeam(service, team, disband(service, team));
  });
}

/** How many of the games that a mode asks for somebody has played. */
export function gamesPlayed({ database }: Service, uid: bigint, { gamesBefore = 0 }: Mode): number {
  const { games } = database.get<{ games: bigint }>('SELECT count(*) AS games FROM champion_played WHERE uid = ?', [uid])!;
  return Math.min(Number(games), gamesBefore);
}

export function addMember(service: Service, team: Team, uid: bigint): void {
  const mode = modeOf(team);
  const { fee, gamesBefore = 0 } = mode;
  if (gamesPlayed(service, uid, mode) < gamesBefore) {
    throw refusal(Code.FailedPrecondition, 'CUSTOM_ERROR_GAME_MODE_LOCK', 'Play other tournament games first');
  }
  const reason = `championship ${team.id}`;
  const at = service.now(); // somebody who was removed and comes again pays again
  if (balanceOf(service, uid, 'amethyst') < fee) {
    throw refusal(Code.FailedPrecondition, 'CUSTOM_ERROR_NOT_ENOUGH_MONEY', 'You don’t have enough crystals');
  }
  if (fee) moveCoins(service, { requestId: `${reason} ${uid} ${at}`, from: uid, amount: fee, currency: 'amethyst', reason });
  service.database.run('INSERT INTO champion_member VALUES (?, ?, ?, ?)', [uid, team.id, fee, at]);
}

const sizeOf = ({ database }: Service, teamId: bigint) =>
  Number(database.get<{ members: bigint }>('SELECT count(*) AS members FROM champion_member WHERE team_id = ?', [teamId])!.members);

/** What somebody shows others of the team in which they are. */
export function invitationToTeam(service: Service, uid: bigint): MessageInitShape<typeof ChampionGameInviteSchema> {
  const team = teamOf(service, uid);
  if (!team) throw refusal(Code.NotFound, 'TEAM_NOT_FOUND', 'This team is not there any more');
  const mode = modeOf(team);
  const [leader] = userInfosOf(service, [team.leader_uid]);
  const { language } = userInfoOf(service, uid);
  const value = modeText(mode, language);
  return {
    teamId: team.id,
    teamLeaderUid: team.leader_uid,
    teamLeaderNickname: leader?.nickname ?? '',
    gameId: team.game_id,
    gameBeginTime: timestampFromMs(Number(team.begins_at)),
    gameFee: mode.fee,
    gameModeId: BigInt(mode.id),
    seasonName: { defaultValue: value },
    modeDesc: { value },
    mode: { value: named(mode.name, language ?? '') },
    teamSize: { value: mode.size },
  };
}

/** Whether somebody who was invited still gets in. */
function inviteStatusOf(service: Service, teamId: bigint, gameId: string, uid: bigint): InviteStatus {
  const team = service.database.get<Team>('SELECT * FROM champion_team WHERE id = ?', [teamId]);
  if (!openGame(gameId, service.now())) return InviteStatus.INVITE_STATUS_OUT_OF_DATE;
  if (!team) return InviteStatus.INVITE_STATUS_TEAM_NOF_FOUND;
  needNoBlock(service, uid, team.leader_uid);
  if (teamOf(service, uid)) return InviteStatus.INVITE_STATUS_USER_ALREADY_TEAM;
  return sizeOf(service, teamId) < modeOf(team).capacity ? InviteStatus.INVITE_STATUS_OK : InviteStatus.INVITE_STATUS_TEAM_FULL;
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

/** Whoever goes takes the team that they lead with them. */
function leaveTeam(service: Service, team: Team, uid: bigint): void {
  if (team.leader_uid !== uid) {
    removeMember(service, team, uid);
    tellTeam(service, team, [uid]);
    return;
  }
  const [info] = teamInfosOf(service, [team]);
  const value = { teamId: team.id, dismissType: UserTeamDismissType.USER_TEAM_DISMISS_TYPE_QUIT, currentGameStatus: { team: info } };
  for (const member of disband(service, team)) tell(service, member, { case: 'userTeamDismiss', value });
}

export function forgetPerson(service: Service, uid: bigint): void {
  const team = teamOf(service, uid);
  if (team) leaveTeam(service, team, uid);
  service.database.run('DELETE FROM champion_played WHERE uid = ?', [uid]);
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  function needNoTeam(uid: bigint) {
    endPastTeams(service);
    if (teamOf(service, uid)) throw refusal(Code.FailedPrecondition, 'HAS_TEAM', 'You already have a team');
  }
  function ownTeam(uid: bigint): Team {
    const team = teamOf(service, uid);
    if (!team) throw refusal(Code.NotFound, 'TEAM_NOT_FOUND', 'This team is not there any more');
    return team;
  }

  router.rpc(ChampionService.method.createTeam, ({ gameId }, context) => {
    const uid = callerOf(context);
    needNoTeam(uid);
    const game = openGame(gameId, now());
    if (!game) throw refusal(Code.FailedPrecondition, 'GAME_CLOSED', 'It is too late to sign up for this game');
    tellTeam(service, createTeam(service, game, uid));
    return {};
  });

  router.rpc(ChampionService.method.joinTeam, ({ teamId }, context) => {
    const uid = callerOf(context);
    needNoTeam(uid);
    database.transaction(() => {
      const team = database.get<Team>('SELECT * FROM champion_team WHERE id = ?', [teamId]);
      if (!team || !openGame(team.game_id, now())) throw refusal(Code.NotFound, 'TEAM_NOT_FOUND', 'This team is not there any more');
      needNoBlock(service, uid, team.leader_uid);
      if (sizeOf(service, teamId) >= modeOf(team).capacity) throw refusal(Code.ResourceExhausted, 'TEAM_FULL', 'This team is full');
      addMember(service, team, uid);
      tellTeam(service, team);
    });
    return {};
  });

  router.rpc(ChampionService.method.getTeamInviteInfoV2, ({ teamId, gameId }, context) => {
    endPastTeams(service);
    return { status: inviteStatusOf(service, teamId, gameId, callerOf(context)) };
  });

  // The leader ends the team, everybody else only leaves it.
  router.rpc(ChampionService.method.dismissTeam, (_request, context) => {
    const uid = callerOf(context);
    leaveTeam(service, ownTeam(uid), uid);
    return {};
  });

  router.rpc(ChampionService.method.kickMember, ({ uid: member }, context) => {
    const uid = callerOf(context);
    const team = ownTeam(uid);
    if (team.leader_uid !== uid || member === uid) {
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the leader can remove somebody from the team');
    }
    const fee = removeMember(service, team, member);
    if (fee !== undefined) {
      const value = {
        leaderNickname: userInfoOf(service, uid).nickname,
        seasonName: { defaultValue: modeText(modeOf(team), userInfoOf(service, member).language) },
        gameBeginTime: timestampFromMs(Number(team.begins_at)),
        payBackFee: fee,
        isKeepRegister: !fee,
      };
      tell(service, member, { case: 'userKicked', value });
      tellTeam(service, team);
    }
    return {};
  });

  router.rpc(ChampionService.method.getTeamList, ({ gameId, lastId, limit }, context) => {
    endPastTeams(service);
    const size = Math.min(limit || TEAMS_PER_PAGE, 50);
    const rows = database.all<Team>(
      `SELECT * FROM champion_team WHERE game_id = ?1 AND id < ?2
         AND leader_uid NOT IN (SELECT other FROM apart WHERE uid = ?4)
       ORDER BY id DESC LIMIT ?3`,
      [gameId, lastId || 2n ** 62n, size, callerOf(context)],
    );
    return {
      teams: teamInfosOf(service, rows).map((teamInfo) => ({ teamInfo })),
      lastId: rows.length === size ? rows.at(-1)!.id : 0n,
    };
  });
}
