/*
 * Lets people apply for a place in a championship team, and lets the leader, or the service for
 * leaders of the world, answer. An application is stored as APPLYING until decide writes something
 * else; meanwhile statusOf works out from the teams whether it can still be answered, so readers
 * ask statusOf rather than the column. decide also renews the card in the conversation, if there
 * is one. Taking somebody in goes through takeIn, which needs an application that statusOf still
 * calls open. Periodic functions settle what has lapsed and bring in people of the world.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code, ConnectError } from '@connectrpc/connect';
import { ApplyStatus, GetTeamListListType as ListType } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { ApplyStatus as CardStatus, type ChampionTeamApplySchema } from '#proto/messenger/champion_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { changeContent, messageOf, sendMessage, user } from '#server/chat/messages';
import { balanceOf } from '#server/wallet/wallet';
import { addMember, disband, feeFor, livesInWorld, needCrystals, tellTeam } from './membership';
import { describeMember, gameOfTeam, membersOf, modeOf, State, type Team, teamById, teamInfosOf, teamOf, userTeamInfo } from './records';
import { registrationOf } from './registrations';
import { modeText, openGame } from './schedule';
import { isOpen, ledTeam, needNoTeam, openTeam } from './teams';

const MOST_WAITING = 3;
const PER_PAGE = 20;
/** Leaders of the world have a look first. */
const WORLD_ANSWERS_MS = 4_000;

/**
 * A row of champion_application. The status column can lag behind the truth while it says
 * APPLYING; any other value is final for statusOf.
 */
interface Application {
  id: bigint;
  team_id: bigint;
  uid: bigint;
  /**
   * The leader at the time of applying, copied from the team. It decides who may answer, and still
   * names somebody when the team's row is gone.
   */
  leader_uid: bigint;
  /** An `ApplyStatus`, as it was last decided */
  status: bigint;
  applied_at: bigint;
  /** Its card in the conversation with the leader, or 0 */
  message_id: bigint;
}

const applicationOf = ({ database }: Service, id: bigint) =>
  database.get<Application>('SELECT * FROM champion_application WHERE id = ?', [id]);

/** What has become of it: teams fill up, end and play without an answer, and who has found a team waits for no other. */
function statusOf(service: Service, { status, team_id, uid }: Application): ApplyStatus {
  const team = teamById(service, team_id);
  // A decision that was once written stands, whatever happens to the team later.
  if (Number(status) !== ApplyStatus.APPLYING) return Number(status);
  const own = teamOf(service, uid);
  // This comes before the checks of the team, so who has joined another running team counts as
  // withdrawn even if this one has ended too.
  if (own && !own.ended_at && own.id !== team_id) return ApplyStatus.WITHDRAW;
  if (!team || team.ended_at) return ApplyStatus.TEAM_DISMISSED;
  if (!isOpen(service, team)) return ApplyStatus.EXPIRED;
  // Full is a passing state: with a capacity of 3, three members give TEAM_FULL, and when one
  // leaves, an application still stored as APPLYING is open again.
  return membersOf(service, team_id).length < modeOf(team).capacity ? ApplyStatus.APPLYING : ApplyStatus.TEAM_FULL;
}

/**
 * States that aren't listed, such as expired, dismissed or full, appear on the card as an
 * unavailable team.
 */
const cardStatuses: { readonly [Each in ApplyStatus]?: CardStatus } = {
  [ApplyStatus.APPLYING]: CardStatus.APPLY_STATUS_AVAILABLE,
  [ApplyStatus.SUCCESS]: CardStatus.APPLY_STATUS_APPROVE,
  [ApplyStatus.REJECTED]: CardStatus.APPLY_STATUS_REJECT,
  [ApplyStatus.WITHDRAW]: CardStatus.APPLY_STATUS_RECALL,
};

