/*
 * Turns room ids into the records that room lists show to one reader. Three queries fetch the
 * rooms, the people present and the reader's friends for the whole list at once; profiles,
 * standings and programmes follow in bulk too, and the last step joins them in memory by room or
 * person. Ids without a room drop out. Those present are read from in_sight for the reader, while
 * the counts come from presence and seat, so a count can be higher than the number of people
 * shown.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { LanguageCode } from '#l10n/languageNames';
import { ActiveState } from '#proto/core/enums_pb';
import { SpecialFlag, TopChannelType, type TopicChannelItemSchema } from '#proto/topic_channel/room_pb';
import { GameTagType } from '#proto/topic_channel/tab_pb';
import type { Service } from '#server/base/service';
import { countryOf } from '#server/configuration/countries';
import { gameTagsOf } from '#server/configuration/secondaryTabs';
import { tabInfoOf } from '#server/configuration/tabRecords';
import { roomTabOf } from '#server/configuration/tabs';
import { coverUrl } from '#server/pictures/pictures';
import { userInfosOf } from '#server/profile/people';
import { standingsOf } from '#server/profile/standing';
import { programmesOf } from '#server/room/media/programmes';
import { MATCH_MS } from '#server/room/outsideGame/outsideGame';
import type { Room } from '#server/room/rooms';

export type RoomItem = MessageInitShape<typeof TopicChannelItemSchema>;
/**
 * A room row with what the first query works out for it. Counts and truth values arrive as bigint,
 * so 0n stands for false.
 */
interface ListedRoom extends Room {
  people: bigint;
  seats: bigint;
  /** Of the seats, also by people whom the reader can't see */
  taken: bigint;
  favourite: bigint;
  entered_at: bigint | null;
  /** Of the room's game: null while nobody has joined */
  is_played: bigint | null;
  /** PKs that go on: of its seats, and against another room */
  contests: bigint;
  battles: bigint;
  /** How strong its owner is in the game that counts it */
  power: bigint | null;
}
interface Present {
  room_id: bigint;
  uid: bigint;
  /** Of their seat */
  number: bigint | null;
}

/** Of those who only listen, so many show their face at most. */
const FACES = 12;

/** Nobody looks for more players than there are free seats. */
function stillWanted<Tag extends { type?: GameTagType; name: string }>(tag: Tag, free: bigint): Tag[] {
  // With 5 seats and 3 taken, free is 2n: a tag '+3' becomes '+2', '+1' stays as it is, and with
  // no free seat the tag goes. The type is asked first because BigInt throws on a name that is no
  // number.
  if (tag.type !== GameTagType.GAME_TAG_PLAYERS_NUM || BigInt(tag.name) <= free) return [tag];
  return free > 0n ? [{ ...tag, name: `+${free}` }] : [];
}

/** Lies around the rooms of people with a VIP rank. */
const vipFrame = coverUrl('crown', ['FFE38A', 'F0A01E'], 'frame');

