import { askForGift } from '#features/gifts/offers/askForGift';
import { tellOfFirstTopUp } from '#features/wallet/firstTopUpTip';
import type { Room } from '../room';
import { offerBall } from './ball';
import { offerNextRound } from './nextRound';

/** Helps whoever stays in the room, each time in the moment in which it helps. `showInTurn` keeps them from talking over each other. */
export function watchGuides(room: Room): void {
  askForGift(room);
  offerBall(room);
  offerNextRound(room);
  tellOfFirstTopUp(room.scope);
}