function cardOf(service: Service, application: Application): MessageInitShape<typeof ChampionTeamApplySchema> {
  const team = teamById(service, application.team_id);
  // When the team's row is gone, the game's time and name are taken over from the card that is
  // already in the conversation.
  const shown = messageOf(service, application.message_id)?.payload.content;
  return {
    applyId: application.id,
    applyStatus: cardStatuses[statusOf(service, application)] ?? CardStatus.APPLY_STATUS_TEAM_UNAVAILABLE,
    gameInfo: team
      ? { gameBeginTime: timestampFromMs(Number(team.begins_at)), gameDesc: { defaultValue: modeText(modeOf(team)) } }
      : shown?.case === 'championTeamApply'
        ? shown.value.gameInfo
        : undefined,
    uid: application.uid,
    teamLeader: application.leader_uid,
    teamId: application.team_id,
    operationMessageId: application.message_id,
  };
}

/** Keeps what was decided, also on the card in the conversation. */
function decide(service: Service, id: bigint, status: ApplyStatus) {
  service.database.run('UPDATE champion_application SET status = ? WHERE id = ?', [status, id]);
  // Read again after the update, because cardOf works from the stored status and would otherwise
  // show the old one.
  const application = applicationOf(service, id)!;
  const value = cardOf(service, application);
  // Without a card, message_id is 0 and there is nothing to change in the conversation.
  if (application.message_id) changeContent(service, application.message_id, { case: 'championTeamApply', value });
  return value;
}

const gone = () => refusal(Code.FailedPrecondition, 'CUSTOM_ERROR_APPLY_EXPIRED', 'This application isn’t valid any more');

function apply(service: Service, uid: bigint, teamId: bigint): Application {
  const { database, now } = service;
  const team = openTeam(service, teamId, uid);
  // The stored status isn't enough here: applications to teams that have filled up or ended must
  // not count towards the limit.
  const waiting = database
    .all<Application>('SELECT * FROM champion_application WHERE uid = ? AND status = ?', [uid, ApplyStatus.APPLYING])
    .filter((one) => statusOf(service, one) === ApplyStatus.APPLYING);
  // Applying again to the same team gives back the open application, so a repeated request makes
  // no second row and isn't stopped by the limit.
  const before = waiting.find(({ team_id }) => team_id === teamId);
  if (before) return before;
  if (waiting.length >= MOST_WAITING) {
    throw refusal(Code.ResourceExhausted, 'TOO_MANY', 'You can wait for the answer of three teams at most');
  }
  // What they have paid to play alone comes back.
  const crystals = balanceOf(service, uid, 'amethyst') + BigInt(registrationOf(service, uid)?.fee ?? 0);
  // Somebody with 20 crystals who paid 30 to register alone counts as having 50, so a fee of 40 is
  // within reach. This function takes no crystals itself.
  needCrystals(crystals, feeFor(service, uid, gameOfTeam(team)));
  const application = database.get<Application>(
    'INSERT INTO champion_application (team_id, uid, leader_uid, status, applied_at) VALUES (?, ?, ?, ?, ?) RETURNING *',
    [teamId, uid, team.leader_uid, ApplyStatus.APPLYING, now()],
  )!;
  // The members' view of the team is renewed, since there is a new applicant.
  tellTeam(service, team);
  return application;
}

/** An application that nobody can answer any more says so, also in the conversation. */
function needOpen(service: Service, application: Application): void {
  const status = statusOf(service, application);
  if (status === ApplyStatus.APPLYING) return;
  // The status is written before the throw. Inside a surrounding transaction the throw would undo
  // it, so agree and the reject route call this outside of one.
  decide(service, application.id, status);
  throw gone();
}

/** Teams end and play without an answer, and people find another team. */
export function settleApplications(service: Service): void {
  const { database, now } = service;
  // Finds open rows whose team is missing, has ended, is past preparing or has begun, or whose
  // applicant is in another running team. A team that is merely full isn't a reason here, so its
  // applications can open again.
  const late = database.all<Application>(
    `SELECT champion_application.* FROM champion_application LEFT JOIN champion_team ON champion_team.id = team_id
     WHERE status = ? AND (champion_team.id IS NULL OR ended_at > 0 OR state <> ? OR begins_at <= ? OR uid IN (
       SELECT member.uid FROM champion_member AS member JOIN champion_team AS own ON own.id = member.team_id
       WHERE own.ended_at = 0 AND own.id <> champion_application.team_id))`,
    [ApplyStatus.APPLYING, State.TEAM_GAME_STATUS_PREPARE, now()],
  );
  each(service, late, function settle(application) {
    const status = statusOf(service, application);
    // The query only preselects; statusOf has the last word, and what it still calls open is left
    // alone.
    if (status === ApplyStatus.APPLYING) return;
    decide(service, application.id, status);
    // The team may have no row any more, so tellTeam gets the bare id from the application.
    if (status === ApplyStatus.WITHDRAW) tellTeam(service, { id: application.team_id });
  });
}

