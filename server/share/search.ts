/*
 * Answers the search over all kinds of things and the separate search for posts. In the first,
 * `find` builds one query for each kind from its own mode, and `matching` decides whether the
 * words are compared with the text or looked up in an index. The queries give rows or bare ids,
 * which other modules turn into what this caller may see. Agencies and translated topic names are
 * added on the first page only. The first search pages by offset, the second by a token of what
 * was already shown.
 */
import { hasText, spellings } from '#core/spellings';
import { GroupAttribute } from '#proto/group/enums_pb';
import { Search, SearchMode } from '#proto/search/search_pb';
import { Feeds, Sort } from '#proto/ugc/feeds/feeds_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { pageOfOthers, shownIn } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { named, namesWith } from '#server/configuration/names';
import { groupInfoOf } from '#server/groups/groupInfo';
import { groupOf } from '#server/groups/groups';
import { findAgency, roomsOfAgency } from '#server/home/agencies';
import { feedsOf } from '#server/posts/feeds';
import { postInfosOf } from '#server/posts/posts';
import { isReadable } from '#server/posts/sight';
import { userInfosOf } from '#server/profile/people';

/**
 * Taken when the request names no size or 0; a larger wish than MOST is cut down to it.
 */
const AS_A_RULE = 10;
const MOST = 50;
/** Among so many of the newest that have a word the best are chosen: half of all may have it. */
const MOST_COMPARED = 5000;
/** Texts are indexed by so many letters. */
const INDEXED = 3;

/**
 * A row of ROOMS: `people` is no column of the table but counted by that query.
 */
interface Room {
  id: bigint;
  display_id: bigint;
  name: string;
  owner_uid: bigint;
  people: bigint;
}
/**
 * Ends right after the table, so that a JOIN or a WHERE can be put behind it.
 */
const ROOMS = 'SELECT room.*, (SELECT count(*) FROM presence WHERE room_id = room.id) AS people FROM room';

/**
 * Leaves `people` out; the counts travel separately, in channelMembers.
 */
const roomInfoOf = ({ id, display_id, name, owner_uid }: Room) => ({
  channelId: id,
  displayId: display_id,
  name,
  ownerUid: owner_uid,
  roomPictureUrl: `/avatar/channel/${id}`,
});

/** The agency that is called so, or has this number, and its rooms */
function findAgencyRooms(service: Service, words: string) {
  // The ids of the rooms go into the query below as a JSON list. For [12,5] json_each gives the
  // keys 0 and 1, and ordering by them keeps the order of roomsOfAgency, which a plain IN would
  // lose.
  const clanInfo = findAgency(service, words);
  const rooms = clanInfo
    ? service.database.all<Room>(`${ROOMS} JOIN json_each(?) AS wanted ON wanted.value = room.id ORDER BY wanted.key`, [
        `[${roomsOfAgency(service, clanInfo.clanId).join()}]`,
      ])
    : [];
  return { clanInfo, rooms };
}

/** In SQL: whether a row has these words, and what the parameter that they stand in has to hold. `index` has the words of `name`. */
function matching(words: string, parameter: string, name: string, index?: string): [string, string] {
  // An index of three-letter pieces cannot find "ab", so short words are compared with the text
  // itself. Array.from counts whole characters, where `length` would count an emoji as two.
  if (!index || Array.from(words).length < INDEXED) return [hasText(name, parameter), spellings(words)];
  const found = `SELECT rowid FROM ${index} WHERE ${index} MATCH ${parameter} ORDER BY rowid DESC LIMIT ${MOST_COMPARED}`;
  // Within double quotes FTS5 takes the words as one phrase, so signs such as * or the word OR
  // have no special meaning. A quote inside is doubled: say "hi" becomes "say ""hi""".
  return [`id IN (${found})`, `"${words.replaceAll('"', '""')}"`];
}

