import { untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import type { OpenPage } from '#core/pages';
import { currentHomeTab, type HomeTab, treasureBoxAsked } from '#core/pages/home';
import { setScopedTimeout, watch } from '#core/scope';
import { track } from '#core/tracking/track';
import { isNewUser } from '#features/account';
import { hasJustRegistered } from '#features/account/register/registration';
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
import { showWelcome } from './popups/welcome';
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

/** What happens when a tab of home comes into view: it is counted, and some of them have something to offer. */
export function followTabs({ isOnTop, scope }: OpenPage): void {
  const quietly = (offer: Promise<unknown>) => offer.catch((error) => logWarn('home', 'nothing to offer', error));
  followRedDots(scope);
  void quietly(keepCity());
  watch(scope, () => {
    const tab = currentHomeTab.value;
    const name = trackedAs[tab];
    if (name) track('show_bottom_tab', { item_name: name });
    if (offering.includes(tab)) untracked(() => void quietly(offerFirstTopUp('home')));
    const isShown = () => isOnTop.peek() && currentHomeTab.peek() === tab;
    if (greeting.includes(tab)) untracked(() => void quietly(greetNewcomers(isShown)));
    const offerNews = async (reason: 'chat' | 'discover') => (await import('#features/notices/offerNotices')).offerNotices(reason, isShown);
    if (tab === 'message') void quietly(offerNews('chat'));
    if (tab === 'discover') {
      void quietly(
        offerNews('discover').then(async (isOffered) => {
          if (!isOffered) await offerNearby('discover_page', isShown);
        }),
      );
    }
  });
  const isHome = () => isOnTop.value && currentHomeTab.value === 'entertainment';
  let wasInRoom = false;
  watch(scope, () => {
    wasInRoom ||= currentRoomId.value > 0n;
  });
  const showNews = () => {
    void quietly(showWelcome(isHome));
    // Who has just signed up has one gift to look at, and then a first room. All else waits until they come back from there.
    if (!hasJustRegistered() || wasInRoom) {
      void quietly(welcomeWithBeans(isHome));
      void quietly(offerCheckIn(isHome));
    }
    // Newcomers have just looked for people.
    if (!isNewUser.peek()) {
      void quietly(showHomeBanners(isHome));
      void quietly(proposePeople(isHome));
    }
    void quietly(showCoupleInvitations(isHome));
  };
  watch(scope, () => (isHome() ? setScopedTimeout(scope, showNews, SETTLED_MS) : undefined));
  /** For how long the person has been at home, all visits together */
  let seenFor = 0;
  watch(scope, () => {
    if (!isHome()) return undefined;
    const looking = scope.child('looking at home');
    const since = Date.now();
    looking.own(() => {
      seenFor += Date.now() - since;
    });
    untracked(() => void quietly(inviteIntoRooms(looking, isHome)));
    setScopedTimeout(looking, () => void quietly(proposeHost(isHome)), Math.max(SETTLED_MS, HOST_MS - seenFor));
    return looking.end;
  });
  subscribeEvent(treasureBoxAsked, async () => (await import('./checkIn/openCheckIn')).openCheckIn(), scope);
  const guideToVip = () => void quietly(showVipGuide(isHome));
  watch(scope, () => (isHome() && vipState.value.popupUrl ? setScopedTimeout(scope, guideToVip, VIP_GUIDE_MS) : undefined));
}
