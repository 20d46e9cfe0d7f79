import { untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import type { OpenPage } from '#core/pages';
import { currentHomeTab, type HomeTab, treasureBoxAsked } from '#core/pages/home';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { track } from '#core/tracking/track';
import { isNewUser } from '#features/account';
import { vipState } from '#features/people/vip';
import { currentRoomId } from '#features/room';
import { offerFirstTopUp } from '#features/wallet/firstTopUp';
import { offerCheckIn } from './checkIn/checkIn';
import { keepCity, offerNearby } from './nearby/city';
import { showCoupleInvitations } from './popups/coupleInvitations';
import { greetNewcomers } from './popups/greetNewcomers';
import { showHomeBanners } from './popups/homeBanners';
import { proposeHost } from './popups/hostCard';
import { welcomeWithBeans } from './popups/newcomerBeans';
import { proposePeople } from './popups/proposePeople';
import { inviteIntoRooms } from './popups/roomInvitations';
import { showVipGuide } from './popups/vipGuide';
import { isWelcomeDue, showWelcome } from './popups/welcome';
import { followRedDots } from './redDots';

const trackedAs: Partial<Record<HomeTab, string>> = {
  entertainment: 'room_page',
  party: 'party_page',
  message: 'message_list',
  me: 'me_page',
};
const offering: readonly HomeTab[] = ['party', 'message', 'me'];
const greeting: readonly HomeTab[] = ['message', 'me'];
/** Whoever only passes through isn't held up. */
const SETTLED_MS = 1000;
const VIP_GUIDE_MS = 5000;
/** Long after everything else that home has to offer */
const HOST_MS = 600_000;

/** Nobody misses an offer that can't be made. */
const quietly = (offer: Promise<unknown>): void => void offer.catch((error) => logWarn('home', 'nothing to offer', error));

/** What happens when a tab of home comes into view: it is counted, and some of them have something to offer. */
export function followTabs({ isOnTop, scope }: OpenPage): void {
  followRedDots(scope);
  quietly(keepCity());
  subscribeEvent(treasureBoxAsked, async () => (await import('./checkIn/openCheckIn')).openCheckIn(), scope);
  watch(scope, () => {
    const tab = currentHomeTab.value;
    const name = trackedAs[tab];
    if (name) track('show_bottom_tab', { item_name: name });
    untracked(() => offerOn(tab, () => isOnTop.peek() && currentHomeTab.peek() === tab));
  });
  const isHome = () => isOnTop.value && currentHomeTab.value === 'entertainment';
  showNews(scope, isHome);
  keepCompany(scope, isHome);
  const guideToVip = () => quietly(showVipGuide(isHome));
  watch(scope, () => (isHome() && vipState.value.popupUrl ? setScopedTimeout(scope, guideToVip, VIP_GUIDE_MS) : undefined));
}

function offerOn(tab: HomeTab, isShown: () => boolean): void {
  if (offering.includes(tab)) quietly(offerFirstTopUp('home'));
  if (greeting.includes(tab)) quietly(greetNewcomers(isShown));
  const offerNews = async (reason: 'chat' | 'discover') => (await import('#features/notices/offerNotices')).offerNotices(reason, isShown);
  if (tab === 'message') quietly(offerNews('chat'));
  const offerDiscoveries = async () => {
    if (!(await offerNews('discover'))) await offerNearby('discover_page', isShown);
  };
  if (tab === 'discover') quietly(offerDiscoveries());
}

/** Once somebody has settled on the first tab, they are told what is new for them. */
function showNews(scope: Scope, isHome: () => boolean): void {
  const isFirstVisit = isNewUser.peek() && isWelcomeDue();
  let wasInRoom = false;
  watch(scope, () => {
    wasInRoom ||= currentRoomId.value > 0n;
  });
  const show = () => {
    // Who has just signed up shall find people first. All else waits until they come back from a room.
    if (!isFirstVisit || wasInRoom) {
      quietly(showWelcome(isHome));
      quietly(welcomeWithBeans(isHome));
      quietly(offerCheckIn(isHome));
    }
    // Newcomers have just looked for people.
    if (!isNewUser.peek()) {
      quietly(showHomeBanners(isHome));
      quietly(proposePeople(isHome));
    }
    quietly(showCoupleInvitations(isHome));
  };
  watch(scope, () => (isHome() ? setScopedTimeout(scope, show, SETTLED_MS) : undefined));
}

/** Who stays on the first tab is invited into rooms, and after a long time introduced to somebody who hosts one. */
function keepCompany(scope: Scope, isHome: () => boolean): void {
  /** For how long they have been there, all visits together */
  let seenFor = 0;
  watch(scope, () => {
    if (!isHome()) return undefined;
    const looking = scope.child('looking at home');
    const since = Date.now();
    looking.own(() => {
      seenFor += Date.now() - since;
    });
    untracked(() => quietly(inviteIntoRooms(looking, isHome)));
    setScopedTimeout(looking, () => quietly(proposeHost(isHome)), Math.max(SETTLED_MS, HOST_MS - seenFor));
    return looking.end;
  });
}
