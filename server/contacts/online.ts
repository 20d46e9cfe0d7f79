/*
 * Answers who is online and in which room, and pushes that news to followers and to those who like
 * a room. Requests and pushes about people both go through `onlineInfosOf`, which decides what one
 * asker may see, so a pushed record hides the same things as a fetched one. Rooms are described by
 * `roomOnline` in the reader's language, which is why pushes are grouped by language. The lists
 * are read from the database anew on each call, while `service.isConnected` adds who is connected.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  type ChannelOnlineSchema,
  GetOnlineFavorChannelsSort,
  GetOnlineFriendsSort,
  GetOnlineFriendsType,
  Online,
  type OnlineInfoSchema,
  OnlineOptionType,
  OnlinePushSchema,
  TypeList,
} from '#proto/friendship/online_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { tabInfoOf } from '#server/configuration/tabRecords';
import { roomTabOf } from '#server/configuration/tabs';
import { peopleByUid, userInfosOf } from '#server/profile/people';
import { mayFollowIntoRoom } from '#server/profile/privacy';
import type { Room } from '#server/room/rooms';
import { areFriends, followersHere, follows } from './follows';
import { intimaciesOf } from './intimacy';

type OnlineInfo = MessageInitShape<typeof OnlineInfoSchema>;

/**
 * Caps the uids of a batch request, the candidates for the friends list and the favourite rooms in
 * one answer.
 */
const MOST = 200;

/**
 * `lastTime` goes out in whatever unit the caller hands in; nothing is converted here. A `tab_id`
 * for which `roomTabOf` finds nothing leaves `channelTabInfo` unset.
 */
function roomOnline(service: Service, room: Room, lastTime: bigint, language: string): MessageInitShape<typeof ChannelOnlineSchema> {
  const tab = roomTabOf(room.tab_id);
  return {
    channel: { channelId: room.id, displayId: room.display_id, name: room.name, ownerUid: room.owner_uid, topic: room.topic },
    channelTabInfo: tab && tabInfoOf(tab, language),
    lastTime,
    ownerUserInfo: userInfosOf(service, [room.owner_uid])[0],
  };
}

/** Who is there now, and in which room, if they let the asker follow them. A locked room is nobody else's business, and across a block nothing is. */
export function onlineInfosOf(service: Service, uids: readonly bigint[], asker: bigint, language = 'en'): OnlineInfo[] {
  const { database, now } = service;
  const people = peopleByUid(service, uids, (uid) => uid);
  // The uids travel as one JSON parameter, joined by hand because `JSON.stringify` throws on a
  // bigint: 5n and 7n become `[5,7]`. Ordering by `wanted.key` keeps the order of the request, and
  // a uid without a profile simply drops out. The left joins keep people who are in no room; their
  // room columns, `id` among them, are null.
  const places = database.all<Room & { uid: bigint; entered_at: bigint; last_online_at: bigint; apart: bigint; friend: bigint }>(
    `SELECT room.*, profile.uid, entered_at, last_online_at, profile.uid IN (SELECT other FROM apart WHERE uid = ?2) AS apart,
       EXISTS (SELECT 1 FROM follow AS mine JOIN follow AS theirs ON theirs.uid = mine.target AND theirs.target = mine.uid
               WHERE mine.uid = ?2 AND mine.target = profile.uid AND NOT mine.ended AND NOT theirs.ended) AS friend
     FROM json_each(?1) AS wanted JOIN profile ON profile.uid = wanted.value
     LEFT JOIN presence ON presence.uid = profile.uid LEFT JOIN room ON room.id = room_id ORDER BY wanted.key`,
    [`[${uids.join()}]`, asker],
  );
  return places.map((place) => {
    // Being in a room counts as online even without a connection, and a block outweighs both.
    const isOnline = !place.apart && (service.isConnected(place.uid) || place.id !== null);
    // A password hides the room from everybody but the person asking about themselves. The privacy
    // check comes last, so it is run just for rooms that are still open to the asker.
    const isOpen =
      !place.apart && place.id !== null && (!place.password || place.uid === asker) && mayFollowIntoRoom(service, place.uid, asker);
    // Across a block the time is 0 and the room is left out, but nickname and gender still go out.
    // Otherwise somebody online gets the current time and somebody offline the stored one, cut to
    // whole seconds: 5999 gives 5.
    return {
      uid: place.uid,
      isOnline,
      lastTime: place.apart ? 0n : (isOnline ? BigInt(now()) : place.last_online_at) / 1000n, // in seconds
      nickName: people.get(place.uid)?.nickname,
      gender: people.get(place.uid)?.gender,
      channelOnline: isOpen ? roomOnline(service, place, place.entered_at, language) : undefined,
      isFriend: Boolean(place.friend),
    };
  });
}

