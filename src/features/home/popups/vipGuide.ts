/*
 * Offers VIP in a banner over home, under a rule of four showings in all with a week between them.
 * `showVipGuide` checks the rule first and then gives it to `showInTurn`, with `isHome` as the
 * condition.
 */
import { DAY_MS } from '#core/clock';
import { type HowOften, isDue } from '#core/store/howOften';
import { isNewUser } from '#features/account';
import { vipState } from '#features/people/vip';
import { showInTurn } from '#ui/overlay';
import { preloadPicture } from '#ui/pictures/preload';
import { showBanner } from './homeBanners';

const LOAD_MS = 5000;

export const howOften: HowOften = {
  key: 'show_home_banner_popup_today',
  countKey: 'show_home_banner_popup_showed_time',
  every: 7 * DAY_MS,
  inAll: 4,
  ofDevice: true,
};

/** Tells that there is VIP, and leads to its page. Newcomers have enough to discover. */
export async function showVipGuide(isHome: () => boolean): Promise<void> {
  const { enabled, popupUrl: imageUri } = vipState.peek();
  // The picture comes last, so it is loaded only for somebody who may see the banner.
  if (!enabled || isNewUser.peek() || !isDue(howOften) || !(await preloadPicture(imageUri, LOAD_MS))) return;
  const show = () => showBanner({ name: 'VIP', imageUri, jumpUri: 'ombrel://vip_home?from=guide_popup' });
  await showInTurn(show, { ...howOften, when: isHome });
}
