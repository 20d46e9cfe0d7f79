/*
 * Brings people of the world into the games of guests. One function finds a published room with
 * its owner seated and a seat free, then lets one fitting person enter, sit down and speak; the
 * other finds a guest and a person of the world who have long sat together, and has the guest
 * praised. Both read everything from the database at each call and handle at most one room or
 * pair, so the pace depends on how often they are called.
 */
import { MicMode } from '#proto/core/enums_pb';
import { WellKnownType } from '#proto/core/tags/tags_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { isMatch } from '#server/home/quickMatch';
import { gameOf } from '#server/profile/tagCollections';
import { tagCollectionsOf } from '#server/profile/tags';
import { talkIn } from '#server/world/talk';
import { sitDown } from '#server/world/world';
import { sayInRoom } from '../chat';
import { isWelcome } from '../life/welcome';
import { phraseIds, praise } from '../praise';
import { enterRoom } from '../presence';
import { type Room, roomOf } from '../rooms';

/** How others find somebody of the world in the room's game. */
function identityOf(service: Service, room: Room, uid: bigint): string {
  // Without a tag for the room's game, or without a filled section in it, the result is an empty
  // string, which makes the caller say a plain sentence instead.
  const game = tagCollectionsOf(service, uid).gameTags.find(({ id }) => id === gameOf(room));
  const section = game?.sections?.find(({ id, wellKnownType }) => id === 'game_nickname' || wellKnownType === WellKnownType.GAME_ID);
  return section?.textInput?.value ?? '';
}

/** So many are asked which rank they have, until one fits. */
const ASKED = 30;

/** Whoever calls for a team is heard: somebody of the world with a wanted rank comes, sits down, and tells how to be found in the game. */
export function joinTeams(service: Service, random: Random): void {
  // The room must have an unexpired publication, no password, an owner who is a guest and sits in
  // it, and at least one seat without a uid.
  const calling = service.database.get<{ id: bigint; language: string }>(
    `SELECT room.id, language FROM room_publication JOIN room ON room.id = room_id JOIN profile ON uid = owner_uid
     WHERE until > ? AND mic_mode = ? AND password = '' AND owner_uid NOT IN (SELECT uid FROM world_person)
       AND owner_uid IN (SELECT uid FROM seat WHERE room_id = room.id)
       AND EXISTS (SELECT 1 FROM seat WHERE room_id = room.id AND uid IS NULL)`,
    [service.now(), MicMode.HIGH_AUDIO_QUALITY_MODE],
  );
  // Rolled only when some room is calling: about one call in four then goes on.
  if (!calling || !random.chance(0.25)) return;
  const room = roomOf(service, calling.id);
  // The inner "uid NOT NULL" matters: a single NULL from a free seat would make NOT IN match
  // nobody. IS NOT also keeps those who are in no room, and they come first, then those who speak
  // the room's language, then chance decides.
  const players = service.database.all<{ uid: bigint; language: string }>(
    `SELECT uid, world_person.language FROM world_person LEFT JOIN presence USING (uid)
     WHERE uid NOT IN (SELECT uid FROM seat WHERE uid NOT NULL) AND uid NOT IN (SELECT owner_uid FROM room) AND presence.room_id IS NOT ?1
       AND ${isWelcome('world_person.uid')}
     ORDER BY presence.room_id IS NULL DESC, world_person.language = ?3 DESC, random() LIMIT ?4`,
    [calling.id, service.now(), calling.language, ASKED],
  );
  // Takes the first fit in the order of the query. If none of those asked fits, nobody comes this
  // time.
  const player = players.find(({ uid }) => isMatch(service, uid, room));
  if (!player) return;
  enterRoom(service, room, player.uid);
  sitDown(service, room.id, player.uid);
  const copyString = identityOf(service, room, player.uid);
  sayInRoom(
    service,
    room.id,
    player.uid,
    copyString
      ? { content: { case: 'gameId', value: { copyString } } }
      : { content: { case: 'text', value: { message: random.pick(talkIn(player.language).accepts) } } },
  );
}

/**
 * Seconds, like the since of a seat, which is why the clock is divided by 1000 below.
 */
const LONG_GAME_SECONDS = 15 * 60;

/** After a long game, people of the world say what they liked about those they have played with. */
export function praiseTeammates(service: Service, random: Random): void {
  // The later of the two arrivals counts. At 10,000 s the limit is 9,100: seats taken at 8,000 and
  // 9,500 don't qualify yet, those at 8,000 and 9,000 do. "own" is the guest to be praised,
  // "their" the person of the world who praises.
  const pair = service.database.get<{ uid: bigint; by_uid: bigint; room_id: bigint }>(
    `SELECT own.uid, their.uid AS by_uid, own.room_id FROM seat AS own
     JOIN room ON room.id = own.room_id AND mic_mode = ?2 JOIN seat AS their USING (room_id) JOIN world_person ON world_person.uid = their.uid
     WHERE own.uid NOT IN (SELECT uid FROM world_person) AND max(own.since, their.since) < ?1
     ORDER BY random() LIMIT 1`,
    [Math.floor(service.now() / 1000) - LONG_GAME_SECONDS, MicMode.HIGH_AUDIO_QUALITY_MODE],
  );
  if (pair) praise(service, pair.by_uid, pair.uid, pair.room_id, [random.pick(phraseIds)]);
}
