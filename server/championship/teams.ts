/*
 * Holds the rules for getting into a tournament team, staying in it and leaving it, and the calls
 * through which people do so. The calls check the request with small helpers that either return a
 * team or game or throw a refusal, and then leave the change itself to membership.ts. A team has
 * two ends: first ended_at is set and it can still be seen, later clearTeams deletes its row. So
 * teamOf may return a team that has ended, and code here has to look at ended_at wherever that
 * makes a difference. After a change the members are told, so that they see the new state.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { InviteStatus } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import type { ChampionGameInviteSchema } from '#proto/messenger/champion_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { needNoBlock } from '#server/contacts/follows';
import { userInfosOf } from '#server/profile/people';
import { registerAlone } from './alone';
import {
  addMember,
  createTeam,
  disband,
  isPlaying,
  isPreparing,
  kick,
  leaveTeam,
  nextRoundOf,
  realMembers,
  removeMember,
  signUpAgain,
  tellTeam,
} from './membership';
import { gameOfTeam, membersOf, modeOf, State, type Team, teamById, teamOf } from './records';
import { endRegistration, registrationOf } from './registrations';
import { type Game, modeText, openGame } from './schedule';

/** Whether somebody's team meets in this room now: then it is open to them, locked or not. */
export const meetsIn = (service: Service, uid: bigint, roomId: bigint): boolean => teamOf(service, uid)?.room_id === roomId;

/**
 * Both parts are needed: the state alone would keep a team open until its game begins, although
 * sign-up ends five minutes earlier. For a game at 15:00 this turns false at 14:55.
 */
export const isOpen = (service: Service, team: Team): boolean => isPreparing(team) && openGame(team.game_id, service.now()) !== undefined;

/** What somebody shows others of the team in which they are. */
export function invitationToTeam(service: Service, uid: bigint): MessageInitShape<typeof ChampionGameInviteSchema> {
  const team = teamOf(service, uid);
  // An ended team is refused like a missing one, as nobody can join it any more.
  if (!team || team.ended_at) throw refusal(Code.NotFound, 'TEAM_NOT_FOUND', 'This team is not there any more');
  const mode = modeOf(team);
  // The list can come back without the leader, and then the invitation goes out with an empty
  // nickname.
  const [leader] = userInfosOf(service, [team.leader_uid]);
  const value = modeText(mode);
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
    mode: { value: mode.name },
    teamSize: { value: mode.size },
  };
}

/** Whether somebody who was invited still gets in. */
function inviteStatusOf(service: Service, teamId: bigint, gameId: string, uid: bigint): InviteStatus {
  // The order of the checks decides which answer is given when several apply. The game named in
  // the invitation comes first, so an old invitation is out of date whether or not its team still
  // exists.
  const team = teamById(service, teamId);
  if (!openGame(gameId, service.now())) return InviteStatus.INVITE_STATUS_OUT_OF_DATE;
  if (!team || team.ended_at) return InviteStatus.INVITE_STATUS_TEAM_NOF_FOUND;
  // The team has gone on to another game since the invitation was sent, for example to its second
  // round.
  if (team.game_id !== gameId) return InviteStatus.INVITE_STATUS_OUT_OF_DATE;
  // The result isn't used, so a block can only show itself as an error of the whole call, not as
  // one of the statuses.
  needNoBlock(service, uid, team.leader_uid);
  const own = teamOf(service, uid);
  // Somebody who leads an open team with nobody else in it may still change over, and is asked to
  // confirm that further down. Being in the inviting team already doesn't count as this, so it
  // ends in ALREADY_TEAM on the next line.
  const isAlone = own?.leader_uid === uid && own.id !== teamId && isOpen(service, own) && membersOf(service, own.id).length === 1;
  if (own && !own.ended_at && !isAlone) return InviteStatus.INVITE_STATUS_USER_ALREADY_TEAM;
  if (membersOf(service, teamId).length >= modeOf(team).capacity) return InviteStatus.INVITE_STATUS_TEAM_FULL;
  // The game is known to be open and to be the team's own by now, so what this still catches is a
  // team that is no longer preparing.
  if (!isOpen(service, team)) return InviteStatus.INVITE_STATUS_OUT_OF_DATE;
  if (isAlone) return InviteStatus.INVITE_STATUS_TEAM_LEADER_CONFIRM;
  const isRegistered = registrationOf(service, uid)?.game_id === gameId;
  return isRegistered ? InviteStatus.INVITE_STATUS_OK_REGISTERED : InviteStatus.INVITE_STATUS_OK_NOT_REGISTER;
}

