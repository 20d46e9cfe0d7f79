import type { RoomKind } from '#core/roomKinds';
import { askForGift } from '#features/gifts/offers/askForGift';
import { tellOfFirstTopUp } from '#features/wallet/firstTopUpTip';
import { forgetTeams } from '../gameBar/recentEntries';
import type { Room } from '../room';
import { offerBall } from './ball';
import { offerCopiedLink } from './copiedLink';
import { offerFilms } from './films';
import { pointAtGamesLater, tellTheme } from './hints';
import { offerNextRound } from './nextRound';
import { warnOfPhoneSound } from './phoneSound';
import { offerStrengthCheck } from './strength';

/** Where people come for company, not for a game */
const parties: readonly RoomKind[] = ['party', 'openStage', 'karaoke', 'cinema'];

/** Helps whoever stays in the room, each time in the moment in which it helps. `showInTurn` keeps them from talking over each other. */
export function watchGuides(room: Room): void {
  forgetTeams();
  askForGift(room);
  offerCopiedLink(room);
  offerBall(room);
  offerFilms(room);
  offerNextRound(room);
  offerStrengthCheck(room);
  pointAtGamesLater(room);
  warnOfPhoneSound(room);
  tellTheme(room);
  tellOfFirstTopUp(room.scope, () => parties.includes(room.info.kind.peek()));
}
