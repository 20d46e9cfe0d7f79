/*
 * Offers a row of shortcuts to companions, with a bubble above it that announces a prize until it
 * is tapped. The first entry looks for a room through `quickMatch`; the others open the list of
 * players with a tab and sometimes a filter already chosen. Each entry carries its own `open`, so
 * the row only draws and passes the tap on.
 */
import { openPage, pushRouteLink } from '#core/pages';
import { createNewMark } from '#core/store/newMark';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { BubbleBox } from '#ui/tell/BubbleBox';
import { HOST_ORDERS } from '../match/findRoom';
import { quickMatch } from '../match/quickMatch';

/**
 * Both arguments can be left out: no `secondaryTabId` means no filter, and no `tabId` means the
 * Mobile Legends tab.
 */
const companions = (secondaryTabId?: string, tabId = 'accompany_mobile_legends') => openPage('ladderPlayersV2', { tabId, secondaryTabId });

/**
 * The title is also the key of the entry in the row, so no two entries may share one.
 */
const entries: readonly { title: PlainMessageKey; picture: PictureName; colours: string; open: () => unknown }[] = [
  {
    title: 'ladder_host_order',
    picture: 'assets/home/img_home_host_order.webp',
    colours: 'bg-gradient-party',
    // "At once" skips both the question for a mode and the search dialog. When no room is there,
    // `quickMatch` shows a toast for this kind instead of opening the person's own room.
    open: () => quickMatch({ tabId: HOST_ORDERS }, 'at once'),
  },
  {
    title: 'home_eggy_party_enter_title',
    picture: 'assets/playmate/ic_playmate_eggyparty.webp',
    colours: 'bg-gradient-warm',
    // `undefined` holds the place of the filter, so that the tab can be given as the second
    // argument.
    open: () => companions(undefined, 'accompany_egg'),
  },
  {
    title: 'home_diskon_enter_title',
    picture: 'assets/home/img_home_diskon_entrance.webp',
    colours: 'bg-gradient-warm',
    // Only a filter is given, so this opens the default tab narrowed to `price_300`.
    open: () => companions('price_300'),
  },
  {
    title: 'home_pro_gamer_enter_title',
    picture: 'assets/home/img_home_pro_gamer_entrance.webp',
    colours: 'bg-gradient-brand',
    open: () => companions('mobile_legends_rank_3'),
  },
  {
    title: 'home_curhat_enter_title',
    picture: 'assets/home/img_home_curhat_entrance.webp',
    colours: 'bg-gradient-play',
    open: () => companions(undefined, 'accompany_chat'),
  },
  {
    title: 'home_pacar_sewaan_enter_title',
    picture: 'assets/home/img_home_pacar_sewaan_entrance.webp',
    colours: 'bg-gradient-party',
    open: () => companions(undefined, 'accompany_lover'),
  },
];

/** Short ways to people who can be hired: to play with, or to listen. */
export const CompanionEntries = () => (
  <>
    <WeeklyBubble />
    <div class="scrollbar-none flex gap-3 overflow-x-auto px-4 pt-1 pb-3">
      {entries.map(({ title, picture, colours, open }) => (
        <TapGuard key={title} class="flex w-18 shrink-0 flex-col items-center gap-1.5" onTap={open}>
          <span class={`grid aspect-square w-full place-items-center rounded-card-small ${colours}`}>
            <Picture name={picture} class="size-10" />
          </span>
          <span class="line-clamp-2 text-balance text-center text-2xs text-white/80 leading-tight">{lookupMessage(title)}</span>
        </TapGuard>
      ))}
    </div>
  </>
);

/**
 * Made once for the module, so the mark is the same one however often home is built anew.
 */
const wasSeen = createNewMark('playmate_weekly_seen');

/** Tells once what can be won by playing with companions. */
function WeeklyBubble() {
  // Showing the bubble doesn't use up the mark; only a tap does. Somebody who passes it by can
  // therefore meet it again.
  if (!wasSeen.isDue()) return null;
  return (
    <TapGuard
      class="mx-4 mb-1 block w-fit"
      onTap={() => {
        // Cleared before the page opens, so the bubble counts as seen whatever becomes of the
        // navigation.
        wasSeen.clear();
        return pushRouteLink('/omcCommonality/wapp/playmate-weekly/?fullScreen=2');
      }}
    >
      <BubbleBox class="bg-[#ff9a57] font-bold text-2xs text-on-gold">{lookupMessage('ladder_bubble_order_to_active')}</BubbleBox>
    </TapGuard>
  );
}
