/*
 * Decides what happens when somebody taps a room: a rank card may be asked for, then the service
 * checks whether room and person match. A match opens the room directly; otherwise a dialog chosen
 * by the room's mode lets the person enter, look for another match or stay out. The order matters,
 * as the check runs only after the card question is settled.
 */
import { unaryCall } from '#core/rpc';
import { myProfile } from '#features/account';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage } from '#l10n';
import type { HomePageTab } from '#proto/topic_channel/home_page_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { GameTagFlag, TabInfoGameType } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { quickMatch } from '../match/quickMatch';
import { openRoom } from '../rooms/openRoom';
import { gameTagsOf, idOf } from '../rooms/roomFacts';
import { askMismatch } from './askMismatch';

const GAME_ROOMS = 63;
const CHECK_MS = 3000;

/** Where ranks count, players first say what theirs is. True once they have. */
async function askForRank({ tabInfo }: TopicChannelItem): Promise<boolean> {
  const cards = myProfile.peek()?.gameTags;
  // Passes at once for other games, for a profile whose cards are not known yet, and for people
  // who already have the card.
  if (tabInfo?.gameType !== TabInfoGameType.GAME_MLBB || !cards || cards.some(({ id }) => id === RANKED_GAME)) return true;
  // The editor is loaded on demand, so those who never need it do not wait for it.
  return (await import('#features/profile/gameCards/editGameCard')).editCardOf(RANKED_GAME, { reason: 'team_room_asks_for_card' });
}

/** Enters a room of players, unless they look for others: then the person decides. */
export async function enterTeamRoom(room: TopicChannelItem, { tabV4 }: HomePageTab): Promise<void> {
  if (!(await askForRank(room))) return;
  const enter = () => openRoom(room, GAME_ROOMS);
  // A check that takes long or fails shall keep nobody out.
  const { isMatch } = await unaryCall(
    TopicChannel.method.checkRecommendChannelIsMatch,
    { channelId: idOf(room) },
    { timeoutMs: CHECK_MS, silent: true },
  ).catch(() => ({ isMatch: true }));
  // Also taken when the check failed or ran past its three seconds, since the fallback above
  // answers with a match.
  if (isMatch) return enter();

  const flag = gameTagsOf(room).mode?.flag;
  // This mode gets a plain yes or no question, with no offer of another match.
  if (flag === GameTagFlag.FLAG_LOVER) {
    const title = lookupMessage('channel_enter_dialog_title');
    if (await showTwoButtonDialog({ title })) enter();
    return;
  }
  const { rank, classic } = tabV4?.quickMatch ?? {};
  // Every mode but ranking, a missing one included, falls to `classic`. Without quick match data
  // both are undefined.
  const target = flag === GameTagFlag.FLAG_RANKING ? rank : classic;
  // Closing the dialog gives undefined, which fits neither branch below, so the person stays where
  // they are.
  const answer = await askMismatch();
  if (answer === 'enter') enter();
  if (answer === 'match' && target) {
    await quickMatch({ tabId: target.tabId, secondaryTabIds: [target.secondaryTabId], origin: 'roomList' }, 'at once');
  }
}
