import { batch, signal, untracked } from '@preact/signals';
import { defineEvent, subscribeEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { myProfile } from '#features/account';
import { RANKED_GAME } from '#features/people/rankedGame';
import { hiddenPosts, postHidden } from '#features/posts/feed/hiddenPosts';
import { postDeleted } from '#features/posts/post';
import { Gender } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import { createPagedList } from '#ui/lists/pagedList';

/** The game that most people play is the first one only to who plays it, or plays none. */
function ownFirstGame(): string {
  const played = (myProfile.value?.gameTags ?? []).map(({ id }) => id);
  return played.includes(RANKED_GAME) ? RANKED_GAME : (played[0] ?? RANKED_GAME);
}

const POSTS_PER_PAGE = 20;
const OLD_AFTER_MS = 5 * 60_000;

/** The person's own team cards have changed. */
export const ownCardsChanged = defineEvent('OwnTeamCardsChanged');

/** Who looks for people to play a game with, and what oneself has written there. */
export function createWall(scope: Scope) {
  const game = signal(ownFirstGame());
  const gender = signal(Gender.GENDER_UNDEFINED);
  /** What is wanted of a player's rank, lane and so on: tags by the section they stand in */
  const tags = signal<ReadonlyMap<string, readonly string[]>>(new Map());
  const topics = signal<readonly bigint[]>([]);
  const mine = signal<WantedPost | undefined>(undefined);
  /** The person's cards for other games */
  const others = signal<readonly WantedPost[]>([]);
  let refreshedAt = 0;
  /** The wall has just been read anew. */
  const isFresh = signal(false);

  const list = createPagedList<WantedPost, Uint8Array>({
    keyOf: ({ postId }) => postId,
    async load(loadMore = new Uint8Array()) {
      const id = game.peek();
      const sections = [...tags.peek()].map(([section, ids]) => ({
        id: section,
        tagsSelectorInput: { tags: ids.map((tag) => ({ id: tag, selected: true })) },
      }));
      const request = { queryTags: { id, sections }, gender: gender.peek(), topic: [...topics.peek()], count: POSTS_PER_PAGE, loadMore };
      const [answer, isHidden] = await Promise.all([
        unaryCall(Friendship.method.getPlaymateWantedList, request, { silent: true }),
        hiddenPosts(),
      ]);
      if (!loadMore.length && id === game.peek()) {
        isFresh.value = refreshedAt > 0;
        refreshedAt = Date.now();
        mine.value = answer.my;
        others.value = answer.myList.filter(({ collectionId }) => collectionId !== id);
      }
      return { items: answer.list.filter(({ postId }) => !isHidden(postId)), next: answer.loadMore.length ? answer.loadMore : undefined };
    },
  });

  /** How often something else was asked for: the list then begins at its top. */
  const changes = signal(0);
  function reload() {
    changes.value++;
    void list.restart();
  }

  function turnTo(next: string) {
    batch(() => {
      game.value = next;
      tags.value = new Map();
      topics.value = [];
      mine.value = undefined;
    });
  }
  let isChosen = false;
  function setGame(next: string) {
    isChosen = true;
    if (next === game.peek()) return;
    turnTo(next);
    reload();
  }
  // What the person plays may be known only after the wall is there.
  watch(scope, () => {
    const own = ownFirstGame();
    if (isChosen || changes.peek() || own === game.peek()) return;
    turnTo(own);
    untracked(() => void list.restart());
  });
  function setGender(next: Gender) {
    gender.value = next;
    reload();
  }
  /** Asks for any of these tags in each of the sections; without tags a section asks for nothing. */
  function setTags(wanted: ReadonlyMap<string, readonly string[]>) {
    tags.value = new Map([...tags.peek(), ...wanted].filter(([, ids]) => ids.length));
    reload();
  }
  function setTopics(next: readonly bigint[]) {
    topics.value = next;
    reload();
  }
  /** What was left open for a while is read anew when the person comes back to it. */
  function refreshIfOld() {
    if (refreshedAt && Date.now() - refreshedAt >= OLD_AFTER_MS) void list.refresh();
  }
  subscribeEvent(ownCardsChanged, () => void list.refresh(), scope);
  subscribeEvent(postDeleted, () => void list.refresh(), scope);
  const remove = (id: bigint) => {
    list.items.value = list.items.peek().filter(({ postId }) => postId !== id);
  };
  subscribeEvent(postHidden, remove, scope);

  return { list, changes, isFresh, game, gender, tags, topics, mine, others, setGame, setGender, setTags, setTopics, refreshIfOld };
}

export type Wall = ReturnType<typeof createWall>;