/** Finds people, rooms, groups, topics and posts: by the number that people tell each other, or by a part of the name. */
export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Search.method.search, (request, context) => {
    const caller = callerOf(context);
    const words = request.keyword.trim();
    // LIMIT and OFFSET, in the order in which `find` binds them last. No limit gives [10, 0], a
    // limit of 200 gives [50, 0].
    const part = [Math.min(request.limit?.limit || AS_A_RULE, MOST), request.limit?.offset ?? 0];

    /** The rows that match. `number` and `name` are columns, `query` says which rows can be found at all; `index` has their words. */
    function find<Row = { id: bigint }>(
      mode: SearchMode,
      { query, values = [], number, name, index }: { query: string; values?: bigint[]; number?: string; name: string; index?: string },
    ): Row[] {
      const isExact = mode === SearchMode.MODE_EXACT_MATCH;
      // Nothing is asked of the database when this kind was not wanted, the keyword is blank, or
      // an exact search meets a kind without a number, as topics and posts are.
      if (!mode || !words || (isExact && !number)) return [];
      // With one value this is ?2. SQLite numbers a bare "?" one above the highest so far, so
      // LIMIT and OFFSET become ?3 and ?4 and the values keep their order. A number also lets the
      // condition use the parameter twice while it is bound once.
      const parameter = `?${values.length + 1}`;
      // The number is compared as text, so "0123" does not find 123.
      const [matches, sought] = isExact ? [`CAST(${number} AS TEXT) = ${parameter}`, words] : matching(words, parameter, name, index);
      // The condition is added with AND, so each query must already have a WHERE. The shortest
      // names come first, being closest to the keyword, and the id settles ties so that pages do
      // not overlap.
      return database.all<Row>(`${query} AND ${matches} ORDER BY length(${name}), id LIMIT ? OFFSET ?`, [...values, sought, ...part]);
    }

    // SQLite does not reorder a CROSS JOIN, so profile stays the outer loop, and its index on the
    // length of the nickname can serve the order.
    const people = find(request.userSearchMode, {
      // Whom the caller has blocked is found, to be let come near again.
      query: `SELECT uid AS id FROM profile CROSS JOIN account USING (uid)
        WHERE cancelled_at IS NULL AND ban_reason IS NULL AND uid NOT IN (SELECT uid FROM block WHERE target = ?)`,
      values: [caller],
      number: 'username',
      name: 'nickname',
      index: 'person_words',
    });
    // No index of words is named here, so a keyword of any length is compared with the room's name
    // itself.
    const rooms = find<Room>(request.channelSearchMode, {
      query: `${ROOMS}
        WHERE id NOT IN (SELECT room_id FROM room_unlisted) AND owner_uid NOT IN (SELECT uid FROM block WHERE target = ?)`,
      values: [caller],
      number: 'display_id',
      name: 'name',
    });
    // Groups with another attribute stay hidden even from somebody who types their whole number.
    const groups = find(request.groupSearchMode, {
      query: `SELECT id FROM chat_group WHERE NOT ended AND attribute = ${GroupAttribute.PUBLIC}`,
      number: 'display_id',
      name: 'name',
    });
    // "WHERE true" is there because `find` goes on with AND.
    const topics = find<{ id: bigint; name: string; posts: bigint }>(request.ugcTopicSearchMode, {
      query: 'SELECT id, name, posts FROM topic WHERE true',
      name: 'name',
    });
    // Those of the service are also found by what they are called in the reader's language.
    if (request.ugcTopicSearchMode === SearchMode.MODE_FUZZY_MATCH && words && !request.limit?.offset) {
      // namesWith gives the stored names that go with the reader's words, as "Coffee" for "коф" in
      // Russian. These rows come on top of those above, so the first page can hold up to twice the
      // limit.
      const called = database.all<(typeof topics)[number]>(
        'SELECT id, name, posts FROM topic WHERE name IN (SELECT value FROM json_each(?)) ORDER BY posts DESC LIMIT ?',
        [JSON.stringify(namesWith(words, languageOf(context))), part[0]!],
      );
      // A topic can be found by its stored name and by its translation; it is listed once.
      topics.push(...called.filter(({ id }) => !topics.some((topic) => topic.id === id)));
    }
    // `words` is the readable text of a post, and the shortest posts come first. Posts of people
    // who stand in `apart` with the caller are left out.
    const posts = find(request.ugcPostSearchMode, {
      query: 'SELECT id FROM post WHERE card_id IS NULL AND uid NOT IN (SELECT other FROM apart WHERE uid = ?)',
      values: [caller],
      name: 'words',
      index: 'post_words',
    });
    // Any mode for rooms will do, exact too. The agency comes with all its rooms at once, so later
    // pages would only repeat it.
    const isFirstPage = request.channelSearchMode && words && !request.limit?.offset;
    const agency = isFirstPage ? findAgencyRooms(service, words) : { clanInfo: undefined, rooms: [] };
    const idsOf = (rows: readonly { id: bigint }[]) => rows.map(({ id }) => id);

    // Each total counts the rows of this page, not everything that matches. channelMembers covers
    // the agency's rooms as well, and its counts are made numbers because the database gives them
    // as bigint.
    return {
      userSearchResults: { userSearchResults: userInfosOf(service, idsOf(people)), total: people.length },
      channelSearchResults: {
        channelSearchResults: rooms.map(roomInfoOf),
        total: rooms.length,
      },
      channelMembers: Object.fromEntries([...rooms, ...agency.rooms].map(({ id, people: count }) => [String(id), Number(count)])),
      clanResult: agency.clanInfo && { clanInfo: agency.clanInfo, channelList: agency.rooms.map(roomInfoOf) },
      groupSearchResult: {
        groupSearchResults: groups.map(({ id }) => groupInfoOf(service, groupOf(service, id), caller)),
        total: groups.length,
      },
      ugcTopicSearchResult: {
        ugcTopicSearchResults: topics.map(({ id, name, posts: postCount }) => ({ id, name: named(name, languageOf(context)), postCount })),
        total: topics.length,
      },
      ugcPostSearchResult: { ugcPostSearchResults: postInfosOf(service, idsOf(posts), caller), total: posts.length },
    };
  });

  router.rpc(Feeds.method.getByKeyword, ({ keyword, sortBy, loadMore }, context) => {
    const reader = callerOf(context);
    const size = Math.min(loadMore?.count || AS_A_RULE, MOST);
    // What the reader has been shown travels in the token. New likes change the order between two
    // pages, and an offset would then repeat or skip posts.
    const shown = shownIn(loadMore?.token);
    // A blank keyword gives no posts and no next page.
    if (!keyword.trim()) return {};
    // ?1 belongs to the reader, so the words are ?2 here.
    const [matches, sought] = matching(keyword.trim(), '?2', 'words', 'post_words');
    // Ends with a comma because "id DESC" follows; without likes the newest simply come first.
    const likes = sortBy === Sort.SORT_POPULAR ? '(SELECT count(*) FROM post_like WHERE post_id = post.id) DESC,' : '';
    // Asks for one row more than the page holds, 11 for a page of 10, so that it shows whether
    // anything is left.
    const found = database.all<{ id: bigint }>(
      `SELECT id FROM post WHERE card_id IS NULL AND ${isReadable} AND ${matches} AND id NOT IN (SELECT value FROM json_each(?4))
       ORDER BY ${likes} id DESC LIMIT ?3`,
      [reader, sought, size + 1, shown],
    );
    const { rows, loadMore: token } = pageOfOthers(found, size, shown, ({ id }) => id);
    const ids = rows.map(({ id }) => id);
    // An empty token means the end, and the app then gets no nextLoadMore. Otherwise the size goes
    // along, so the next page is as long as this one.
    return { feeds: feedsOf(service, ids, reader), nextLoadMore: token.length ? { token, count: size } : undefined };
  });
}
