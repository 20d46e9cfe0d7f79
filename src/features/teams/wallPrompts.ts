import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type HowOften, isDue } from '#core/store/howOften';
import { myProfile } from '#features/account';
import { editCardOf } from '#features/profile/gameCards/editGameCard';
import { Friendship } from '#proto/friendship/friendship_pb';
import { showInTurn } from '#ui/overlay';

/** For these games people are asked to tell others about themselves. */
const askedFor = ['free_fire', 'stumble_guys'];

const thrice = (countKey: string): HowOften => ({ key: `${countKey}_time`, countKey, nights: 1, inAll: 3, ofDevice: true });
const [forCard, forPost] = [thrice('homePageGameCardKey'), thrice('homePagePostWantedKey')];

/** Whoever looks for players of a game is found more easily with a card of their own; who has one, with a post on the wall. */
export async function proposeToBeFound(gameId: string, isLooking: () => boolean): Promise<void> {
  if (!askedFor.includes(gameId) || !myProfile.peek()) return;
  if (!myProfile.peek()!.gameTags.some(({ id }) => id === gameId)) {
    return showInTurn(() => editCardOf(gameId), { ...forCard, when: isLooking });
  }
  if (!isDue(forPost)) return;
  const { result } = await unaryCall(Friendship.method.checkHasPostWanted, { collectionId: [gameId] }, { silent: true });
  if (result[gameId] !== false) return;
  await showInTurn(() => openPage('editPlaymatePost', { collectionId: gameId, from_function: 'home' }), { ...forPost, when: isLooking });
}
