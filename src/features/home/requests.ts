/*
 * Turns events from elsewhere in the app into actions on home. `followRequests` answers wishes for
 * a match, a page or a part of home; `followTabTaps` answers taps on the tab of home itself. Both
 * subscribe with the scope they are given and work on the lists and the pill handed to them,
 * keeping no state of their own.
 */
import type { ReadonlySignal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { openPage } from '#core/pages';
import {
  gamersInRoomAsked,
  homePanelAsked,
  homePartAsked,
  homeTabTapped,
  hostOrderMatchAsked,
  quickMatchAsked,
  quickMatchDialogAsked,
} from '#core/pages/home';
import type { Scope } from '#core/scope';
import { QuickMatchV2ReqMatchType as MatchType } from '#proto/topic_channel/quick_match_pb';
import { HOST_ORDERS, type MatchWish } from './match/findRoom';
import type { PartyLists } from './party/partyLists';
import type { RefreshPill } from './rooms/refreshPill';

/**
 * Imports the quick match when somebody first wishes for one; later wishes get the module already
 * loaded.
 */
const quickMatch = async (wish: MatchWish, way?: 'at once') => (await import('./match/quickMatch')).quickMatch(wish, way);

/** What links, pushes and other pages ask of home. */
export function followRequests({ section, chooseKind }: PartyLists, { scrollToTop }: RefreshPill, scope: Scope): void {
  subscribeEvent(
    quickMatchAsked,
    ({ matchType: type, tabId, secondaryTabIds }) => void quickMatch({ type, tabId, secondaryTabIds }),
    scope,
  );
  subscribeEvent(quickMatchDialogAsked, () => void quickMatch({ type: MatchType.RANDOM_MATCH }), scope);
  subscribeEvent(homePanelAsked, () => void openPage('home/online_friends'), scope);
  subscribeEvent(hostOrderMatchAsked, () => void quickMatch({ tabId: HOST_ORDERS }, 'at once'), scope);
  subscribeEvent(gamersInRoomAsked, () => void openPage('home/in_room_gamers'), scope);

  subscribeEvent(
    homePartAsked,
    ({ part, kind, isTop }) => {
      // The checks stand side by side because one request can ask for several things: a game with
      // a kind switches the section and also opens the list of that kind.
      if (part === 'game') section.value = 'game';
      if (part === 'game' && kind) void openPage('home/channel_list', { tab: String(kind) });
      if (part === 'party') section.value = 'popular';
      if (part === 'party' && kind) chooseKind(kind);
      if (part === 'match') void quickMatch({ type: MatchType.RANDOM_MATCH });
      if (part === 'playmate') void openPage('ladderPlayersV2');
      // Independent of the part, so it also works together with any of them.
      if (isTop) scrollToTop();
    },
    scope,
  );
}

/** A tap on the tab of home leads to the top of its list, and there to fresh rooms. Who was away for long begins anew. */
export function followTabTaps(lists: PartyLists, pill: RefreshPill, isOnTop: ReadonlySignal<boolean>, scope: Scope): void {
  subscribeEvent(
    homeTabTapped,
    (tab) => {
      if (tab !== 'entertainment') return;
      // On top, a tap belongs to the pill. From elsewhere it renews the lists only if they are
      // stale; otherwise they stay as they were left.
      if (isOnTop.peek()) pill.tapAgain();
      else if (lists.isStale()) {
        pill.scrollToTop();
        // The kind is set back before the refresh, so that the fresh rooms are not those of the
        // old choice.
        lists.chooseKind(0);
        void lists.refresh();
      }
    },
    scope,
  );
}
