import { preferenceStore } from '#core/store/settings';
import { vipState } from '#features/people/vip';
import { showInTurn } from '#ui/overlay';
import { preloadPicture } from '#ui/pictures/preload';
import { showBanner } from './homeBanners';

const WEEK_MS = 604_800_000;
const MOST = 4;
const LOAD_MS = 5000;
const LAST = 'show_home_banner_popup_today';
const COUNT = 'show_home_banner_popup_showed_time';

const shownTimes = () => preferenceStore.get(COUNT, 0);
/** Once a week, and four times in all. */
export const isGuideDue = (): boolean => Date.now() - preferenceStore.get(LAST, 0) > WEEK_MS && shownTimes() < MOST;

/** Tells that there is VIP, and leads to its page. */
export async function showVipGuide(isHome: () => boolean): Promise<void> {
  const { enabled, popupUrl: imageUri } = vipState.peek();
  if (!enabled || !isGuideDue() || !(await preloadPicture(imageUri, LOAD_MS))) return;
  await showInTurn(async () => {
    if (!isHome() || !isGuideDue()) return;
    preferenceStore.set(LAST, Date.now());
    preferenceStore.set(COUNT, shownTimes() + 1);
    await showBanner({ name: 'VIP', imageUri, jumpUri: 'ombrel://vip_home?from=guide_popup' });
  });
}
