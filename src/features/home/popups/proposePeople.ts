import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type HowOften, isDue } from '#core/store/howOften';
import { RANKED_GAME } from '#features/people/rankedGame';
import { Friendship } from '#proto/friendship/friendship_pb';
import { showInTurn } from '#ui/overlay';

const onceAWeek: HowOften = { key: 'login_recommend_last_shown', nights: 7 };

/** Proposes people to follow to whoever comes back and knows few here. */
export async function proposePeople(isHome: () => boolean): Promise<void> {
  if (!isDue(onceAWeek)) return;
  const { result } = await unaryCall(Friendship.method.checkLoginRecommend, {}, { silent: true });
  if (result) await showInTurn(() => openPage('recommendUser', { collectionId: RANKED_GAME }), { ...onceAWeek, when: isHome });
}
