import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import type { CouplePositionInfoSchema } from '#proto/channel/couple_pb';
import { GetCoupleByUidMsg, type HeartbeatCoupleInfoSchema } from '#proto/friendship/couples_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationBindPushSchema, RelationInviteStatus, RelationShipType } from '#proto/friendship/relations_pb';
import { Couple, type CoupleInfoSchema } from '#proto/kesto/relation/relation_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/caller';
import { sendMessage } from '#server/chat/messages';
import { coverUrl, movingPictureUrl, pictureUrl } from '#server/pictures/pictures';
import { peopleByUid, userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import { tellRoom } from '#server/room/news';
import type { Router, Service } from '#server/service';
import { coupleLevelOf, couples, HEART_REWARD, heartOf, MIC_REWARD, part, partnerOf, relationsOf, rewardOf } from './couples';
import { needNoBlock, setFollow } from './follows';
import { needWay } from './gate';
import { closenessOf } from './intimacy';

const DAY = 86_400_000;
const INVITE_MS = DAY;
/** After which time somebody who was turned down can ask again */
const AGAIN_MS = 3 * DAY;
/** How many of each kind somebody may have */
const places: Record<number, number> = {
  [RelationShipType.RelationType_CP]: 1,
  [RelationShipType.RelationType_BESTIE]: 1,
  [RelationShipType.RelationType_FRIEND]: 2,
};

interface Invite {
  id: bigint;
  inviter: bigint;
  invitee: bigint;
  type: bigint;
  status: bigint;
  at: bigint;
}

function coupleInfoOf(service: Service, uid: bigint, peer: bigint): MessageInitShape<typeof CoupleInfoSchema> {
  const score = closenessOf(service, uid, peer);
  const level = coupleLevelOf(score);
  return {
    intimacy: BigInt(score),
    currentLevel: couples[level - 1],
    nextLevel: couples[level],
    isCp: partnerOf(service, uid) === peer,
    benefitsReward: rewardOf(level),
  };
}

/** Binds two people, and tells both. */
export function bind(service: Service, one: bigint, other: bigint, type: RelationShipType, since = service.now()): void {
  service.database.run('INSERT INTO relation VALUES (min(?1, ?2), max(?1, ?2), ?3, ?4)', [one, other, type, since]);
  for (const uid of [one, other]) service.pushToUser(uid, RelationBindPushSchema, { relationType: type, bind: true });
  const seat = service.database.get<{ room_id: bigint }>('SELECT room_id FROM seat WHERE uid = ?', [one]);
  if (seat && type === RelationShipType.RelationType_CP) showCouple(service, seat.room_id, one);
}

function needPlace(service: Service, one: bigint, other: bigint, type: RelationShipType) {
  const full = (uid: bigint) => relationsOf(service, uid, type).length >= (places[type] ?? 0);
  if (relationsOf(service, one).some(({ peer }) => peer === other))
    throw refusal(Code.AlreadyExists, 'RELATION_EXISTS', 'You two are bound already');
  if (full(one) || full(other)) throw refusal(Code.FailedPrecondition, 'RELATION_FULL', 'One of you has no place left for this');
}

const SHOWN = { seconds: 10n };

/** How a room shows somebody on a seat whose partner has one too: by a line to the next seat, else by a mark. */
export function coupleStyleOf(service: Service, roomId: bigint, uid: bigint) {
  const coupleUid = partnerOf(service, uid);
  if (!coupleUid || !service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid = ?', [roomId, coupleUid])) return undefined;
  const url = pictureUrl(heartOf(coupleLevelOf(closenessOf(service, uid, coupleUid))));
  return {
    coupleUid,
    heartbeat: { leftHeartLineUrl: url, rightHeartLineUrl: url, showDuration: SHOWN },
    cpMark: { cpMarkUrl: pictureUrl('frame-love'), showDuration: SHOWN },
  };
}

/** Partners who sit side by side, each pair under the number of its first seat. Whether both stand in one row is the app's to know. */
export function couplePositionsIn(service: Service, roomId: bigint): MessageInitShape<typeof CouplePositionInfoSchema>[] {
  const pairs = service.database.all<{ number: bigint; uid: bigint; other: bigint }>(
    `SELECT seat.number, seat.uid, next.uid AS other FROM seat
     JOIN seat AS next ON next.room_id = seat.room_id AND next.number = seat.number + 1
     JOIN relation ON one = min(seat.uid, next.uid) AND relation.other = max(seat.uid, next.uid) AND type = ${RelationShipType.RelationType_CP}
     WHERE seat.room_id = ? ORDER BY seat.number`,
    [roomId],
  );
  return pairs.map(({ number, uid, other }) => ({
    positionId: Number(number),
    showCp: true,
    cpUserMic: { [`${uid}`]: Number(number), [`${other}`]: Number(number) + 1 },
    reward: rewardOf(coupleLevelOf(closenessOf(service, uid, other))),
  }));
}

/** Tells the room when partners both have a seat. */
export function showCouple(service: Service, roomId: bigint, uid: bigint): void {
  const style = coupleStyleOf(service, roomId, uid);
  if (!style) return;
  const { coupleUid, heartbeat, cpMark } = style;
  tellRoom(service, roomId, { case: 'onMicShowHeartbeatLine', value: { channelId: roomId, uid, coupleUid, ...heartbeat } });
  tellRoom(service, roomId, { case: 'onMicUserShowCouple', value: { channelId: roomId, uid, coupleUid, ...cpMark } });
  tellCouplePositions(service, roomId);
}

const tellCouplePositions = (service: Service, channelId: bigint) =>
  tellRoom(service, channelId, { case: 'coupleMicUserShowInfo', value: { channelId, Infos: couplePositionsIn(service, channelId) } });

/** Parts two people, also where they sit side by side. */
function partEverywhere(service: Service, one: bigint, other: bigint, by?: bigint): boolean {
  const wereBound = part(service, one, other, by);
  const seat = wereBound && service.database.get<{ room_id: bigint }>('SELECT room_id FROM seat WHERE uid = ?', [one]);
  if (seat) tellCouplePositions(service, seat.room_id);
  return wereBound;
}

/** Who has blocked somebody is nothing to them any more, nor they to them. */
export function endTies(service: Service, uid: bigint, other: bigint): void {
  setFollow(service, uid, other, true);
  setFollow(service, other, uid, true);
  partEverywhere(service, uid, other);
  service.database.run('DELETE FROM confidant WHERE ?1 IN (mentor, uid) AND ?2 IN (mentor, uid)', [uid, other]);
}

export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  for (const { peer } of relationsOf(service, uid)) partEverywhere(service, uid, peer);
  const followed = database.all<{ uid: bigint; target: bigint }>('SELECT uid, target FROM follow WHERE ? IN (uid, target) AND NOT ended', [
    uid,
  ]);
  for (const follow of followed) setFollow(service, follow.uid, follow.target, true);
  database.run('DELETE FROM relation_invite WHERE ? IN (inviter, invitee)', [uid]);
  database.run('DELETE FROM confidant WHERE ? IN (mentor, uid)', [uid]);
  database.run('DELETE FROM hello WHERE uid = ?', [uid]);
  database.run('DELETE FROM intimacy WHERE ? IN (lower_uid, higher_uid)', [uid]);
  database.run('DELETE FROM block WHERE ? IN (uid, target)', [uid]);
}

function inviteOf({ database }: Service, id: bigint, uid: bigint): Invite {
  const invite = database.get<Invite>('SELECT * FROM relation_invite WHERE id = ?1 AND ?2 IN (inviter, invitee)', [id, uid]);
  if (!invite) throw refusal(Code.NotFound, 'INVITE_NOT_FOUND', 'This invitation isn’t there any more');
  return invite;
}

export function answerRelation(service: Service, uid: bigint, inviteId: bigint, accept: boolean): void {
  const { database, now } = service;
  const { inviter, invitee, type, status, at } = inviteOf(service, inviteId, uid);
  if (invitee !== uid) throw refusal(Code.PermissionDenied, 'NOT_INVITED', 'This invitation is for somebody else');
  if (Number(status) !== RelationInviteStatus.IS_PENDING || Number(at) + INVITE_MS < now())
    throw refusal(Code.FailedPrecondition, 'INVITE_EXPIRED', 'This invitation has run out');
  database.transaction(() => {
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
  if (!places[type] || uid === targetUid) throw refusal(Code.InvalidArgument, 'INVALID_RELATION', 'This can’t be offered');
  needWay(service, uid, targetUid);
  needPlace(service, uid, targetUid, type);
  const rejected = database.get('SELECT 1 FROM relation_invite WHERE inviter = ? AND invitee = ? AND type = ? AND status = ? AND at > ?', [
    uid,
    targetUid,
    type,
    RelationInviteStatus.IS_REJECTED,
    now() - AGAIN_MS,
  ]);
  if (rejected) throw refusal(Code.ResourceExhausted, 'RELATION_REJECTED', 'This was turned down, please ask again another day');
  const isWaiting = database.get('SELECT 1 FROM relation_invite WHERE inviter = ? AND invitee = ? AND type = ? AND status = ? AND at > ?', [
    uid,
    targetUid,
    type,
    RelationInviteStatus.IS_PENDING,
    now() - INVITE_MS,
  ]);
  if (isWaiting) throw refusal(Code.AlreadyExists, 'RELATION_INVITED', 'You can send one invitation for each relationship at a time');
  return database.transaction(() => {
    const { id } = database.get<{ id: bigint }>(
      'INSERT INTO relation_invite (inviter, invitee, type, at) VALUES (?, ?, ?, ?) RETURNING id',
      [uid, targetUid, type, now()],
    )!;
    sendMessage(service, {
      sender: { type: PeerType.USER, id: uid },
      receiver: { type: PeerType.USER, id: targetUid },
      payload: { content: { case: 'relationBindMsg', value: { relationType: Number(type), inviteId: id } } },
    });
    return id;
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  router.rpc(Friendship.method.getRelationInfo, ({ uid: asked, onlyCp }, context) => {
    const uid = asked || callerOf(context);
    const found = relationsOf(service, uid, onlyCp ? RelationShipType.RelationType_CP : 0);
    const people = peopleByUid(service, found, ({ peer }) => peer);
    const infos = found.map(({ peer, type, since }) => {
      const level = coupleLevelOf(closenessOf(service, uid, peer));
      const day = BigInt(Math.floor((now() - Number(since)) / DAY) + 1);
      return { uid: peer, day, type: Number(type), nickname: people.get(peer)?.nickname, cpLevel: BigInt(level), reward: rewardOf(level) };
    });
    return { infos };
  });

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
    const waiting = database.all<{ id: bigint; inviter: bigint }>(
      'SELECT id, inviter FROM relation_invite WHERE invitee = ? AND type = ? AND status = ? AND at > ? ORDER BY id',
      [uid, RelationShipType.RelationType_CP, RelationInviteStatus.IS_PENDING, now() - INVITE_MS],
    );
    return {
      list: waiting.map(({ id, inviter }) => {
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
    const { id, inviter, invitee, type, status, at } = inviteOf(service, inviteId, callerOf(context));
    const people = userInfosOf(service, [inviter, invitee]).map((person) => [`${person.uid}`, person] as const);
    const seconds = (time: number) => BigInt(Math.floor(time / 1000));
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

  router.rpc(Friendship.method.unbindRelation, ({ targetUid }, context) => {
    const uid = callerOf(context);
    if (!database.transaction(() => partEverywhere(service, uid, targetUid, uid)))
      throw refusal(Code.NotFound, 'NO_RELATION', 'You two are not bound');
    return {};
  });

  router.rpc(Friendship.method.getCoupleInfo, ({ uid }) => {
    const [couple] = relationsOf(service, uid, RelationShipType.RelationType_CP);
    if (!couple) return { msg: GetCoupleByUidMsg.INFO_NOT_FOUND };
    const [me, partner] = userInfosOf(service, [uid, couple.peer]);
    const score = closenessOf(service, uid, couple.peer);
    const heart = pictureUrl(heartOf(coupleLevelOf(score)));
    const coupleInfo: MessageInitShape<typeof HeartbeatCoupleInfoSchema> = {
      uid,
      coupleUid: couple.peer,
      nickname: me?.nickname,
      coupleNickname: partner?.nickname,
      startAt: { seconds: couple.since / 1000n },
      coupleDuration: { seconds: (BigInt(now()) - couple.since) / 1000n },
    };
    return {
      coupleInfo,
      uiStyle: { styleUrl: heart, heartLineUrl: heart, imPageIcon: heart, backgroundUrl: coverUrl('two-hearts', ['FF3C8C', '9770FF']) },
      intimacyInfo: { score, badgeUrl: heart, badgeLevel: coupleLevelOf(score) },
    };
  });

  router.rpc(Couple.method.getCoupleConfig, () => ({
    configs: [...couples],
    resourceMap: Object.fromEntries([
      [`${MIC_REWARD}`, pictureUrl('frame-love')],
      ...couples.map(({ level }) => [`${HEART_REWARD + BigInt(level - 1)}`, movingPictureUrl(heartOf(level), 'beat')]),
    ]),
  }));

  router.rpc(Couple.method.getCoupleInfoWithUids, ({ uids }, context) => {
    const uid = callerOf(context);
    const partner = partnerOf(service, uid);
    const peers = uids.length ? uids.slice(0, 100) : partner ? [partner] : [];
    return { CoupleInfos: Object.fromEntries(peers.map((peer) => [`${peer}`, coupleInfoOf(service, uid, peer)])) };
  });
}