/** Whether somebody of the world comes into the team to which they were invited. */
export function followInvitation(service: Service, uid: bigint, teamId: bigint): boolean {
  const team = teamById(service, teamId);
  // Any team stands in the way here, even one that has ended, unlike in needNoTeam. Nothing is
  // thrown: the caller just learns that the person didn't get in.
  if (teamOf(service, uid) || !team || !isOpen(service, team) || membersOf(service, teamId).length >= modeOf(team).capacity) return false;
  addMember(service, team, uid);
  tellTeam(service, team);
  return true;
}

/** A team whose way is over is left behind for the next one. */
export function needNoTeam(service: Service, uid: bigint): void {
  const team = teamOf(service, uid);
  // champion_member has one row per person, so the old membership must be gone before somebody can
  // be added elsewhere. A team that hasn't ended is never left silently.
  if (team?.ended_at) removeMember(service, team, uid);
  else if (team) throw refusal(Code.FailedPrecondition, 'HAS_TEAM', 'You already have a team');
}

/**
 * Also returns a team that has ended, as long as its row exists.
 */
export function ownTeam(service: Service, uid: bigint): Team {
  const team = teamOf(service, uid);
  if (!team) throw refusal(Code.NotFound, 'TEAM_NOT_FOUND', 'This team is not there any more');
  return team;
}

/**
 * Somebody without a team gets NotFound from ownTeam, and a plain member gets PermissionDenied.
 */
