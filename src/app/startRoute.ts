/*
 * Answers a request for home with the name of the page to open, and passes on to home what the
 * request's parameters ask for. Being signed out, the question what they play and the championship
 * tab each end it early, before a tab is selected or an event posted. Past these, tabs are chosen
 * at once, the two quick match events follow by timer, and the result is `main`.
 */
import { postEvent } from '#core/events';
import { logError, logInfo } from '#core/log';
import {
  gamersInRoomAsked,
  homePanelAsked,
  hostOrderMatchAsked,
  type QuickMatch,
  quickMatchAsked,
  quickMatchDialogAsked,
  selectDiscoverSubTab,
  selectEntertainmentSubTab,
  selectHomeTab,
  treasureBoxAsked,
} from '#core/pages/home';
import type { PageName, PageParameters } from '#core/pages/names';
import { currentUserId } from '#core/session';
import { hasJustRegistered, shouldAskWhatTheyPlay } from '#features/account/register/registration';

/** The page that a person shall see who asks for the home page: home itself, on the tab that was asked for, or another. */
export function resolveStartRoute(asked: PageParameters<'main'> = {}): PageName {
  if (!currentUserId.value) {
    logInfo('main', 'toLogin');
    return 'login';
  }
  if (shouldAskWhatTheyPlay()) {
    logInfo('main', 'to login_tag_select');
    return hasJustRegistered() ? 'gameORCGuide' : 'login/registerGameTag';
  }
  if (asked.tab === 'championship') return 'championship';
  if (asked.tab) selectTabs(asked.tab, asked);
  if (asked.quickmatchv2) askQuickMatch(asked.quickmatchv2);
  const { quickmatchshowdialog } = asked;
  if (quickmatchshowdialog) setTimeout(() => postEvent(quickMatchDialogAsked, quickmatchshowdialog), 800);
  if (asked.to_host_order) postEvent(hostOrderMatchAsked, undefined);
  // Being there is enough: an empty value counts, while `to_host_order` above must be truthy.
  if (asked.gamer_in_room !== undefined) postEvent(gamersInRoomAsked, undefined);
  if (['SHOW_GAME_BOOSTER', 'SHOW_ONLINE_FRIENDS'].includes(asked.from_notice_bar ?? '')) postEvent(homePanelAsked, undefined);
  if (asked.me_treasure_box !== undefined) postEvent(treasureBoxAsked, undefined);
  return 'main';
}

function selectTabs(tab: string, { sub_tab = '', tertiary_tab, position }: PageParameters<'main'>) {
  // A kind of party is chosen among the rooms of the first tab.
  const isParty = ['home', 'entertainment'].includes(tab) && sub_tab === 'party' && !tertiary_tab;
  // With `home`, `party` and no third level, `party` itself becomes the home tab and nothing is
  // left to select. With a third level the tab stays `home`, and `party` goes on as its sub-tab.
  selectHomeTab(isParty ? 'party' : tab);
  if (isParty || !sub_tab) return;
  if (tab === 'home' || tab === 'entertainment') selectEntertainmentSubTab(sub_tab, { tertiary: tertiary_tab, position });
  if (tab === 'discover') selectDiscoverSubTab(sub_tab, tertiary_tab);
}

function askQuickMatch(json: string) {
  const match = parseQuickMatch(json);
  if (match) setTimeout(() => postEvent(quickMatchAsked, match), 1000);
  else logError('main', 'handleQuickMatch.error: the link asks for no known match');
}

function parseQuickMatch(json: string): QuickMatch | undefined {
  try {
    const { matchType, tabId, secondaryTabIds } = JSON.parse(json) as Partial<QuickMatch>;
    // A missing list becomes NaN and fails: matchType 2 and tabId 5 pass with `[]`, but not
    // without `secondaryTabIds`.
    const known = [matchType, tabId, ...(secondaryTabIds ?? [Number.NaN])].every(Number.isInteger);
    return known && [0, 1, 2, 3, 4].includes(matchType as number) ? ({ matchType, tabId, secondaryTabIds } as QuickMatch) : undefined;
  } catch {
    // Also reached for the text `null`, which parses but cannot be destructured.
    return undefined;
  }
}
