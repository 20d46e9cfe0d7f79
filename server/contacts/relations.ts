/*
 * Binds and parts pairs of people, and answers what an app asks about such a pair. Every parting
 * here goes through partEverywhere, so that a room where one of the two sits learns of it too,
 * while bind is the way in. Levels, hearts and rewards aren't stored with the relation: they are
 * worked out from the closeness of the two at each request. Only unbindRelation opens a
 * transaction; the exported functions write several times without one of their own.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { GetCoupleByUidMsg, type HeartbeatCoupleInfoSchema } from '#proto/friendship/couples_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationBindPushSchema, RelationShipType } from '#proto/friendship/relations_pb';
import { Couple, type CoupleInfoSchema } from '#proto/kesto/relation/relation_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { coverUrl, movingPictureUrl, pictureUrl } from '#server/pictures/pictures';
import { peopleByUid, userInfosOf } from '#server/profile/people';
import { gradients } from '#ui/pictures/plugin/colours';
import { coupleLevelOf, couples, HEART_REWARD, heartOf, MIC_REWARD, part, partnerOf, relationsOf, rewardOf } from './couples';
import { showCouple, tellCouplePositions } from './couplesOnSeats';
import { setFollow } from './follows';
import { closenessOf } from './intimacy';

/**
 * Levels count from 1 and the list from 0, so at level 3 the current entry is couples[2] and the
 * next couples[3]. At the highest level there is no next one, and the field stays undefined. The
 * peer needn't be the partner: isCp tells whether they are.
 */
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
  // The lower uid goes first, so 9 and 4 are stored as 4 and 9 whoever asked. A pair that is bound
  // already violates the primary key, and the insert throws before anybody is told.
  service.database.run('INSERT INTO relation VALUES (min(?1, ?2), max(?1, ?2), ?3, ?4)', [one, other, type, since]);
  for (const uid of [one, other]) service.pushToUser(uid, RelationBindPushSchema, { relationType: type, bind: true });
  // One seat is enough to look up, as somebody who sits beside them is in the same room.
  const seat = service.database.get<{ room_id: bigint }>('SELECT room_id FROM seat WHERE uid = ?', [one]);
  if (seat && type === RelationShipType.RelationType_CP) showCouple(service, seat.room_id, one);
}

/** Parts two people, also where they sit side by side. */
function partEverywhere(service: Service, one: bigint, other: bigint, by?: bigint): boolean {
  // The room is only told if there was something to part; otherwise the seat isn't even looked up.
  // Callers pass by when one of the two ends it themselves, and leave it out when it ends for
  // another reason.
  const wereBound = part(service, one, other, by);
  const seat = wereBound && service.database.get<{ room_id: bigint }>('SELECT room_id FROM seat WHERE uid = ?', [one]);
  if (seat) tellCouplePositions(service, seat.room_id);
  return wereBound;
}

/** Who has blocked somebody is nothing to them any more, nor they to them. */
export function endTies(service: Service, uid: bigint, other: bigint): void {
  // The last argument ends a follow, and it takes both calls, since each direction is a row of its
  // own.
  setFollow(service, uid, other, true);
  setFollow(service, other, uid, true);
  partEverywhere(service, uid, other);
  // This finds the row whichever of the two is the mentor, and also an invitation that nobody has
  // answered.
  service.database.run('DELETE FROM confidant WHERE ?1 IN (mentor, uid) AND ?2 IN (mentor, uid)', [uid, other]);
}

/**
 * Clears what ties somebody to others. Relations and follows end one by one through the functions
 * that end them elsewhere; the rest is deleted outright, whichever side of the row the person
 * stands on.
 */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  for (const { peer } of relationsOf(service, uid)) partEverywhere(service, uid, peer);
  // Takes follows in both directions and skips those that have ended. The whole list is read
  // before setFollow starts to change the table.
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

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  router.rpc(Friendship.method.getRelationInfo, ({ uid: asked, onlyCp }, context) => {
    // An unset uid arrives as 0, which means the caller.
    const uid = asked || callerOf(context);
    const found = relationsOf(service, uid, onlyCp ? RelationShipType.RelationType_CP : 0);
    const people = peopleByUid(service, found, ({ peer }) => peer);
    const infos = found.map(({ peer, type, since }) => {
      const level = coupleLevelOf(closenessOf(service, uid, peer));
      // Counts begun days from 1: after 36 hours floor(1.5) + 1 gives day 2.
      const day = BigInt(Math.floor((now() - Number(since)) / DAY_MS) + 1);
      return { uid: peer, day, type: Number(type), nickname: people.get(peer)?.nickname, cpLevel: BigInt(level), reward: rewardOf(level) };
    });
    return { infos };
  });

  router.rpc(Friendship.method.unbindRelation, ({ targetUid }, context) => {
    const uid = callerOf(context);
    // The refusal is thrown outside the transaction, when nothing was parted.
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
    // Times are kept in milliseconds, and dividing bigints drops the rest: 90500 ms become 90 s.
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
      uiStyle: { styleUrl: heart, heartLineUrl: heart, imPageIcon: heart, backgroundUrl: coverUrl('two-hearts', gradients.party) },
      intimacyInfo: { score, badgeUrl: heart, badgeLevel: coupleLevelOf(score) },
    };
  });

  // The heart of level 1 has the id HEART_REWARD itself, that of level 3 HEART_REWARD + 2.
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
    // Without uids the caller's partner is meant, and somebody without one gets an empty answer.
    // Of 150 uids the first 100 are answered, which bounds the lookups.
    const peers = uids.length ? uids.slice(0, 100) : partner ? [partner] : [];
    return { CoupleInfos: Object.fromEntries(peers.map((peer) => [`${peer}`, coupleInfoOf(service, uid, peer)])) };
  });
}
