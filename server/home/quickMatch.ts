/*
 * Finds a room for somebody who wants company now, or keeps their wish in memory until one opens.
 * A request goes through roomsToMatch, which narrows the chosen rooms to five at most, then
 * through understoodOf, and one of the rest is drawn at random. With nothing found, the wish goes
 * into a map by person, where endWaits searches for it again and pushes the room it finds. Nothing
 * here starts a timer, so waits move on only when endWaits is called.
 */
import {
  QuickMatchV2ReqMatchType as MatchType,
  type QuickMatchV2Req,
  QuickMatchV2RespResult as Result,
  TopicChannelNotifyMessageSchema,
} from '#proto/topic_channel/quick_match_pb';
import { GameTagFlag, GameTagType } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import type { Router, Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { gameTagsOf, secondaryTabSetsOf } from '#server/configuration/secondaryTabs';
import { roomTabOf } from '#server/configuration/tabs';
import { userInfoOf } from '#server/profile/people';
import { tagId } from '#server/profile/tagCollections';
import { standingOf } from '#server/profile/tags';
import { type Room, roomOf } from '#server/room/rooms';
import { type Choice, chooseRooms } from './chooseRooms';

const WAIT_MS = 15_000;
/** A match is one of the few best, so that not everybody lands in the same room. */
const FEW = 5;

/**
 * A wish, and the time in milliseconds on the clock of service.now after which it is given up.
 */
interface Wait {
  choice: Choice;
  until: number;
}
/**
 * Keyed by database, so two services in one process keep their waits apart, and a map can be
 * collected together with its database.
 */
const waits = new WeakMap<Service['database'], Map<bigint, Wait>>();

function waitsOf({ database }: Service): Map<bigint, Wait> {
  const known = waits.get(database) ?? new Map<bigint, Wait>();
  waits.set(database, known);
  return known;
}

/** What apps call rooms in which companions wait for orders. */
const HOST_ORDERS = 230_626;
const COMPANIONS = 107;

/**
 * A random match carries no wish for a kind of room. Otherwise tab 230626 is sought as 107, and
 * tabId 0 gives an empty list of tabs.
 */
const wishOf = ({ matchType, tabId, secondaryTabIds }: QuickMatchV2Req): Choice =>
  matchType === MatchType.RANDOM_MATCH
    ? {}
    : { tabs: tabId ? [tabId === HOST_ORDERS ? COMPANIONS : tabId] : [], secondaryTabs: secondaryTabIds };

/** Rooms that somebody can walk into and find a place: where they haven't just been, as long as there are others. */
export function roomsToMatch(service: Service, uid: bigint, choice: Choice): bigint[] {
  const ids = chooseRooms(service, uid, choice);
  // The ids are joined by hand because JSON.stringify throws on a bigint: 7n and 3n become [7,3],
  // and wanted.key keeps that order in the result. A visit counts as recent for ten minutes
  // (600,000 ms).
  const open = service.database.all<{ id: bigint; recent: bigint }>(
    `SELECT room.id, EXISTS (SELECT 1 FROM room_visit WHERE room_id = room.id AND uid = ?2 AND visited_at > ?3) AS recent
     FROM json_each(?1) AS wanted JOIN room ON room.id = wanted.value
     WHERE (EXISTS (SELECT 1 FROM seat WHERE room_id = room.id AND uid IS NULL)
         OR (SELECT COUNT(*) FROM seat WHERE room_id = room.id) = 1) -- a stage: the others listen until it is their turn
       AND NOT EXISTS (SELECT 1 FROM presence WHERE room_id = room.id AND uid = ?2)
     ORDER BY wanted.key`,
    [`[${ids.join()}]`, uid, service.now() - 600_000],
  );
  // Nobody is led into a room that would turn them away for their rank, nor are more looked at than are needed.
  function firstOf(rooms: readonly { id: bigint }[]): bigint[] {
    const found: bigint[] = [];
    for (const { id } of rooms) {
      if (isMatch(service, uid, roomOf(service, id))) found.push(id);
      if (found.length === FEW) break;
    }
    return found;
  }
  const fresh = firstOf(open.filter((room) => !room.recent));
  // When no room without a recent visit fits, the whole list is gone through again, recent ones
  // included.
  return fresh.length ? fresh : firstOf(open);
}

/** Those of the rooms whose language the person speaks, if there are any. */
function understoodOf({ database }: Service, rooms: readonly bigint[], language: string): readonly bigint[] {
  // A room counts as speaking the language in its owner's profile.
  const understood = database.all<{ id: bigint }>(
    'SELECT id FROM room JOIN profile ON uid = owner_uid WHERE id IN (SELECT value FROM json_each(?)) AND language = ?',
    [`[${rooms.join()}]`, spokenIn(language)],
  );
  // A preference and not a filter: of five rooms with two understood, those two remain; with none,
  // the five come back.
  return understood.length ? understood.map(({ id }) => id) : rooms;
}

/** Leads whoever waits into the first room that fits. */
export function endWaits(service: Service): void {
  const waiting = waitsOf(service);
  each(service, waiting, ([uid, { choice, until }]) => {
    const [channelId] = roomsToMatch(service, uid, choice);
    // Even an expired wait gets one last search before it goes. A wait that found its room is
    // deleted before the push, so it leads nobody twice.
    if (channelId || until < service.now()) waiting.delete(uid);
    if (channelId) service.pushToUser(uid, TopicChannelNotifyMessageSchema, { event: { case: 'quickMatch', value: { channelId } } });
  });
}

/** Rooms for lovers match people with somebody of the other sex; those for some ranks, whoever has one of them. */
export function isMatch(service: Service, uid: bigint, room: Room): boolean {
  const tags = gameTagsOf(JSON.parse(room.secondary_tab_ids));
  // A lover tag decides alone: the rank tags of such a room are not looked at.
  if (tags.some(({ flag }) => flag === GameTagFlag.FLAG_LOVER)) {
    return userInfoOf(service, uid).gender !== userInfoOf(service, room.owner_uid).gender;
  }
  const { rank } = standingOf(service, uid);
  const wanted = tags.filter(({ type }) => type === GameTagType.GAME_TAG_RANK).map(({ name }) => tagId({ id: 'rank' }, name));
  // Whoever has no rank matches, and so does everybody in a room without rank tags.
  return !rank || !wanted.length || wanted.includes(rank);
}

export function routes(router: Router, service: Service) {
  router.rpc(TopicChannel.method.quickMatchV2, (request, context) => {
    const uid = callerOf(context);
    const choice = { ...wishOf(request), language: languageOf(context) };
    // Language narrows the rooms already picked, so a sixth one in the right language isn't
    // considered.
    const best = understoodOf(service, roomsToMatch(service, uid, choice), languageOf(context));
    // An empty list gives best[0], which is undefined, and leads on to waiting.
    const channelId = best[Math.floor(Math.random() * best.length)];
    if (channelId) return { channelId, tabId: Number(roomOf(service, channelId).tab_id), result: Result.INTO_CHANNEL };
    // A second request replaces the first wait, as the map keeps one for each uid.
    waitsOf(service).set(uid, { choice, until: service.now() + WAIT_MS });
    return { tabId: request.tabId, result: Result.WAIT_FOR_PUSH, afterWaiting: Result.GUIDE_CREATE };
  });
  router.rpc(TopicChannel.method.cancelQuickMatchV2, (_request, context) => {
    waitsOf(service).delete(callerOf(context));
    return {};
  });

  router.rpc(TopicChannel.method.getQuickMatchConfig, ({ tabId }, context) => {
    const tab = roomTabOf(tabId);
    const uid = callerOf(context);
    const rooms = chooseRooms(service, uid, { tabs: tab ? [tab.id] : [] });
    // Up to nine people on seats, the latest first, taken from what in_sight holds for this
    // reader.
    const seated = service.database.all<{ uid: bigint }>(
      `SELECT uid FROM in_sight WHERE reader = ? AND room_id IN (SELECT value FROM json_each(?)) AND number NOT NULL
       ORDER BY since DESC LIMIT 9`,
      [uid, `[${rooms.join()}]`],
    );
    return {
      displayUidList: seated.map(({ uid }) => uid),
      secondaryInfo: { secondaryTabSet: tab ? secondaryTabSetsOf(tab, languageOf(context)) : [] },
    };
  });
  router.rpc(TopicChannel.method.checkRecommendChannelIsMatch, ({ channelId }, context) => ({
    isMatch: isMatch(service, callerOf(context), roomOf(service, channelId)),
  }));
}