/** Who has just been blocked doesn't come into the team of who did it, nor the other way round. */
export function partApplicants(service: Service, uid: bigint, other: bigint): void {
  // Either of the two may be the applicant and the other the leader, so both directions are
  // searched.
  const open = service.database.all<Application>(
    'SELECT * FROM champion_application WHERE status = ?1 AND ((uid = ?2 AND leader_uid = ?3) OR (uid = ?3 AND leader_uid = ?2))',
    [ApplyStatus.APPLYING, uid, other],
  );
  for (const { id, team_id } of open) {
    // Closed whatever statusOf would say, since the team itself may still be open and have places.
    decide(service, id, ApplyStatus.EXPIRED);
    tellTeam(service, { id: team_id });
  }
}

/** Takes somebody in who has applied: nobody, when they have found another team meanwhile or have spent their crystals. */
function takeIn(service: Service, application: Application) {
  // The team surely exists, because callers have just seen APPLYING from statusOf, which it
  // doesn't return without a team.
  const team = teamById(service, application.team_id)!;
  try {
    return service.database.transaction(() => {
      // Checked within the transaction, together with joining and deciding, so that a refusal
      // leaves neither a half-joined member nor a false SUCCESS.
      needNoTeam(service, application.uid);
      addMember(service, team, application.uid);
      const card = decide(service, application.id, ApplyStatus.SUCCESS);
      tellTeam(service, team);
      return card;
    });
  } catch (error) {
    // A refusal means that this person can't join, and closes the application. Other errors are
    // passed on and leave it open.
    if (!(error instanceof ConnectError)) throw error;
    decide(service, application.id, ApplyStatus.EXPIRED);
    return undefined;
  }
}

/** Those who have asked for a place come before strangers; nobody waits for who is away, or has to play with whom they block. */
export function takeInApplicants(service: Service, { id }: Team): void {
  // Asked afresh after each newcomer, because a new member may have blocked a later applicant, or
  // the team may now be full.
  const next = () =>
    service.database
      .all<Application>(
        `SELECT * FROM champion_application WHERE team_id = ?1 AND status = ?2
           AND uid NOT IN (SELECT other FROM champion_member JOIN apart USING (uid) WHERE champion_member.team_id = ?1) ORDER BY id`,
        [id, ApplyStatus.APPLYING],
      )
      .find((one) => (livesInWorld(service, one.uid) || service.isConnected(one.uid)) && statusOf(service, one) === ApplyStatus.APPLYING);
  // This ends because takeIn either moves the application out of APPLYING, to SUCCESS or EXPIRED,
  // or throws.
  for (let application = next(); application; application = next()) takeIn(service, application);
}

function agree(service: Service, application: Application) {
  needOpen(service, application);
  const card = takeIn(service, application);
  // No card means that takeIn has already marked the application as expired, so the leader learns
  // that it is gone.
  if (!card) throw gone();
  return card;
}

export function answerForTheWorld(service: Service): void {
  // Applications younger than four seconds are left for a later run.
  const asked = service.database.all<Application>(
    'SELECT * FROM champion_application WHERE status = ? AND applied_at <= ? AND leader_uid IN (SELECT uid FROM world_person)',
    [ApplyStatus.APPLYING, service.now() - WORLD_ANSWERS_MS],
  );
  each(service, asked, function answerForLeader(application) {
    // Looks at the whole team and not just its leader: one member who is apart from the applicant
    // is enough to turn them down.
    const isApart = service.database.get('SELECT 1 FROM champion_member JOIN apart USING (uid) WHERE team_id = ? AND other = ?', [
      application.team_id,
      application.uid,
    ]);
    const status = isApart ? ApplyStatus.EXPIRED : statusOf(service, application);
    if (status === ApplyStatus.APPLYING) takeIn(service, application);
    else decide(service, application.id, status);
  });
}