export function ledTeam(service: Service, uid: bigint): Team {
  const team = ownTeam(service, uid);
  if (team.leader_uid !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the leader of the team can do this');
  return team;
}

/** A team that still takes somebody in. */
export function openTeam(service: Service, id: bigint, uid: bigint): Team {
  const team = teamById(service, id);
  // An unknown id and a team that has closed give the same refusal.
  if (!team || !isOpen(service, team)) throw refusal(Code.NotFound, 'TEAM_NOT_FOUND', 'This team is not there any more');
  needNoBlock(service, uid, team.leader_uid);
  // Checked after the block, so somebody who is blocked doesn't learn whether the team is full.
  if (membersOf(service, id).length >= modeOf(team).capacity) throw refusal(Code.ResourceExhausted, 'TEAM_FULL', 'This team is full');
  return team;
}

/**
 * The id comes from the request. Malformed ids, rounds that the mode doesn't have, past hours and
 * hours beyond the next six games all end in this one refusal.
 */
function needGame(id: string, now: number): Game {
  const game = openGame(id, now);
  if (!game) throw refusal(Code.FailedPrecondition, 'GAME_CLOSED', 'It is too late to sign up for this game');
  return game;
}

/** So long a team is shown that has ended, and so long one can wait before its next round. */
const SHOWN_MS = 3_600_000;
/**
 * Counted from the beginning of the team's last game, not from its end.
 */
const RESTS_MS = DAY_MS;
/** Teams that do nothing any more end by themselves; what they have won is paid. */
export function clearTeams(service: Service): void {
  const { database, now } = service;
  // The comparison relies on the order of the enum's numbers: it takes FINISH_NORMAL and every
  // state with a higher number.
  const resting = database.all<Team>('SELECT * FROM champion_team WHERE ended_at = 0 AND state >= ? AND begins_at <= ?', [
    State.TEAM_GAME_STATUS_FINISH_NORMAL,
    now() - RESTS_MS,
  ]);
  each(service, resting, function endRest(team) {
    // The argument is worked out first, so the team is disbanded before anybody is told, and the
    // news goes to those whom disband returns.
    tellTeam(service, team, disband(service, team));
  });
  const seen = database.all<Team>('SELECT * FROM champion_team WHERE ended_at > 0 AND ended_at <= ?', [now() - SHOWN_MS]);
  each(service, seen, function forgetTeam(team) {
    // Read before the delete: the member rows go with the team, and afterwards there would be
    // nobody left to tell.
    const members = realMembers(service, team.id).map(({ uid }) => uid);
    database.run('DELETE FROM champion_team WHERE id = ?', [team.id]);
    tellTeam(service, team, members);
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(ChampionService.method.createTeam, ({ gameId }, context) => {
    const uid = callerOf(context);
    const game = needGame(gameId, now());
    // openGame also accepts ids of later rounds, such as "1-487123-2", but a new team has to begin
    // with the first.
    if (game.round > 1) throw refusal(Code.FailedPrecondition, 'GAME_CLOSED', 'Your team can’t sign up for this game');
    // Leaving the ended team and founding the new one belong together: if the second fails, the
    // first is undone.
    database.transaction(() => {
      needNoTeam(service, uid);
      tellTeam(service, createTeam(service, game, uid));
    });
    return {};
  });

  // Who has no team signs up alone. One that has won goes on to the next round, one that found no opponent tries again.
  router.rpc(ChampionService.method.gameRegister, ({ gameId }, context) => {
    const uid = callerOf(context);
    const game = needGame(gameId, now());
    const own = teamOf(service, uid);
    if (!own || own.ended_at) {
      database.transaction(() => {
        registerAlone(service, game, uid);
        // Own is missing or has ended here, so this doesn't refuse but only clears away an old
        // membership.
        needNoTeam(service, uid);
      });
      return {};
    }
    const team = ledTeam(service, uid);
    // A Classic team whose next round is 2 can only take a Classic game with an id ending in "-2".
    // If nextRoundOf gives no round, no game fits, as rounds begin at 1.
    if (game.mode !== modeOf(team) || game.round !== nextRoundOf(team)) {
      throw refusal(Code.FailedPrecondition, 'GAME_CLOSED', 'Your team can’t sign up for this game');
    }
    signUpAgain(service, team, game);
    return {};
  });

  router.rpc(ChampionService.method.joinTeam, ({ teamId }, context) => {
    const uid = callerOf(context);
    database.transaction(() => {
      // Comes before addMember because of the single row per person. If openTeam then refuses, the
      // transaction brings the old membership back.
      needNoTeam(service, uid);
      const team = openTeam(service, teamId, uid);
      addMember(service, team, uid);
      tellTeam(service, team);
    });
    return {};
  });

  // Only answers how things stand and reserves no place, so joinTeam checks the team again.
  router.rpc(ChampionService.method.getTeamInviteInfoV2, ({ teamId, gameId }, context) => ({
    status: inviteStatusOf(service, teamId, gameId, callerOf(context)),
  }));

  // The leader ends the team, everybody else only leaves it.
  router.rpc(ChampionService.method.dismissTeam, (_request, context) => {
    const uid = callerOf(context);
    // A registration without a team is ended first, and then the call is done. Only when there was
    // none is the team looked at.
    if (endRegistration(service, uid)) return {};
    const team = ownTeam(service, uid);
    if (isPlaying(team)) throw refusal(Code.FailedPrecondition, 'PLAYING', 'Nobody can leave the team during its game');
    leaveTeam(service, team, uid);
    return {};
  });

  router.rpc(ChampionService.method.kickMember, ({ uid: member }, context) => {
    const uid = callerOf(context);
    const team = ledTeam(service, uid);
    // Leaders can't remove themselves this way: the request is accepted and changes nothing. They
    // use dismissTeam instead.
    if (member === uid) return {};
    // Preparing alone isn't enough, since a team also prepares for its second round. Whoever has
    // helped to get there stays.
    if (!isPreparing(team) || gameOfTeam(team).round > 1) {
      throw refusal(Code.FailedPrecondition, 'PLAYING', 'Members can only be removed before the first game');
    }
    kick(service, team, member);
    return {};
  });
}
