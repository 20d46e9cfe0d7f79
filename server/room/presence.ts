import type { MessageInitShape } from '@bufbuild/protobuf';
import type { JoinChannelType } from '#proto/channel/enums_pb';
import type { ChannelOnlineEventSchema } from '#proto/channel/presence_pb';
import type { Service } from '#server/base/service';
import { partnerOf } from '#server/contacts/couples';
import { tellFavourite, tellWhereabouts } from '#server/contacts/online';
import { weeklyPlaceOf } from '#server/gifts/contributions';
import { offerWelcome } from '#server/gifts/firstGift';
import { entranceBadgesOf } from '#server/profile/badges';
import { isNew, userInfoOf } from '#server/profile/people';
import { standingOf } from '#server/profile/standing';
import { gameOf } from '#server/profile/tagCollections';
import { tagCollectionsOf } from '#server/profile/tags';
import { movedUp, newcomer } from './members';
import { tellRoom } from './news';
import { praisesOf } from './praise';
import { isInRoom } from './rights';
import type { Room } from './rooms';
import { leaveSeat } from './seats';
import { quitWaiting } from './waitList';

/** So soon after coming in the app has to be heard of. */
const FIRST_WORD_MS = 30_000;

/** Who comes back so soon isn't announced anew. */
const TOLD_AGAIN_MS = 60_000;

/** What those who don't look after a locked room get for its password: enough to know that it is locked. */
export const HIDDEN_PASSWORD = '****';

/** How somebody comes into a room: by which way, and perhaps after whom. */
export interface Entrance {
  type?: JoinChannelType;
  followUid?: bigint;
  /** Has just joined the app and never been in any room: those who are there greet them. */
  isNewcomer?: boolean;
}

/** What a room is told of somebody who comes in, with how they play the game that the room is for. */
export const enterEvent = (
  service: Service,
  room: Room,
  uid: bigint,
  { type: joinChannelType = 0, followUid = 0n, isNewcomer = false }: Entrance = {},
) => {
  const { username, nickname, gender = 0 } = userInfoOf(service, uid);
  const enterWelcome = { firstEnter: isNewcomer, welcomeUser: true };
  const weeklyPlace = weeklyPlaceOf(service, room.id, uid);
  const partner = partnerOf(service, uid);
  const badges = entranceBadgesOf(uid, standingOf(service, uid), {
    name: nickname || username || '',
    weeklyPlace,
    partner: partner && isInRoom(service, partner, room.id) ? partner : undefined,
    isNew: isNew(service, uid),
  });
  const game = gameOf(room);
  const tagCollection = game ? tagCollectionsOf(service, uid).gameTags.find(({ id }) => id === game) : undefined;
  const isFollowing = followUid !== uid && isInRoom(service, followUid, room.id);
  const followCompanion = isFollowing ? { followUid, nickname: userInfoOf(service, followUid).nickname } : undefined;
  // Players are introduced by what they are liked for.
  const [praised] = game ? praisesOf(service, [uid], uid) : [];
  const commentSummary = praised && { summary: praised.summery.slice(0, 1), commentCount: praised.commentCount };
  const about = { enterWelcome, tagCollection, followCompanion, commentSummary };
  return { uid, username: nickname || username, gender: Number(gender), joinChannelType, ...about, ...badges };
};

/** In a crowd nobody can follow who comes: it is told once a second of the latest few, and of how many are there. */
const CROWD = 500;
const LATEST = 3;
type Arrival = { uid: bigint; entrance: Entrance };
const crowds = new WeakMap<Service['database'], Map<bigint, Arrival[]>>();

/** Keeps for the next second what a crowd is to be told. Answers false where there is none, and everybody is told at once. */
function tellCrowdLater({ database }: Service, roomId: bigint, people: number, arrival?: Arrival): boolean {
  if (people <= CROWD) return false;
  const waiting = crowds.get(database) ?? new Map<bigint, Arrival[]>();
  crowds.set(database, waiting);
  waiting.set(roomId, [...(waiting.get(roomId) ?? []), ...(arrival ? [arrival] : [])].slice(-LATEST));
  return true;
}

/** Once a second */
export function tellCrowds(service: Service): void {
  const waiting = crowds.get(service.database);
  if (!waiting?.size) return;
  crowds.delete(service.database);
  for (const [roomId, arrivals] of waiting) {
    const room = service.database.get<Room>('SELECT * FROM room WHERE id = ?', [roomId]);
    if (!room) continue;
    for (const { uid, entrance } of arrivals) {
      if (isInRoom(service, uid, roomId)) tellPresence(service, roomId, { case: 'enter', value: enterEvent(service, room, uid, entrance) });
    }
    tellCount(service, roomId, peopleIn(service, roomId));
  }
}

