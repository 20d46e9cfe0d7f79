import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { userInfoOf } from '#server/profile/people';
import { isInRoom } from '#server/room/rights';
import { livesInWorld, tell } from './membership';
import { feeOf, gameOfTeam, type Result, type Team } from './records';

/** The account "Tournament" in the list of chats */
const TOURNAMENT = { type: PeerType.SYSTEM, id: 20000n };

const texts = {
  won: 'Your team has won. Its leader can sign up for the next round',
  wonAll: 'Your team has won the last round. The prize is in your wallet',
  lost: 'Your team has lost this time. The game still counts in the ranking',
  lostUnreported: 'Your team has lost this time. You sent no result, so the game doesn’t count in the ranking',
  undecided: 'The two teams reported different results, so nobody has won',
  unreported: 'Nobody reported how your game went, so it doesn’t count',
  notFull: 'Your team wasn’t full when its game began, and has ended',
  notReady: 'Your team wasn’t ready when its game began, and has ended',
  noOpponent: 'No opponent was found for your team',
  idWanted: 'Your opponents need your game ID to find you. Please send it on the tournament page',
};
export type Outcome = keyof typeof texts;

/** Without a game, what people have paid for it comes back. */
const withoutGame: readonly Outcome[] = ['undecided', 'unreported', 'notFull', 'notReady', 'noOpponent'];

/** Such a team is soon forgotten: who wasn't in its room may sleep with the app open, and reads it later. */
const withoutTrace: readonly Outcome[] = ['notFull', 'notReady'];

/** Tells how a game went: at once who is here, all others by a message. */
export function tellOutcome(service: Service, team: Team, uid: bigint, outcome: Outcome, gameResult?: Result): void {
  if (livesInWorld(service, uid)) return;
  const language = userInfoOf(service, uid).language || 'en';
  const isPaidBack = withoutGame.includes(outcome) && feeOf(gameOfTeam(team)) > 0;
  const text = named(isPaidBack ? `${texts[outcome]}. Your entry fee is back` : texts[outcome], language);
  if (service.isConnected(uid) && (!withoutTrace.includes(outcome) || isInRoom(service, uid, team.room_id))) {
    const value = { gameResult, gameId: team.match_id, teamId: team.id, localizableContent: { defaultValue: text } };
    tell(service, uid, { case: 'gameResult', value });
    return;
  }
  const value = { title: text, url: 'ombrel://championship' };
  sendMessage(service, { sender: TOURNAMENT, receiver: user(uid), payload: { content: { case: 'imageText', value } } });
}
