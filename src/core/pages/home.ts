import { batch, type Signal, signal } from '@preact/signals';
import { defineEvent, postEvent } from '../events';
import type { PageParameters } from './names';

export const homeTabs = ['entertainment', 'discover', 'party', 'message', 'me'] as const;
export type HomeTab = (typeof homeTabs)[number];

const homeParts = ['game', 'party', 'match', 'playmate'] as const;
const discoverSubTabs = ['follow', 'trend', 'topic', 'playWall'] as const;
const playWallGames = ['mobile_legends', 'stumble_guys', 'free_fire', 'other'] as const;

/** Where the device keeps the place of the tab that the service wants first */
export const firstTabKey = 'mainTabPosition';

/** What the home page shows: links choose it, tabs follow it. */
export const currentHomeTab = signal<HomeTab>('entertainment');
export const discoverSubTab = signal<(typeof discoverSubTabs)[number]>('trend');
/** The game that a link has named */
export const playWallGame = signal<(typeof playWallGames)[number] | undefined>(undefined);

/** The first tab has its rooms, or has said why not. */
export const isHomeFilled = signal(false);

/** Unread numbers and dots on the tab bar. The features that count them keep them up to date. */
export const homeTabBadges = { discover: signal(false), party: signal(false), message: signal(0), me: signal(false) };

/** The person tapped a tab, also when it was the current one already. */
export const homeTabTapped = defineEvent<HomeTab>('homeTabTapped');

function choose<T extends string>(holder: Signal<T>, names: readonly T[], name: string, fallback: T | undefined) {
  holder.value = names.find((known) => known === name) ?? fallback ?? holder.peek();
}

export const selectHomeTab = (name: string): void => choose(currentHomeTab, homeTabs, name, 'entertainment');

/** What a link wants of the first tab: one of its parts, perhaps a kind of room in it, or just its top. */
export interface HomePart {
  readonly part: (typeof homeParts)[number];
  /** 0 for all */
  readonly kind: number;
  readonly isTop: boolean;
}
export const homePartAsked = defineEvent<HomePart>('HomePartEvent', { waits: true });

export function selectEntertainmentSubTab(name: string, { tertiary = '', position = '' } = {}): void {
  const part = homeParts.find((known) => known === name) ?? 'game';
  postEvent(homePartAsked, { part, kind: Number(tertiary) || 0, isTop: position === 'top' });
}

export function selectDiscoverSubTab(name: string, tertiary = ''): void {
  batch(() => {
    choose(discoverSubTab, discoverSubTabs, name, 'playWall');
    if (tertiary && discoverSubTab.peek() === 'playWall')
      playWallGame.value = playWallGames.find((known) => known === tertiary) ?? 'mobile_legends';
  });
}

/** What links ask of the home page. They wait for a home page that opens later. */
export const quickMatchAsked = defineEvent<QuickMatch>('QuickMatchEvent', { waits: true });
export const quickMatchDialogAsked = defineEvent<string>('QuickMatchDialogEvent', { waits: true });
export const hostOrderMatchAsked = defineEvent('HostOrderMatchEvent', { waits: true });
export const gamersInRoomAsked = defineEvent('MLBBGamerInRoomEvent', { waits: true });
export const homePanelAsked = defineEvent('HomePanelEvent', { waits: true });
export const treasureBoxAsked = defineEvent('ShowTreasureBoxEvent', { waits: true });

export interface QuickMatch {
  readonly matchType: number;
  readonly tabId: number;
  readonly secondaryTabIds: readonly number[];
}

/** A link asks for the championship while its page is on top. */
export const championshipAsked = defineEvent<PageParameters<'championship'>>('ChampionshipParamsEvent');
