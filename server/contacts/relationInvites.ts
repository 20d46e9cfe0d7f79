/*
 * Lets one person offer another a lasting relation and the other accept or refuse it. `inviteTo`
 * stores a row and sends a chat message with its id; `answerRelation` takes that id, binds the two
 * if they agree and writes down the answer. Expiry is worked out from the row's `at` on each read
 * and isn't stored as a status. Places are checked when inviting and again when accepting, as
 * either side may have bound itself in between.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationInviteStatus, RelationShipType } from '#proto/friendship/relations_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { userInfosOf } from '#server/profile/people';
import { relationsOf } from './couples';
import { needNoBlock } from './follows';
import { needWay } from './gate';
import { bind } from './relations';

/**
 * This span and the next both run from the moment of the invitation, because answering leaves `at`
 * as it was. Somebody invited on Monday at noon who refuses on Tuesday can be asked again from
 * Thursday noon.
 */
const INVITE_MS = DAY_MS;
/** After which time somebody who was turned down can ask again */
const AGAIN_MS = 3 * DAY_MS;
/** How many of each kind somebody may have */
const places: Record<number, number> = {
  [RelationShipType.RelationType_CP]: 1,
  [RelationShipType.RelationType_BESTIE]: 1,
  [RelationShipType.RelationType_FRIEND]: 2,
};

/**
 * Numbers come from the database as bigint, so `type`, `status` and `at` go through `Number`
 * before they meet enum values or the clock.
 */
interface Invite {
  id: bigint;
  inviter: bigint;
  invitee: bigint;
  type: bigint;
  status: bigint;
  at: bigint;
}

/**
 * Two people can share one relation of whatever kind, which is why the first check ignores `type`.
 * The limit then holds for both sides: with two friends already, 2 >= 2 refuses a third. A kind
 * missing from `places` has room for nobody.
 */
function needPlace(service: Service, one: bigint, other: bigint, type: RelationShipType) {
  const full = (uid: bigint) => relationsOf(service, uid, type).length >= (places[type] ?? 0);
  if (relationsOf(service, one).some(({ peer }) => peer === other))
    throw refusal(Code.AlreadyExists, 'RELATION_EXISTS', 'You two are bound already');
  if (full(one) || full(other)) throw refusal(Code.FailedPrecondition, 'RELATION_FULL', 'One of you has no place left for this');
}

/**
 * A stranger to the invitation gets the same answer as for an id that doesn't exist, so ids can't
 * be probed.
 */
function inviteOf({ database }: Service, id: bigint, uid: bigint): Invite {
  const invite = database.get<Invite>('SELECT * FROM relation_invite WHERE id = ?1 AND ?2 IN (inviter, invitee)', [id, uid]);
  if (!invite) throw refusal(Code.NotFound, 'INVITE_NOT_FOUND', 'This invitation isn’t there any more');
  return invite;
}

export function answerRelation(service: Service, uid: bigint, inviteId: bigint, accept: boolean): void {
  const { database, now } = service;
  const { inviter, invitee, type, status, at } = inviteOf(service, inviteId, uid);
  // The inviter gets past `inviteOf` too, and must not accept their own offer.
  if (invitee !== uid) throw refusal(Code.PermissionDenied, 'NOT_INVITED', 'This invitation is for somebody else');
  if (Number(status) !== RelationInviteStatus.IS_PENDING || Number(at) + INVITE_MS < now())
    throw refusal(Code.FailedPrecondition, 'INVITE_EXPIRED', 'This invitation has run out');
  // Bond and status are written in one transaction, so that no bond is left beside an invitation
  // that still counts as pending.
  database.transaction(() => {
    // The block and the places matter only for a yes; a refusal goes through even if one side has
    // no place left.
    if (accept) {
      needNoBlock(service, invitee, inviter);
      needPlace(service, inviter, invitee, Number(type));
      bind(service, inviter, invitee, Number(type));
    }
    const answer = accept ? RelationInviteStatus.IS_ACCEPTED : RelationInviteStatus.IS_REJECTED;
    database.run('UPDATE relation_invite SET status = ? WHERE id = ?', [answer, inviteId]);
  });
}