/** Somebody of the world would like to play in a team that has places. */
export function applyFromTheWorld(service: Service, team: Team): void {
  const { database } = service;
  // While an application is open for this team, from whomever, no further one is made, so the
  // world doesn't crowd the leader's list.
  if (database.get('SELECT 1 FROM champion_application WHERE team_id = ? AND status = ?', [team.id, ApplyStatus.APPLYING])) return;
  // Whoever has applied to this team before is left out, whatever the answer was, so nobody of the
  // world asks twice. If nobody is left, nothing happens.
  const free = database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM champion_member)
       AND uid NOT IN (SELECT uid FROM champion_application WHERE team_id = ?1) AND uid NOT IN (SELECT other FROM apart WHERE apart.uid = ?2)
     ORDER BY random() LIMIT 1`,
    [team.id, team.leader_uid],
  );
  if (free) apply(service, free.uid, team.id);
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  const describe = (application: Application) => ({
    memberInfo: describeMember(service, application.uid),
    applyTime: timestampFromMs(Number(application.applied_at)),
    applyId: application.id,
    operationMessageId: application.message_id,
  });
  /** Their own application, or one to the team that they lead. */
  function needApplication(id: bigint, uid: bigint, as: 'uid' | 'leader_uid'): Application {
    // An unknown id and somebody else's application get the same answer.
    const application = applicationOf(service, id);
    if (application?.[as] !== uid) throw gone();
    return application;
  }

  router.rpc(ChampionService.method.createTeamApply, ({ teamId }, context) => {
    const uid = callerOf(context);
    return database.transaction(() => {
      needNoTeam(service, uid);
      const application = apply(service, uid, teamId);
      return { applyId: application.id, apply: describe(application) };
    });
  });

  // Shows the application in the conversation with the leader, once.
  router.rpc(ChampionService.method.sendTeamApplyOperateMsg, ({ applyId }, context) => {
    const uid = callerOf(context);
    const application = needApplication(applyId, uid, 'uid');
    // A second request finds the message_id and sends nothing more. The card itself is made before
    // its message exists, so it first carries 0 as its operationMessageId.
    if (!application.message_id) {
      const value = cardOf(service, application);
      const payload = { content: { case: 'championTeamApply', value } } as const;
      const { messageId } = sendMessage(service, { sender: user(uid), receiver: user(application.leader_uid), payload });
      database.run('UPDATE champion_application SET message_id = ? WHERE id = ?', [messageId, applyId]);
    }
    // Read again so that the answer contains the id of the new message.
    return { apply: describe(applicationOf(service, applyId)!) };
  });

  router.rpc(ChampionService.method.recallTeamApply, ({ applyId }, context) => {
    const application = needApplication(applyId, callerOf(context), 'uid');
    // Recalling something already settled changes nothing and is no error, so the request can be
    // repeated.
    if (statusOf(service, application) === ApplyStatus.APPLYING) decide(service, applyId, ApplyStatus.WITHDRAW);
    const team = teamById(service, application.team_id);
    if (team) tellTeam(service, team);
    return {};
  });

  router.rpc(ChampionService.method.approveTeamApply, ({ applyId }, context) => ({
    applyMsg: agree(service, needApplication(applyId, callerOf(context), 'leader_uid')),
  }));

  router.rpc(ChampionService.method.rejectTeamApply, ({ applyId }, context) => {
    const application = needApplication(applyId, callerOf(context), 'leader_uid');
    // Without this check a rejection could overwrite an earlier decision, such as SUCCESS for
    // somebody who is already in the team.
    needOpen(service, application);
    return { applyMsg: decide(service, applyId, ApplyStatus.REJECTED) };
  });

  router.rpc(ChampionService.method.getJoinTeamApplyList, (_request, context) => {
    const team = ledTeam(service, callerOf(context));
    // People of the world stand behind all others.
    const list = database
      .all<Application>(
        'SELECT * FROM champion_application WHERE team_id = ? AND status = ? ORDER BY uid IN (SELECT uid FROM world_person), id',
        [team.id, ApplyStatus.APPLYING],
      )
      .filter((one) => statusOf(service, one) === ApplyStatus.APPLYING);
    // The total counts what is left after the filter, not the stored rows.
    return { list: list.map(describe), total: list.length };
  });

  // The teams of a game that have places, or those to which one has applied.
  router.rpc(ChampionService.method.getTeamList, ({ gameId, lastId, limit, listType }, context) => {
    const uid = callerOf(context);
    // A limit of 0 gives 20 teams, and one of 200 gives 50.
    const size = Math.min(limit || PER_PAGE, 50);
    const own = database.all<Application>('SELECT * FROM champion_application WHERE uid = ? ORDER BY id DESC LIMIT 100', [uid]);
    // Gives undefined when there is no application, and spreading that below adds no fields to the
    // team.
    const applied = (application: Application | undefined) =>
      application && {
        applyTime: timestampFromMs(Number(application.applied_at)),
        applyStatus: statusOf(service, application),
        applyId: application.id,
        operationMessageId: application.message_id,
      };
    if (listType === ListType.LIST_MY_APPLY) {
      return {
        teams: own.map((application) => {
          const team = teamById(service, application.team_id);
          const leader = describeMember(service, application.leader_uid);
          // A team without a row is shown with its former leader as its one member, so the
          // application stays in the list.
          const teamInfo = team ? teamInfosOf(service, [team])[0] : { id: application.team_id, leaderId: leader.uid, member: [leader] };
          return { teamInfo, ...applied(application) };
        }),
      };
    }
    // Pages run from the newest team down, with lastId as an exclusive bound; 0 starts above any
    // real id. If the game isn't open, the capacity becomes 0, every team with a member counts as
    // full, and none of those is listed.
    const rows = database.all<Team>(
      `SELECT * FROM champion_team WHERE game_id = ?1 AND id < ?2 AND state = 1 AND ended_at = 0
         AND leader_uid NOT IN (SELECT other FROM apart WHERE uid = ?4)
         AND id NOT IN (SELECT team_id FROM champion_member GROUP BY team_id HAVING count(*) >= ?5 OR max(uid = ?4))
       ORDER BY id DESC LIMIT ?3`,
      [gameId, lastId || 2n ** 62n, size, uid, openGame(gameId, now())?.mode.capacity ?? 0],
    );
    const waiting = (teamId: bigint) => own.find(({ team_id, status }) => team_id === teamId && Number(status) === ApplyStatus.APPLYING);
    return {
      teams: teamInfosOf(service, rows).map((teamInfo) => ({ teamInfo, ...applied(waiting(teamInfo.id!)) })),
      lastId: rows.length === size ? rows.at(-1)!.id : 0n,
    };
  });

  // Whoever leads a team of one gives it up for another team, into which they were invited or would like to come.
  router.rpc(ChampionService.method.transferTeamLeader, ({ teamId, skipApply }, context) => {
    const uid = callerOf(context);
    return database.transaction(() => {
      const own = ledTeam(service, uid);
      if (membersOf(service, own.id).length > 1) throw refusal(Code.FailedPrecondition, 'HAS_MEMBER', 'Your team has other members');
      // Applicants of the world don't hold the leader back; one stored application of anybody else
      // does.
      const applied = database
        .all<Application>('SELECT * FROM champion_application WHERE team_id = ? AND status = ?', [own.id, ApplyStatus.APPLYING])
        .some((one) => !livesInWorld(service, one.uid));
      if (applied) throw refusal(Code.FailedPrecondition, 'HAS_APPLY', 'Others have applied to your team');
      // The other team is looked up before the own one is given up, so a refusal comes while
      // nothing has changed yet.
      const team = openTeam(service, teamId, uid);
      // This has to come before apply: while somebody is in a running team, statusOf reads their
      // applications to others as withdrawn, and apply would overlook one that is already open. If
      // a later step throws, the transaction brings the old team back.
      disband(service, own);
      if (!skipApply) return { applyId: apply(service, uid, teamId).id };
      addMember(service, team, uid);
      tellTeam(service, team);
      return { team: userTeamInfo(service, teamOf(service, uid)!, uid, languageOf(context)) };
    });
  });
}
