/*
 * Lists the privileges of one rank as a grid of buttons, with the count of active ones in the
 * heading. Tapping one hands the whole list and its index to showPrivilege, which opens a dialog
 * with a carousel that starts there. Privileges whose minLevel lies above the rank are dimmed but
 * can still be opened.
 */
import { lookupMessage } from '#l10n';
import type { GetVIPHomeInfoResp_Item } from '#proto/vemo/vip/vip_pb';
import { showAppDialog } from '#ui/overlay';
import { LoopingCarousel } from '#ui/pages/LoopingCarousel';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/**
 * Taken from the element type of the response's own list, so it follows the generated message when
 * that changes.
 */
type Privilege = GetVIPHomeInfoResp_Item['privileges'][number];

/** What a privilege is, in large; a swipe leads to the next. */
const showPrivilege = (privileges: readonly Privilege[], place: number) =>
  showAppDialog(
    () => (
      <LoopingCarousel
        items={[...privileges.slice(place), ...privileges.slice(0, place)]}
        label={lookupMessage('vip_home_privilege')}
        interval={0}
        dots
        class="w-66 overflow-hidden rounded-card border border-gold-pale/20 bg-[#311D00] text-gold-pale"
      >
        {({ nameKey, thumbUrl, detailKey, minLevel }) => (
          <div class="flex h-85 flex-col items-center gap-3 px-4 pt-5 pb-8 text-center">
            <h2 class="line-clamp-2 font-semibold text-base">{nameKey}</h2>
            <span class="grid min-h-0 w-full flex-1 place-items-center rounded-card bg-black/40">
              <NetworkImageView address={thumbUrl} fit="contain" class="size-20" />
            </span>
            <p class="text-sm">{detailKey}</p>
            <span class="text-xs opacity-80">VIP{minLevel}+</span>
          </div>
        )}
      </LoopingCarousel>
    ),
    { name: 'VipPrivilegeDetailDialog', label: lookupMessage('vip_home_privilege') },
  );

/** What a rank brings, and what those above it bring besides */
export function Privileges({
  rank: { level, privileges, totalNumOfPrivileges, activatedNumOfPrivileges },
  accent,
}: {
  /**
   * The rank being looked at, not necessarily the one the person holds. Its level decides the
   * dimming: with level 3, a privilege of minLevel 4 is faded and one of minLevel 3 is not.
   */
  rank: GetVIPHomeInfoResp_Item;
  /**
   * A CSS colour for the heading; the page passes the accent of the band the shown rank belongs
   * to, so the two change together as the cards are swiped.
   */
  accent: string;
}) {
  return (
    <section class="relative m-4 rounded-card-small border border-gold-pale/20 bg-white/5 p-4">
      <h2 class="mb-4 text-center font-bold text-base" style={{ color: accent }}>
        {lookupMessage('vip_home_privilege')} ({activatedNumOfPrivileges}/{totalNumOfPrivileges})
      </h2>
      <ul class="grid grid-cols-3 gap-x-2.5 gap-y-4">
        {privileges.map(({ nameKey, thumbUrl, minLevel }, place) => (
          <li key={`${nameKey} ${minLevel}`} class={minLevel > level ? 'opacity-60' : ''}>
            <button
              type="button"
              class="pressable flex w-full flex-col items-center gap-1.5"
              onClick={() => void showPrivilege(privileges, place)}
            >
              <span class="relative">
                <NetworkImageView address={thumbUrl} fit="contain" class="size-15 rounded-chip" />
                <span class="-end-2 -top-1 absolute grid h-3.75 place-items-center rounded-full bg-gradient-gold px-2 font-semibold text-on-gold text-2xs leading-none">
                  V{minLevel}
                </span>
              </span>
              <span class="line-clamp-2 text-center text-2xs">{nameKey}</span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