/** Tells those who follow somebody, and have the app open, that they are somewhere else now. */
export function tellWhereabouts(service: Service, uid: bigint): void {
  const here = followersHere(service, uid);
  if (!here.length) return;
  // SQLite keeps the written order of a CROSS JOIN, so the few followers who are here lead the
  // search, not the whole of `follow`. `areFriends` is a piece of SQL put into the text, and it
  // counts on the table being called `follow`.
  const followers = service.database.all<{ uid: bigint; language: string; friend: bigint }>(
    `SELECT follow.uid, language, ${areFriends} AS friend FROM json_each(?2) CROSS JOIN follow ON follow.uid = value AND target = ?1
     JOIN profile ON profile.uid = follow.uid`,
    [uid, `[${here}]`],
  );
  // A thousand may follow one person: those who read the same get one record.
  for (const language of new Set(followers.map((follower) => follower.language))) {
    // Friendship is part of the record, so it splits each language once more: two languages make
    // at most four groups.
    for (const isFriend of [true, false]) {
      const readers = followers.filter((follower) => follower.language === language && Boolean(follower.friend) === isFriend);
      // The first reader is the asker on behalf of the group. Whatever else in the answer comes to
      // depend on the asker has to become part of the grouping too, or the others would read what
      // was meant for the first.
      const [info] = readers[0] ? onlineInfosOf(service, [uid], readers[0].uid, language) : [];
      // Skips a group without readers, and a uid for which no profile was found.
      if (!info) continue;
      service.pushToUsers(
        readers.map((reader) => reader.uid),
        OnlinePushSchema,
        { timestamp: BigInt(service.now()), event: { case: 'onlineEvent', value: info } },
      );
    }
  }
}

/** Tells those who like a room, and have the app open, that somebody is there again, or that nobody is any more. */
export function tellFavourite(service: Service, roomId: bigint, isLive: boolean): void {
  // Blocks are judged against the owner of the room, not against whoever came or went.
  const readers = service.database
    .all<{ uid: bigint; language: string }>(
      `SELECT uid, language FROM room_favourite JOIN profile USING (uid)
       WHERE room_id = ?1 AND uid NOT IN (SELECT other FROM apart WHERE apart.uid = (SELECT owner_uid FROM room WHERE id = ?1))`,
      [roomId],
    )
    .filter(({ uid }) => service.isConnected(uid));
  // With no readers this is 0 and the room is never looked up; a room that is gone gives
  // undefined. Both end here.
  const room = readers.length && service.database.get<Room>('SELECT * FROM room WHERE id = ?', [roomId]);
  if (!room) return;
  const timestamp = BigInt(service.now());
  for (const language of new Set(readers.map((reader) => reader.language))) {
    const people = readers.flatMap((reader) => (reader.language === language ? reader.uid : []));
    const value = roomOnline(service, room, timestamp, language);
    // A room that has emptied is sent with its channel alone, without tab, time or owner.
    const event = isLive
      ? ({ case: 'channelOnline', value } as const)
      : ({ case: 'channelOffline', value: { channel: value.channel } } as const);
    service.pushToUsers(people, OnlinePushSchema, { timestamp, event });
  }
}

