/*
 * Shows the banners of home in dialogs and remembers by their ids which were seen today. The list,
 * the time of its fetching and the running flag belong to the module, so they last from one call
 * to the next. A banner's picture is loaded first, then it waits for its turn, and only when that
 * comes is it marked as seen.
 */
import { logInfo } from '#core/log';
import { pushRouteLink } from '#core/pages';
import { keepForToday, keptToday } from '#core/store/today';
import { lookupMessage } from '#l10n';
import type { Banner } from '#proto/topic_channel/banners_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { preloadPicture } from '#ui/pictures/preload';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { bannersAt } from '../banners';

/** Where the service keeps what everybody should see at home. */
const HOME_PAGE_POP_UPS = 23;
const FRESH_MS = 60_000;
const LOAD_MS = 5000;
const record = 'show_home_banner_popup_today';

/** The banners that this person has seen today, in whatever language. */
const seenToday = () => keptToday(record);
export const isUnseen = ({ bannerId }: Pick<Banner, 'bannerId'>): boolean => !seenToday().includes(`${bannerId}`);
/**
 * Writes the whole list again with one id added; ids are kept as text, so 1n becomes "1".
 */
export const markSeen = ({ bannerId }: Pick<Banner, 'bannerId'>): void => keepForToday(record, [...seenToday(), `${bannerId}`]);

let banners: readonly Banner[] = [];
let fetchedAt = 0;
/**
 * Keeps a second call from going through the same banners while the first still waits.
 */
let isShowing = false;

/** Shows each banner of home once a day, one after the other, as long as the person stays there. */
export async function showHomeBanners(isHome: () => boolean): Promise<void> {
  if (isShowing) return;
  isShowing = true;
  try {
    if (Date.now() - fetchedAt > FRESH_MS) {
      banners = await bannersAt(HOME_PAGE_POP_UPS);
      // Set only after the answer, so a failed fetch is tried again on the next call.
      fetchedAt = Date.now();
    }
    for (const banner of banners.filter(isUnseen)) {
      // A banner whose picture doesn't come is passed over without being marked, so a later call
      // can try it again.
      if (!(await preloadPicture(banner.imageUri, LOAD_MS))) {
        logInfo('HomeBannerPopup', `no picture for "${banner.name}"`);
        continue;
      }
      const show = () => {
        markSeen(banner);
        return showBanner(banner);
      };
      await showInTurn(show, { when: isHome });
    }
  } finally {
    // Needed after a failure too, or no later call would get past the check at the top.
    isShowing = false;
  }
}

/** A picture that leads somewhere, over the page. */
export async function showBanner(banner: Pick<Banner, 'name' | 'imageUri' | 'jumpUri'>): Promise<void> {
  // Only a tap on the picture answers true; the close button gives no answer and leads nowhere.
  const isWanted = await showAppDialog<boolean>(
    (dialog) => (
      <div class="flex flex-col items-center gap-4">
        <TapGuard class="block w-75 max-w-[calc(100cqw-64px)] overflow-hidden rounded-sheet" onTap={() => dialog.close(true)}>
          <img src={banner.imageUri} alt={banner.name} draggable={false} class="block w-full" />
        </TapGuard>
        <CompactIconButton label={lookupMessage('close')} class="size-11 text-white" onPress={() => dialog.close()}>
          <Picture name="assets/common/ic_general_close.webp" class="size-7" />
        </CompactIconButton>
      </div>
    ),
    { name: 'home_banner_popup', label: banner.name },
  );
  if (isWanted && banner.jumpUri) await pushRouteLink(banner.jumpUri);
}