/** Asks somebody to be the other's partner, bestie or friend. */
export function inviteTo(service: Service, uid: bigint, targetUid: bigint, type: RelationShipType): bigint {
  const { database, now } = service;
  // Kinds without an entry in `places` can't be offered, so a new kind needs its number there
  // first.
  if (!places[type] || uid === targetUid) throw refusal(Code.InvalidArgument, 'INVALID_RELATION', 'This can’t be offered');
  needWay(service, uid, targetUid);
  needPlace(service, uid, targetUid, type);
  // Looks at one direction and one kind. An open invitation from the other side, or for another
  // kind, doesn't stand in the way.
  const hasAsked = (status: RelationInviteStatus, since: number) =>
    database.get('SELECT 1 FROM relation_invite WHERE inviter = ? AND invitee = ? AND type = ? AND status = ? AND at > ?', [
      uid,
      targetUid,
      type,
      status,
      since,
    ]) !== undefined;
  if (hasAsked(RelationInviteStatus.IS_REJECTED, now() - AGAIN_MS))
    throw refusal(Code.ResourceExhausted, 'RELATION_REJECTED', 'This was turned down, please ask again another day');
  if (hasAsked(RelationInviteStatus.IS_PENDING, now() - INVITE_MS))
    throw refusal(Code.AlreadyExists, 'RELATION_INVITED', 'You can send one invitation for each relationship at a time');
  // The message needs the id of the new row, so the row comes first, and one transaction holds
  // both. The insert names no status and leaves it to the table.
  return database.transaction(() => {
    const { id } = database.get<{ id: bigint }>(
      'INSERT INTO relation_invite (inviter, invitee, type, at) VALUES (?, ?, ?, ?) RETURNING id',
      [uid, targetUid, type, now()],
    )!;
    sendMessage(service, {
      sender: user(uid),
      receiver: user(targetUid),
      payload: { content: { case: 'relationBindMsg', value: { relationType: Number(type), inviteId: id } } },
    });
    return id;
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Friendship.method.inviteRelation, ({ targetUid, type }, context) => ({
    inviteId: inviteTo(service, callerOf(context), targetUid, type),
  }));

  router.rpc(Friendship.method.respondRelationInvite, ({ inviteId, accept }, context) => {
    answerRelation(service, callerOf(context), inviteId, accept);
    return {};
  });

  // Those that wait for the caller's answer
  router.rpc(Friendship.method.getCoupleInvitations, (_request, context) => {
    const uid = callerOf(context);
    // Lists only invitations of the kind `RelationType_CP`. The oldest comes first, and those that
    // have run out or come from across a block are left out.
    const waiting = database.all<{ id: bigint; inviter: bigint }>(
      `SELECT id, inviter FROM relation_invite WHERE invitee = ?1 AND type = ?2 AND status = ?3 AND at > ?4
         AND inviter NOT IN (SELECT other FROM apart WHERE uid = ?1) ORDER BY id`,
      [uid, RelationShipType.RelationType_CP, RelationInviteStatus.IS_PENDING, now() - INVITE_MS],
    );
    return {
      list: waiting.map(({ id, inviter }) => {
        // Taking the pair apart by position relies on `userInfosOf` keeping the order of the uids
        // it was given.
        const [sender, receiver] = userInfosOf(service, [inviter, uid]).map(({ uid: of, nickname, gender }) => ({
          uid: of,
          nickname,
          gender,
        }));
        return { invitationId: id, sender, receiver };
      }),
    };
  });

  router.rpc(Friendship.method.getInviteDetail, ({ inviteId }, context) => {
    // Open to both sides, whatever the status, so the inviter can look up how it ended.
    const { id, inviter, invitee, type, status, at } = inviteOf(service, inviteId, callerOf(context));
    // Keyed by the uid as text, since an object can't have bigint keys.
    const people = userInfosOf(service, [inviter, invitee]).map((person) => [`${person.uid}`, person] as const);
    const seconds = (time: number) => BigInt(Math.floor(time / 1000));
    // Times go out in whole seconds, rounded down: 1999 becomes 1. `cdEndAt` is filled in for
    // every status, though `inviteTo` holds somebody back for that long only after a refusal.
    return {
      info: {
        inviteId: id,
        inviterUid: inviter,
        inviteeUid: invitee,
        relationType: Number(type),
        status: Number(status),
        createdAt: seconds(Number(at)),
        expiredAt: seconds(Number(at) + INVITE_MS),
        cdEndAt: seconds(Number(at) + AGAIN_MS),
      },
      userInfo: Object.fromEntries(people),
    };
  });
}