/** Rooms as the app's lists show them to one person, in the order of their ids. */
export function roomItemsOf(service: Service, ids: readonly bigint[], uid: bigint, language: LanguageCode): RoomItem[] {
  const { database } = service;
  const wanted = `[${ids.join()}]`;
  // The value of is_played has three outcomes: 1 for a game started within MATCH_MS with somebody
  // seated, or for a game_set that has players and a state; 0 for one with players but no state;
  // null without either. For taken, count(uid) leaves out the empty seats, whose uid is NULL.
  const rooms = database.all<ListedRoom>(
    `SELECT room.*,
       (SELECT count(*) FROM presence WHERE room_id = room.id) AS people,
       (SELECT count(*) FROM seat WHERE room_id = room.id) AS seats,
       (SELECT count(uid) FROM seat WHERE room_id = room.id) AS taken,
       EXISTS (SELECT 1 FROM room_favourite WHERE room_id = room.id AND uid = ?2) AS favourite,
       iif(game_started_at > ?3 AND EXISTS (SELECT 1 FROM seat WHERE room_id = room.id AND uid NOT NULL), 1,
         (SELECT state IS NOT NULL FROM game_set WHERE room_id = room.id AND players != '[]')) AS is_played,
       (SELECT count(*) FROM room_pk WHERE room_id = room.id AND other_room_id IS NULL AND NOT is_over) AS contests,
       (SELECT count(*) FROM room_pk WHERE room.id IN (room_id, other_room_id) AND other_room_id NOT NULL AND NOT is_over) AS battles,
       (SELECT record ->> '$.power' FROM person_tags WHERE uid = owner_uid AND record IS NOT NULL AND record ->> '$.isUnproven' IS NULL) AS power,
       (SELECT visited_at FROM room_visit WHERE room_id = room.id AND uid = ?2) AS entered_at
     FROM json_each(?1) AS wanted JOIN room ON room.id = wanted.value ORDER BY wanted.key`,
    [wanted, uid, service.now() - MATCH_MS],
  );
  // Seated people come first in the ranking and are kept whatever their place; listeners need a
  // place of 12 or less. So 9 seated leave room for 3 listeners, and 12 seated for none.
  const present = database.all<Present>(
    `SELECT room_id, uid, number FROM (
       SELECT *, row_number() OVER (PARTITION BY room_id ORDER BY number IS NULL, number, entered_at) AS place
       FROM in_sight WHERE reader = ?2 AND room_id IN (SELECT value FROM json_each(?1))
     ) WHERE number NOT NULL OR place <= ?3 ORDER BY place`,
    [wanted, uid, FACES],
  );
  const seated = present.flatMap(({ number, ...person }) => (number === null ? [] : { ...person, number }));
  // A friend is somebody with a follow in both directions, neither of them ended.
  const friends = database.all<{ room_id: bigint; uid: bigint }>(
    `SELECT room_id, there.uid FROM in_sight AS there
     JOIN follow AS mine ON mine.uid = ?2 AND mine.target = there.uid AND NOT mine.ended
     JOIN follow AS theirs ON theirs.uid = there.uid AND theirs.target = ?2 AND NOT theirs.ended
     WHERE reader = ?2 AND room_id IN (SELECT value FROM json_each(?1)) ORDER BY entered_at`,
    [wanted, uid],
  );
  // Somebody may own one room and sit in another; the Set has them looked up once.
  const known = userInfosOf(service, [...new Set([...rooms.map((room) => room.owner_uid), ...seated.map((seat) => seat.uid)])]);
  const people = new Map(known.map((person) => [person.uid, person]));
  const standings = standingsOf(
    service,
    rooms.map((room) => room.owner_uid),
  );

  // A room without a programme adds nothing to its record, as spreading undefined is allowed.
  const programmes = programmesOf(service, ids);

  return rooms.map((room) => {
    const tab = roomTabOf(room.tab_id);
    // Filtering keeps the order of the queries: seats by number, friends by when they entered.
    const shown = seated.filter((seat) => seat.room_id === room.id);
    const friendsUid = friends.filter((friend) => friend.room_id === room.id).map((friend) => friend.uid);
    const owner = people.get(room.owner_uid);
    const activeState = room.people ? ActiveState.ACTIVE_STATE_ACTIVE : ActiveState.ACTIVE_STATE_SLEEPING;
    const gameState = room.is_played ? ActiveState.ACTIVE_STATE_PLAYING : ActiveState.ACTIVE_STATE_PUBLISHING;
    // Null must be told from 0n here: with 0n players have joined and the game shows as
    // PUBLISHING, while null adds no game state at all.
    const isGameOn = room.people > 0 && room.is_played !== null;
    const secondaryTabIds: number[] = JSON.parse(room.secondary_tab_ids);
    // What a locked room is about is for those who have been let in.
    const isKnown = !room.password || room.owner_uid === uid || room.entered_at !== null;
    // A locked room hides slogan and topic from people other than its owner who have no visit on
    // record; name and tags remain. For hotValue a seated person weighs more: 30 people, 8 of them
    // on seats, give 3000 + 400 = 3400. Visits are kept in milliseconds, which enterTs cuts to
    // whole seconds, with 0n for no visit. In topChannelType a friend's presence outranks a
    // favourite.
    return {
      channelInfo: {
        channelId: room.id,
        displayId: room.display_id,
        name: room.name,
        slogan: isKnown ? room.slogan : '',
        topic: isKnown ? room.topic : '',
        channelType: Number(room.type),
        specialFlag: SpecialFlag.NORMAL,
        secondaryTabIds,
        gameTagList: gameTagsOf(secondaryTabIds, language).flatMap((tag) => stillWanted(tag, room.seats - room.taken)),
        personCount: Number(room.people),
        micCount: Number(room.seats),
        onMicCount: Number(room.taken),
        onMicUsers: shown.map((seat) => ({ uid: seat.uid, micId: Number(seat.number), gender: Number(people.get(seat.uid)?.gender ?? 0) })),
        memberUids: present.filter((person) => person.room_id === room.id).map((person) => person.uid),
        isFavor: Boolean(room.favourite),
        power: room.power ? `${room.power}` : '',
        activeState,
        isPkNow: room.contests + room.battles > 0,
        isInChannelPkNow: room.contests > 0,
        activeStateList: isGameOn ? [activeState, gameState] : [activeState],
      },
      tabInfo: tab && tabInfoOf(tab, language),
      ownerInfo: {
        uid: room.owner_uid,
        country: owner?.country,
        countryFlag: countryOf(owner?.country ?? '', language)?.flag,
        userInfo: owner,
      },
      hotValue: room.people * 100n + room.taken * 50n,
      avatarObjectKey: room.avatar_key,
      ...programmes.get(room.id),
      channelDecoration: standings.get(room.owner_uid)?.vipLevel ? { resourceUrl: vipFrame } : undefined,
      enterTs: (room.entered_at ?? 0n) / 1000n,
      topChannelType: friendsUid.length
        ? TopChannelType.TOP_CHANNEL_TYPE_FRIENDS
        : room.favourite
          ? TopChannelType.TOP_CHANNEL_TYPE_FAVOR
          : TopChannelType.TOP_CHANNEL_TYPE_UNDEFINED,
      friendsUid,
    };
  });
}
