/*
 * Adds a proposal to the chat once a player has sat for 40 seconds in a room for one particular
 * game. Game and seat are followed by the watch; profile, proof and frequency are looked up when
 * the time is over.
 */
import { setScopedTimeout, watch } from '#core/scope';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { myProfile } from '#features/account';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { GameType } from '#proto/channel/joining_pb';
import type { Room } from '../room';

const SETTLED_MS = 40_000;
const nowAndThen: HowOften = { key: 'channel_message_ai_shown', nights: 1, inAll: 5 };

/** Leads players who haven't proven how strong they are to do so, by a line in the chat. */
export function offerStrengthCheck({ chat, info, scope, seats }: Room): void {
  // Finds the person's card for this room by matching its id to the room's `tagCollectionId`. It
  // is a function so that a card completed during the wait still counts.
  const isProven = () => isIdentified(recordOfCard(myProfile.peek()?.gameTags.find(({ id }) => id === info.more.peek()?.tagCollectionId)));
  watch(scope, () => {
    if (info.game.value !== GameType.GAME_MLBB || !info.has('outsideGame') || !seats.mine.value) return undefined;
    const propose = () => {
      // Without a profile nothing can be said about the proof, so nothing is proposed or noted.
      if (!myProfile.peek() || isProven() || !isDue(nowAndThen)) return;
      noteShown(nowAndThen);
      chat.add({ content: { case: 'strength' } });
    };
    return setScopedTimeout(scope, propose, SETTLED_MS);
  });
}
