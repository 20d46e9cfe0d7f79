import { batch, signal } from '@preact/signals';
import { defineEvent, subscribeEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { Gender } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import { createPagedList } from '#ui/pagedList';

export const FIRST_GAME = 'mobile_legends';
const POSTS_PER_PAGE = 20;
const OLD_AFTER_MS = 5 * 60_000;

/** The person's own team cards have changed. */
export const ownCardsChanged = defineEvent('OwnTeamCardsChanged');

/** Who looks for people to play a game with, and what oneself has written there. */
export function createWall(scope: Scope, firstGame = FIRST_GAME) {
  const game = signal(firstGame);
  const gender = signal(Gender.GENDER_UNDEFINED);
  /** The ids of ranks; with none, all */
  const ranks = signal<readonly string[]>([]);
  const mine = signal<WantedPost | undefined>(undefined);
  let refreshedAt = 0;

  const list = createPagedList<WantedPost, Uint8Array>({
    keyOf: ({ postId }) => postId,
    async load(loadMore = new Uint8Array()) {
      const id = game.peek();
      const tags = ranks.peek().map((rank) => ({ id: rank, selected: true }));
      const sections = tags.length ? [{ id: 'rank', tagsSelectorInput: { tags } }] : [];
      const request = { queryTags: { id, sections }, gender: gender.peek(), count: POSTS_PER_PAGE, loadMore };
      const answer = await unaryCall(Friendship.method.getPlaymateWantedList, request, { silent: true });
      if (!loadMore.length && id === game.peek()) {
        refreshedAt = Date.now();
        mine.value = answer.my;
      }
      return { items: answer.list, next: answer.loadMore.length ? answer.loadMore : undefined };
    },
  });

  function setGame(next: string) {
    if (next === game.peek()) return;
    batch(() => {
      game.value = next;
      ranks.value = [];
      mine.value = undefined;
      list.items.value = [];
    });
    void list.refresh();
  }
  function setGender(next: Gender) {
    gender.value = next;
    void list.refresh();
  }
  function setRanks(next: readonly string[]) {
    ranks.value = next;
    void list.refresh();
  }
  /** What was left open for a while is read anew when the person comes back to it. */
  function refreshIfOld() {
    if (refreshedAt && Date.now() - refreshedAt >= OLD_AFTER_MS) void list.refresh();
  }
  subscribeEvent(ownCardsChanged, () => void list.refresh(), scope);

  return { list, game, gender, ranks, mine, setGame, setGender, setRanks, refreshIfOld };
}

export type Wall = ReturnType<typeof createWall>;
