/*
 * Finds players to meet: people seated in open rooms for team games who have told how they play.
 * gamersFor gathers and filters them in order, and recommended turns a slice of that list into
 * cards. The entrance puts players of the reader's own games first, while the full list applies
 * the filters from filtersIn and is read page by page. Filter ids tie the two halves together:
 * what filtersIn and the game list hand out is what gamersFor looks for in filterIds.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { LanguageCode } from '#l10n/languageNames';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { type HomePageRoomFilterSchema, HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named, spokenIn } from '#server/configuration/names';
import { roomTabs } from '#server/configuration/tabs';
import { reasonsFor } from '#server/contacts/reasons';
import { peopleByUid } from '#server/profile/people';
import { isFollowable } from '#server/profile/privacy';
import { collections, gameOf, tagId } from '#server/profile/tagCollections';
import { tagCollectionsOf } from '#server/profile/tags';
import { praisesOf } from '#server/room/praise';
import { chooseRooms } from './chooseRooms';
import { unlimited } from './gameTabs';
import { roomItemsOf } from './roomItems';

type Filter = MessageInitShape<typeof HomePageRoomFilterSchema>;

/**
 * Used when the request names no limit, that is 0.
 */
const PER_PAGE = 20;
const AT_ENTRANCE = 12;
/**
 * Bounds the cursor too, since that spells out the uid of everybody left.
 */
const LONGEST_LIST = 500;
const MOST_WISHES = 3;
/** What players can be chosen by beside their gender: questions of the game that most play. */
const asked = ['rank', 'lane', 'role'];
/**
 * The keys are the option ids in filtersIn, the values what the profile column holds. They are
 * bigints because the rows are: includes would not find 1n in a list with 1.
 */
const genders = { male: 1n, female: 2n } as const;

const games = roomTabs.filter((tab) => tab.group === 'team');

/**
 * One row of the query in gamersFor: tab_id is the room's, and chosen is JSON text that maps
 * questions to the ids of the chosen tags.
 */
interface Gamer {
  uid: bigint;
  room_id: bigint;
  tab_id: bigint;
  gender: bigint;
  chosen: string;
}

/** Who sits in an open room for a game, lets the reader come after them, and tells how they play it: those who speak the reader's language first, then those in the best rooms. */
function gamersFor(service: Service, uid: bigint, language: LanguageCode, filterIds: readonly string[] = []): Gamer[] {
  // Ids of other filters match no game here. If no game is named, all of them are searched.
  const tabs = games.filter(({ id }) => filterIds.includes(`${id}`));
  const rooms = chooseRooms(service, uid, { tabs: (tabs.length ? tabs : games).map(({ id }) => id), language });
  // The key of json_each is the place in the array, so ordering by wanted.key keeps the ranking of
  // chooseRooms: rooms 7 and 3 become "[7,3]" with keys 0 and 1. The language matches whole or
  // before a hyphen, so "pt" takes in "pt-BR". Because of the join with person_tags, whoever has
  // stored no tags is left out.
  const seated = service.database.all<Gamer & { collection: string }>(
    `SELECT seat.uid, seat.room_id, tab_id, gender, collection, chosen
     FROM json_each(?1) AS wanted JOIN seat ON seat.room_id = wanted.value JOIN room ON room.id = seat.room_id
     JOIN profile ON profile.uid = seat.uid JOIN person_tags ON person_tags.uid = seat.uid
     WHERE seat.uid <> ?2
       AND seat.uid NOT IN (SELECT other FROM apart WHERE uid = ?2) AND ${isFollowable('seat.uid', '?2')}
     ORDER BY profile.language = ?3 OR profile.language LIKE ?3 || '-%' DESC, wanted.key, seat.number`,
    [`[${rooms.join()}]`, uid, spokenIn(language)],
  );
  const wishedGenders: bigint[] = Object.entries(genders).flatMap(([id, gender]) => (filterIds.includes(id) ? gender : []));
  // Groups the wished tags by question and drops questions without a wish, so those restrict
  // nobody.
  const wishes = asked.map((question) => filterIds.filter((id) => id.startsWith(`${question}_`))).filter((ids) => ids.length);
  // The query doesn't match tags to the room's game, so rows about other games go here. Somebody
  // seated in a room for one game who has only described another isn't listed.
  return seated
    .filter((gamer) => gamer.collection === gameOf(gamer))
    .filter(({ gender }) => !wishedGenders.length || wishedGenders.includes(gender))
    .filter(({ chosen }) => {
      const told = Object.values(JSON.parse(chosen) as Record<string, string[]>).flat();
      // Within a question one match is enough, but each question with a wish needs one: two ranks
      // and one lane ask for either rank together with that lane.
      return wishes.every((ids) => ids.some((id) => told.includes(id)));
    })
    .slice(0, LONGEST_LIST);
}

/**
 * Keeps the order of gamers. Callers cut the list to a page first, because tagCollectionsOf runs
 * once for each person; the other lookups are made once for all of them.
 */