/** Somebody has opened the app: whoever follows them sees it at once. */
export function cameOnline(service: Service, uid: bigint): void {
  // Stored before the news goes out, since `onlineInfosOf` falls back on this time for somebody
  // who is neither connected nor in a room.
  service.database.run('UPDATE profile SET last_online_at = ? WHERE uid = ?', [service.now(), uid]);
  tellWhereabouts(service, uid);
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  // For a uid without a profile the list is empty, so `online` stays unset and no error is raised.
  router.rpc(Online.method.getOnlineInfo, ({ uid }, context) => ({
    online: onlineInfosOf(service, [uid], callerOf(context), languageOf(context))[0],
  }));
  // Uids beyond the first 200 are dropped without a word, so a caller with more has to split them.
  router.rpc(Online.method.batchGetOnlineInfo, ({ uidList }, context) => ({
    onlineList: onlineInfosOf(service, uidList.slice(0, MOST), callerOf(context), languageOf(context)),
  }));

  router.rpc(Online.method.getOnlineFriends, ({ type, onlineOption, sort, excludeChannel, relationOption }, context) => {
    const uid = callerOf(context);
    const leftOut = relationOption?.typeList ?? [];
    // Recent people are those who wrote to the caller, the newest message first; whom the caller
    // merely wrote to is not among them. The limit applies before the filters below, so fewer than
    // 200 may come back although more would match.
    const ids =
      type === GetOnlineFriendsType.QUERY_RECENT
        ? database.all<{ uid: bigint }>(
            `SELECT sender AS uid FROM message WHERE receiver = ?1 AND sender_kind = 1 AND receiver_kind = 1
               AND sender NOT IN (SELECT other FROM apart WHERE uid = ?1)
             GROUP BY sender ORDER BY max(id) DESC LIMIT ?2`,
            [uid, MOST],
          )
        : database.all<{ uid: bigint }>(
            `SELECT target AS uid FROM follow WHERE uid = ?1 AND NOT ended ${type === GetOnlineFriendsType.QUERY_FRIEND ? `AND ${areFriends}` : ''}
             ORDER BY since DESC LIMIT ?2`,
            [uid, MOST],
          );
    // Each option only takes people away, and an option that isn't set lets everybody pass.
    // Somebody without a visible room is compared as channel 0. `follows` is reached only if the
    // caller leaves out those they follow.
    const isWanted = (info: OnlineInfo) =>
      (onlineOption?.type !== OnlineOptionType.ONLINE || info.isOnline) &&
      (onlineOption?.type !== OnlineOptionType.OFFLINE || !info.isOnline) &&
      !(leftOut.includes(TypeList.WITHOUT_FRIEND) && info.isFriend) &&
      !(leftOut.includes(TypeList.WITHOUT_FOLLOWING) && follows(service, uid, info.uid!)) &&
      !excludeChannel.includes(info.channelOnline?.channel?.channelId ?? 0n);
    const found = onlineInfosOf(
      service,
      ids.map((row) => row.uid),
      uid,
      languageOf(context),
    ).filter(isWanted);
    const inRoomFirst = sort === GetOnlineFriendsSort.IN_ROOM_ONLINE_LAST_TIME_DESC;
    // With the room sort, somebody in a visible room ranks 2, somebody online elsewhere 1 and
    // somebody offline 0. With any other sort the first two tie at 1, and time and closeness
    // decide between them.
    const rank = (info: OnlineInfo) => (inRoomFirst && info.channelOnline ? 2 : Number(info.isOnline));
    const close = intimaciesOf(
      service,
      uid,
      found.map((info) => info.uid!),
    );
    // Whoever has no entry in `close` counts as 0 and comes last among equals.
    const closeness = (info: OnlineInfo) => close.get(info.uid!)?.score ?? 0;
    const since = (info: OnlineInfo) => Number(info.lastTime ?? 0n);
    // Whoever is online is so right now: among them the closest come first.
    return { onlineList: found.sort((a, b) => rank(b) - rank(a) || since(b) - since(a) || closeness(b) - closeness(a)) };
  });

  router.rpc(Online.method.getOnlineFavorChannels, ({ sort }, context) => {
    // The inner join on `presence` drops rooms with nobody in them, and grouping folds several
    // guests into one row with the latest arrival. The sort column can't be a bound parameter, so
    // it is picked from two fixed words and no text of the request gets into the SQL.
    const rooms = database.all<Room & { latest: bigint }>(
      `SELECT room.*, max(entered_at) AS latest FROM room_favourite JOIN room ON room.id = room_favourite.room_id
       JOIN presence ON presence.room_id = room.id
       WHERE room_favourite.uid = ?1 AND owner_uid NOT IN (SELECT other FROM apart WHERE apart.uid = ?1) GROUP BY room.id
       ORDER BY ${sort === GetOnlineFavorChannelsSort.ONLINE_LAST_TIME_DESC ? 'latest' : 'added_at'} DESC LIMIT ${MOST}`,
      [callerOf(context)],
    );
    return { channelOnlineList: rooms.map((room) => roomOnline(service, room, room.latest, languageOf(context))) };
  });
}
