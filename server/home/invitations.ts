/*
 * Asks people who stay at home into rooms. The configuration says when to ask, and the two picks
 * find somebody on a seat whom the caller may follow there. Both rank rooms first, hand the ids to
 * SQL as a JSON array, and take a single row from the seats in them. They weigh differently: an
 * invitation goes by the room before the person, a companion by the person before the room.
 */
import { TabType } from '#proto/core/enums_pb';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { PickType } from '#proto/topic_channel/quick_match_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { roomTabOf } from '#server/configuration/tabs';
import { userInfoOf } from '#server/profile/people';
import { isFollowable } from '#server/profile/privacy';
import { gameOf } from '#server/profile/tagCollections';
import { tagCollectionsOf } from '#server/profile/tags';
import { roomOf } from '#server/room/rooms';
import { chooseRooms } from './chooseRooms';
import { roomsToMatch } from './quickMatch';
import { roomItemsOf } from './roomItems';

/** When whoever stays at home is asked into a room: after so many seconds, for so many. The day's first comes soonest. */
const slots = [
  { tabId: 102, popDelayTs: 60, closePopTs: 15 },
  { tabId: 103, popDelayTs: 300, closePopTs: 15 },
  { tabId: 201, popDelayTs: 900, closePopTs: 15 },
];
/** Whoever knows the place is asked less. */
const SLOTS_LATER = 2;

/**
 * Other types count as party, and so does undefined, which comes from a request without a known
 * tab.
 */
const pickTypeOf = (type: TabType | undefined) =>
  type === TabType.TEAM_GAME
    ? PickType.PICK_TYPE_GAME
    : type === TabType.MINI_GAME
      ? PickType.PICK_TYPE_MINI_GAME
      : PickType.PICK_TYPE_PARTY;

export function routes(router: Router, service: Service) {
  const { database } = service;

  // New users get all three slots, others the first two, after 60 and 300 seconds.
  router.rpc(TopicChannel.method.getRecommendChannelConfig, ({ isNewUser }) => ({
    configs: isNewUser ? slots : slots.slice(0, SLOTS_LATER),
  }));

  // Somebody on a seat whom one may follow asks the person in: the owner, if they are there.
  router.rpc(TopicChannel.method.pickRecommendChannel, ({ tabId }, context) => {
    const [uid, language] = [callerOf(context), languageOf(context)];
    // A tabId of 0 names no tab and gives an empty list instead of a search for tab 0.
    const rooms = roomsToMatch(service, uid, { tabs: tabId ? [tabId] : [], language });
    // The better room wins first, since wanted.key is its place in rooms. Within it the owner
    // comes before the guests, then the lowest seat number: with guests on seats 1 and 2 and the
    // owner on 5, the owner asks; without the owner, it is seat 1. The reader is ?1 and the rooms
    // are ?2, in the order of the values below.
    const host = database.get<{ uid: bigint; id: bigint }>(
      `SELECT uid, room_id AS id FROM json_each(?2) AS wanted JOIN in_sight ON room_id = wanted.value
       WHERE reader = ?1 AND number NOT NULL AND ${isFollowable('in_sight.uid', '?1')}
       ORDER BY wanted.key, uid = (SELECT owner_uid FROM room WHERE id = room_id) DESC, number LIMIT 1`,
      [uid, `[${rooms.join()}]`],
    );
    // Nobody suitable is an ordinary outcome and gives an empty answer, not an error.
    if (!host) return {};
    const { id } = host;
    const [room] = roomItemsOf(service, [id], uid, language);
    // The host's tags are picked for the game of the room found, and stay undefined if the host
    // has none for it.
    const game = gameOf(roomOf(service, id));
    // The slogan serves as the invitation, and the room's name steps in when there is none.
    const { name, slogan, onMicUsers, micCount, onMicCount } = room!.channelInfo!;
    return {
      channelId: id,
      userInfo: userInfoOf(service, host.uid),
      tags: tagCollectionsOf(service, host.uid, language).gameTags.find((tags) => tags.id === game),
      inviteTip: slogan || name,
      onMicUsers,
      micCount,
      onMicCount,
      showMicCount: micCount,
      bgUrl: room!.tabInfo?.channelBackgroundUrl,
      pickType: pickTypeOf(roomTabOf(tabId)?.type),
      tabInfo: room!.tabInfo,
    };
  });

  // A companion whom others praise, who talks in an open room now and isn't known yet.
  router.rpc(Anchor.method.pickProUser, (_request, context) => {
    const [uid, language] = [callerOf(context), languageOf(context)];
    // The number of evaluated orders outweighs the room: somebody with five in the third room
    // comes before somebody with two in the first. The place of the room only decides between
    // equals. Whoever the caller follows is left out, unless that follow has ended.
    const found = database.get<{ uid: bigint; room_id: bigint; number: bigint }>(
      `SELECT seat.uid, room_id, number FROM json_each(?1) AS wanted JOIN seat ON seat.room_id = wanted.value
       WHERE seat.uid <> ?2 AND ${isFollowable('seat.uid', '?2')} AND EXISTS (SELECT 1 FROM companion_skill WHERE companion_skill.uid = seat.uid)
         AND NOT EXISTS (SELECT 1 FROM follow WHERE follow.uid = ?2 AND target = seat.uid AND NOT ended)
         AND seat.uid NOT IN (SELECT other FROM apart WHERE uid = ?2)
       ORDER BY (SELECT count(*) FROM companion_order WHERE companion_uid = seat.uid AND evaluated_at NOT NULL) DESC, wanted.key LIMIT 1`,
      [`[${chooseRooms(service, uid, { language }).join()}]`, uid],
    );
    if (!found) return {};
    // A profile without a gender is sent as 0, since BigInt would throw on undefined.
    const { nickname, gender = 0 } = userInfoOf(service, found.uid);
    const { gameTags } = tagCollectionsOf(service, found.uid, language);
    return {
      uid: found.uid,
      nickname,
      gender: BigInt(gender),
      channelId: found.room_id,
      micId: Number(found.number),
      tags: gameTags,
      tagName: gameTags.map(({ localizedName = '' }) => localizedName),
    };
  });
}
