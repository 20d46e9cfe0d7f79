import { openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { QuickMatchV2ReqMatchType as MatchType } from '#proto/topic_channel/quick_match_pb';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError } from '#ui/overlay';
import { openOwnRoom, ownRoomToKeep } from '../create/ownRoom';
import { askForMode } from './askForMode';
import { askForRoom, HOST_ORDERS, type Match, type MatchOrigin, type MatchWish } from './findRoom';
import { MatchDialog } from './MatchDialog';

const sourceOf = (origin: MatchOrigin, type: MatchType): number =>
  ({ other: 13, gameTab: type === MatchType.TURNTABLE_MATCH ? 25 : 2, partyTab: 46, roomList: 65 })[origin];

const showSearch = (wish: MatchWish) =>
  showAppDialog<Match>((dialog) => <MatchDialog wish={wish} dialog={dialog} />, {
    name: 'quick_match',
    label: lookupMessage('home_fast_match'),
    dismissible: false,
  });

const searchAtOnce = (wish: MatchWish) =>
  runWithLoading(() => askForRoom(wish)).catch((error) => {
    showRequestError(error);
    return undefined;
  });

/**
 * Looks for a room and enters the one found; if there is none, the person's own. A dialog shows the search and waits
 * for rooms that open meanwhile; "at once", what is there counts.
 */
export async function quickMatch(asked: MatchWish, way: 'with dialog' | 'at once' = 'with dialog'): Promise<void> {
  const { type = MatchType.CHANNEL_MATCH, tabId = 0, origin = 'other' } = asked;
  const secondaryTabIds = asked.secondaryTabIds ?? (way === 'with dialog' && tabId ? await askForMode(asked) : []);
  if (!secondaryTabIds) return;
  const wish = { ...asked, secondaryTabIds };
  const match = await (way === 'at once' ? searchAtOnce(wish) : showSearch(wish));
  if (!match) return;
  const source = sourceOf(origin, type);
  if (match.channelId > 0n) {
    void openRoomByLink(match.channelId, { channel_source: source });
  } else if (tabId === HOST_ORDERS) {
    showLocalizedToast('ladder_not_active_room');
  } else {
    if (await enterOwnRoom(wish, source)) showLocalizedToast('match_failed_enter_own_room');
  }
}

/** Makes it a room for what was looked for, unless others are in it, or it is locked or hidden. */
async function enterOwnRoom({ tabId, secondaryTabIds = [] }: MatchWish, source: number): Promise<boolean> {
  try {
    const channelId = await runWithLoading(ownRoomToKeep);
    if (!channelId) return openOwnRoom({ tabId: tabId || ANY_ROOM, secondaryTabIds: [...secondaryTabIds] }, source, { calls: true });
    void openRoomByLink(channelId, { channel_source: source });
    return true;
  } catch (error) {
    showRequestError(error);
    return false;
  }
}

/** What one's own room is for when nothing was chosen: talk. */
const ANY_ROOM = 101;
