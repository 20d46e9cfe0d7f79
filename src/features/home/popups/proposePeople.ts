/*
 * Opens a page of recommended people, at most once in seven nights, if the service says that it is
 * called for.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type HowOften, isDue } from '#core/store/howOften';
import { myProfile } from '#features/account';
import { RANKED_GAME } from '#features/people/rankedGame';
import { Friendship } from '#proto/friendship/friendship_pb';
import { showInTurn } from '#ui/overlay';

const onceAWeek: HowOften = { key: 'login_recommend_last_shown', nights: 7 };

/** Proposes people to follow to whoever comes back and knows few here. */
export async function proposePeople(isHome: () => boolean): Promise<void> {
  if (!isDue(onceAWeek)) return;
  const { result } = await unaryCall(Friendship.method.checkLoginRecommend, {}, { silent: true });
  const games = myProfile.peek()?.gameTags.map(({ id }) => id) ?? [];
  // The ranked game wins wherever it stands among the person's games; otherwise the first one
  // counts, and without games the page gets undefined.
  const collectionId = games.includes(RANKED_GAME) ? RANKED_GAME : games[0];
  if (result) await showInTurn(() => openPage('recommendUser', { collectionId }), { ...onceAWeek, when: isHome });
}