/** Brings a person into a room, out of the one before. */
export function enterRoom(service: Service, room: Room, uid: bigint, entrance?: Entrance): void {
  const { database, now } = service;
  database.transaction(() => {
    const before = database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
    if (before?.room_id === room.id) {
      // A tab that was loaded again: everything is as it was left.
      database.run('UPDATE presence SET known_until = max(known_until, ?) WHERE uid = ?', [now() + FIRST_WORD_MS, uid]);
      return;
    }
    if (before) leaveRoom(service, uid);
    const isNewcomer =
      isNew(service, uid) &&
      !database.get('SELECT 1 FROM room_visit WHERE uid = ?1 UNION SELECT 1 FROM world_person WHERE uid = ?1', [uid]);
    // Nobody fills the chat by coming and going.
    const isBack = database.get('SELECT 1 FROM room_visit WHERE uid = ? AND room_id = ? AND visited_at > ?', [
      uid,
      room.id,
      now() - TOLD_AGAIN_MS,
    ]);
    const { revision } = database.get<{ revision: bigint }>(
      `INSERT INTO presence (uid, room_id, entered_at, known_until, revision)
       SELECT ?1, ?2, ?3, ?4, coalesce(max(revision), 0) + 1 FROM presence WHERE room_id = ?2 RETURNING revision`,
      [uid, room.id, now(), now() + FIRST_WORD_MS],
    )!;
    database.run(
      `INSERT INTO room_visit (uid, room_id, visited_at) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET visited_at = excluded.visited_at`,
      [uid, room.id, now()],
    );
    const arrival = isBack ? undefined : { uid, entrance: { ...entrance, isNewcomer } };
    const people = peopleIn(service, room.id);
    if (people === 1) tellFavourite(service, room.id, true);
    if (!tellCrowdLater(service, room.id, people, arrival)) {
      if (arrival) tellPresence(service, room.id, { case: 'enter', value: enterEvent(service, room, uid, arrival.entrance) });
      tellAudience(service, room.id, { case: 'join', value: { audience: newcomer(service, room.id, revision) } });
    }
    if (isNewcomer) offerWelcome(service, room.id, uid);
    tellWhereabouts(service, uid);
  });
}

/** Takes a person out of the room where they are, if any. */
export function leaveRoom(service: Service, uid: bigint, byUid = uid): void {
  const place = service.database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
  if (place) quitWaiting(service, place.room_id, uid);
  leaveSeat(service, uid);
  const left = service.database.get<{ room_id: bigint }>('DELETE FROM presence WHERE uid = ? RETURNING room_id', [uid]);
  if (!left) return;
  const { room_id } = left;
  if (byUid === uid) {
    tellPresence(service, room_id, { case: 'leave', value: { uid } });
  } else {
    const value = { uid, opUid: byUid, userInfo: userInfoOf(service, uid), opUserInfo: userInfoOf(service, byUid) };
    tellPresence(service, room_id, { case: 'kick', value });
  }
  tellAudience(service, room_id, { case: 'leave', value: { uid, compensation: movedUp(service, room_id) } });
  service.endRoomPushes(uid, room_id);
  service.sound.end(uid, room_id);
  if (!peopleIn(service, room_id)) tellFavourite(service, room_id, false);
  tellWhereabouts(service, uid);
}

type OnlineEvent = NonNullable<MessageInitShape<typeof ChannelOnlineEventSchema>['event']>;

/** Tells the room what happened to it. */
export function tellPresence(service: Service, roomId: bigint, event: OnlineEvent): void {
  tellRoom(service, roomId, { case: 'channelOnlineEvent', value: { channelId: roomId, eventTime: BigInt(service.now()), event } });
}

type AudienceEvent = Extract<OnlineEvent, { case: 'audience' }>['value']['change'];

/** Keeps the lists and the number of those who are there in step. */
function tellAudience(service: Service, roomId: bigint, change: AudienceEvent): void {
  tellPresence(service, roomId, { case: 'audience', value: { change } });
  const people = peopleIn(service, roomId);
  if (!tellCrowdLater(service, roomId, people)) tellCount(service, roomId, people);
}

const tellCount = (service: Service, roomId: bigint, onlineCount: number) =>
  tellRoom(service, roomId, { case: 'channelContribution', value: { onlineCount } });

export const peopleIn = ({ database }: Service, roomId: bigint): number =>
  Number(database.get<{ people: bigint }>('SELECT count(*) AS people FROM presence WHERE room_id = ?', [roomId])!.people);