function recommended(service: Service, uid: bigint, language: LanguageCode, gamers: readonly Gamer[]) {
  // Several players may sit in one room, so its id is asked for once.
  const rooms = roomItemsOf(service, [...new Set(gamers.map(({ room_id }) => room_id))], uid, language);
  const uids = gamers.map((gamer) => gamer.uid);
  const people = peopleByUid(service, uids, (uid) => uid);
  const praises = new Map(praisesOf(service, uids, uid).map((praise) => [praise.userInfo.uid, praise]));
  const reasons = reasonsFor(service, uid, uids, language);
  return gamers.map((gamer) => {
    const room = rooms.find(({ channelInfo }) => channelInfo?.channelId === gamer.room_id);
    // Without an entry the comment summary stays undefined.
    const praise = praises.get(gamer.uid);
    return {
      userInfo: people.get(gamer.uid),
      channelInfo: room?.channelInfo,
      tabInfo: room?.tabInfo,
      tags: tagCollectionsOf(service, gamer.uid, language).gameTags.find(({ id }) => id === gameOf(gamer)),
      recommendReason: reasons.get(gamer.uid),
      commentSummary: praise && { summary: praise.summery, likeCount: praise.likeCount, commentCount: praise.commentCount },
    };
  });
}

function filtersIn(language: string): Filter[] {
  // Follows the order of the collection's questions, not that of asked.
  const questions = collections[0]!.questions.filter(({ id }) => asked.includes(id));
  const option = (id: string, name: string) => ({ id, name: named(name, language), flag: OptionFlag.DEFAULT });
  return [
    {
      name: named('Gender', language),
      selectType: SelectType.SINGLE,
      maxSelected: 1,
      optionList: [unlimited('gender', language), option('male', 'Male'), option('female', 'Female')],
    },
    ...questions.map(({ id, title, tags = [] }) => ({
      name: named(title, language),
      selectType: SelectType.MULTIPLE,
      maxSelected: MOST_WISHES,
      optionList: [unlimited(id, language), ...tags.map((tag) => option(tagId({ id }, tag), tag))],
    })),
  ];
}

export function routes(router: Router, service: Service) {
  // Beside one's friends at home: who plays what one plays oneself, and isn't known yet.
  router.rpc(TopicChannel.method.getChannelRecommendUserEntrance, (_request, context) => {
    const [uid, language] = [callerOf(context), languageOf(context)];
    const own = tagCollectionsOf(service, uid).gameTags.map(({ id }) => id);
    const known = service.database.all<{ target: bigint }>('SELECT target FROM follow WHERE uid = ? AND NOT ended', [uid]);
    const followed = new Set(known.map(({ target }) => target));
    // An ended follow doesn't count as knowing somebody, so such people can appear again.
    const strangers = gamersFor(service, uid, language).filter((gamer) => !followed.has(gamer.uid));
    const isMine = (gamer: Gamer) => own.includes(gameOf(gamer) ?? '');
    // Both halves keep the order of gamersFor. Sorting comes before the cut to AT_ENTRANCE: if A
    // and C play the reader's game and B doesn't, A, B, C becomes A, C, B.
    const sorted = [...strangers.filter(isMine), ...strangers.filter((gamer) => !isMine(gamer))];
    return { userList: recommended(service, uid, language, sorted.slice(0, AT_ENTRANCE)) };
  });

  router.rpc(TopicChannel.method.getChannelRecommendUserConfig, (_request, context) => {
    const language = languageOf(context);
    // The tab id as a string is the form that gamersFor compares with.
    const optionList = [unlimited('game', language), ...games.map(({ id, name }) => ({ id: `${id}`, name, flag: OptionFlag.DEFAULT }))];
    const byGame = { name: named('Games', language), selectType: SelectType.SINGLE, maxSelected: 1, optionList };
    return { tabList: { roomFilterList: [byGame] }, filterList: { roomFilterList: filtersIn(language) } };
  });

  // The cursor holds who is left, as in lists of rooms: people come and go all the time.
  router.rpc(TopicChannel.method.getChannelRecommendUserList, ({ filterIds, limit, loadMore }, context) => {
    const [uid, language] = [callerOf(context), languageOf(context)];
    // A limit of 0 gives 20 and one of 80 gives 50.
    const size = Math.min(limit || PER_PAGE, 50);
    // An absent or empty cursor has no digits, so match gives null and the list starts from the
    // beginning.
    const left = new TextDecoder().decode(loadMore).match(/\d{1,18}/g);
    const all = gamersFor(service, uid, language, filterIds);
    // The list is gathered anew and then narrowed to the cursor. Whoever has left their seat since
    // disappears, and whoever sat down later isn't added, so nobody already shown comes back.
    const gamers = left ? all.filter((gamer) => left.includes(`${gamer.uid}`)) : all;
    // With five players and a size of 2, the cursor names the last three.
    const rest = gamers.slice(size).map((gamer) => gamer.uid);
    return { userList: recommended(service, uid, language, gamers.slice(0, size)), loadMore: new TextEncoder().encode(rest.join()) };
  });
}
