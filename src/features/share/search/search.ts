/*
 * Searches several kinds of things with one request and keeps the words looked for. A keyword of
 * digits is first asked for exactly, and a fuzzy request follows when that finds nothing; other
 * words go straight to the fuzzy one. foundIn turns either answer into the same lists, with empty
 * ones for what is absent. The history is separate: its callers add words themselves.
 */
import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { ownSearches } from '#core/store/userSettings';
import { hiddenPosts } from '#features/posts/feed/hiddenPosts';
import { keepPost, type Post } from '#features/posts/post';
import type { ChannelInfo } from '#proto/core/channel_pb';
import type { UserInfo } from '#proto/core/user_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { type ClanInfoDetail, Search, SearchMode, type SearchResponse } from '#proto/search/search_pb';
import type { TopicInfo } from '#proto/ugc/post_pb';

/**
 * SearchKind is derived from this list, which is also what a search asks for by default. A new
 * kind needs a list in Found, a mode in the request and a line in foundIn.
 */
export const kinds = ['topic', 'post', 'channel', 'user', 'group'] as const;
export type SearchKind = (typeof kinds)[number];

export interface FoundRoom extends Pick<ChannelInfo, 'channelId' | 'displayId' | 'name'> {
  readonly people: number;
}
/** A house that hosts work with, and its rooms */
export interface Agency {
  readonly info: ClanInfoDetail;
  readonly rooms: readonly FoundRoom[];
}
export interface Found {
  topic: readonly TopicInfo[];
  post: readonly Post[];
  channel: readonly FoundRoom[];
  user: readonly UserInfo[];
  group: readonly GroupInfo[];
  agency?: Agency | undefined;
}
const nothing: Found = { topic: [], post: [], channel: [], user: [], group: [] };

/** How many come at once, of each kind */
export const PAGE = 10;

/** Asks for what matches: numbers exactly where somebody or something has them, words anywhere in a name. */
export async function search(keyword: string, wanted: readonly SearchKind[] = kinds, offset = 0): Promise<Found> {
  const ask = (mode: SearchMode) => {
    // A kind that isn't wanted is still named in the request, but with the undefined mode: for
    // ['user', 'group'] that goes for rooms, topics and posts.
    const modeOf = (kind: SearchKind) => (wanted.includes(kind) ? mode : SearchMode.MODE_UNDEFINED);
    return unaryCall(Search.method.search, {
      keyword,
      limit: { offset, limit: PAGE },
      userSearchMode: modeOf('user'),
      channelSearchMode: modeOf('channel'),
      groupSearchMode: modeOf('group'),
      ugcTopicSearchMode: modeOf('topic'),
      ugcPostSearchMode: modeOf('post'),
    });
  };
  const isHidden = await hiddenPosts();
  const shown = (found: Found) => ({ ...found, post: found.post.filter((post) => !isHidden(post.peek().id)) });
  const isNumber = /^\d+$/.test(keyword);
  // An exact search that fails counts as one without results, so the fuzzy one still gets its
  // turn. If that fails too, the error reaches the caller.
  const exact = isNumber ? await ask(SearchMode.MODE_EXACT_MATCH).then(foundIn, () => nothing) : nothing;
  const isFound = exact.agency || kinds.some((kind) => exact[kind].length);
  return isFound ? exact : shown(foundIn(await ask(SearchMode.MODE_FUZZY_MATCH))); // names and posts may be numbers, too
}

function foundIn(answer: SearchResponse): Found {
  // Member counts come apart from the rooms, in a map whose keys are strings, hence the conversion
  // of the id. A room without an entry gets 0.
  const withPeople = (room: ChannelInfo): FoundRoom => ({ ...room, people: answer.channelMembers[String(room.channelId)] ?? 0 });
  const { clanInfo: info, channelList = [] } = answer.clanResult ?? {};
  return {
    topic: answer.ugcTopicSearchResult?.ugcTopicSearchResults ?? [],
    post: answer.ugcPostSearchResult?.ugcPostSearchResults.map(keepPost) ?? [],
    channel: answer.channelSearchResults?.channelSearchResults.map(withPeople) ?? [],
    user: answer.userSearchResults?.userSearchResults ?? [],
    group: answer.groupSearchResult?.groupSearchResults ?? [],
    agency: info && { info, rooms: channelList.map(withPeople) },
  };
}

const HISTORY = '_historyListKey';
const MOST_WORDS = 10;

/** What the person looked for, the latest first. */
export function createHistory() {
  const kept = ownSearches();
  const words = signal<readonly string[]>(kept.get(HISTORY, []).slice(0, MOST_WORDS));
  function set(next: readonly string[]) {
    words.value = next;
    kept.set(HISTORY, next);
  }
  return {
    words,
    // The word is taken out before it is put in front, so a repeated one moves up: b, a and then a
    // again gives a, b. Cutting comes last, so an eleventh word pushes out the oldest.
    add: (word: string) => set([word, ...words.peek().filter((other) => other !== word)].slice(0, MOST_WORDS)),
    clear: () => set([]),
  };
}
