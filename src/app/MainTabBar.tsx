/*
 * Draws the bar under the home tabs. A tap goes through choose to the shared currentHomeTab
 * signal, and reading that signal while drawing brings the new choice back into the bar. Badges
 * come from homeTabBadges in the same way, so this code keeps no state of its own.
 */
import { postEvent } from '#core/events';
import { currentHomeTab, type HomeTab, homeTabBadges, homeTabTapped, selectHomeTab } from '#core/pages/home';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CountBadge, RedDot } from '#ui/tell/badges';

interface Tab {
  readonly name: HomeTab;
  readonly label: PlainMessageKey;
  readonly off: PictureName;
  readonly on: PictureName;
}

/**
 * The bar shows the tabs in this order. Each has one picture for when it is chosen and one for
 * when it isn't.
 */
const tabs: readonly Tab[] = [
  { name: 'entertainment', label: 'tab_home', off: 'assets/tab/hhh_ic_28_home_off.png', on: 'assets/tab/hhh_ic_28_home_on.png' },
  { name: 'discover', label: 'home_tab_ugc', off: 'assets/tab/hhh_ic_28_planet_off.png', on: 'assets/tab/hhh_ic_28_planet_on.png' },
  { name: 'party', label: 'tab_party', off: 'assets/tab/tab_ic_home_party.png', on: 'assets/tab/tab_ic_home_party_sel.png' },
  { name: 'message', label: 'tab_message', off: 'assets/tab/hhh_ic_28_im_off.png', on: 'assets/tab/hhh_ic_28_im_on.png' },
  { name: 'me', label: 'tab_me', off: 'assets/tab/hhh_ic_28_me_off.png', on: 'assets/tab/hhh_ic_28_me_on.png' },
];

/**
 * The tap is told before the tab changes, and also when the tab was already chosen, where
 * selecting alone would change nothing.
 */
function choose(tab: HomeTab) {
  postEvent(homeTabTapped, tab);
  selectHomeTab(tab);
}

export function MainTabBar() {
  const current = currentHomeTab.value;
  // This has to agree with darkTabs in MainPage, which names the dark tabs instead of the light
  // ones. A new tab would be dark here but light there until it is added to one of them.
  const isDark = current !== 'message' && current !== 'me';
  return (
    <nav
      class={`z-1 flex shrink-0 items-end pb-[env(safe-area-inset-bottom)] ${isDark ? 'bg-night text-white/50' : 'bg-white text-ink-quiet'}`}
    >
      {tabs.map(({ name, label, off, on }) => (
        <button
          key={name}
          type="button"
          aria-current={name === current ? 'page' : undefined}
          class={`pressable flex min-h-14 flex-1 py-1 flex-col items-center justify-center gap-0.5 ${name === current ? (isDark ? 'text-white' : 'text-ink') : ''}`}
          onClick={() => choose(name)}
        >
          {name === 'party' ? (
            <PartyMark lit={isDark} label={lookupMessage(label)} />
          ) : (
            <>
              <span class="relative">
                <Picture name={name === current ? on : off} class="size-7" />
                <Badge tab={name} />
              </span>
              <span class="text-2xs">{lookupMessage(label)}</span>
            </>
          )}
        </button>
      ))}
    </nav>
  );
}

/** The way to the party rises over the bar. */
function PartyMark({ lit, label }: { lit: boolean; label: string }) {
  // No text stands under this picture, so the label goes to the picture itself. Whether it is lit
  // depends on the bar being dark, not on the party tab being chosen: it is lit on the home tab
  // too.
  return (
    <span
      class={`relative -mt-2.5 grid size-13 place-items-center rounded-full ${lit ? 'bg-linear-to-br from-accent-bright to-accent text-on-accent' : 'bg-accent/20 text-accent'}`}
    >
      <Picture name="assets/tab/tab_ic_home_party.png" label={label} class="size-8" />
      <Badge tab="party" />
    </span>
  );
}

/**
 * A number shows as a count and only above zero, anything else as a dot if it is truthy: 3 gives a
 * count, 0 nothing, true a dot. The home tab returns before homeTabBadges is read.
 */
function Badge({ tab }: { tab: HomeTab }) {
  if (tab === 'entertainment') return null;
  const badge = homeTabBadges[tab].value;
  if (typeof badge === 'number') return badge > 0 ? <CountBadge count={badge} class="absolute -top-1 inset-s-4.5 text-2xs" /> : null;
  return badge ? <RedDot size={8} class="absolute top-0 inset-e-0" /> : null;
}
