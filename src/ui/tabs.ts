import { signal } from '@preact/signals';

let count = 0;

/** Which tab is chosen. A `BadgeTabBar` and the `BadgeTabPageView` under it share one. */
export function createTabController(initial = 0) {
  const index = signal(initial);
  /** How far the pages are dragged away from the chosen tab: 0.25 is a quarter of the way to the next one. */
  const drag = signal(0);

  function select(next: number) {
    drag.value = 0;
    index.value = next;
  }

  return { id: `tabs-${++count}`, index, drag, select };
}

export type TabController = ReturnType<typeof createTabController>;

export const tabId = (tabs: TabController, index: number) => `${tabs.id}-tab-${index}`;
export const panelId = (tabs: TabController, index: number) => `${tabs.id}-page-${index}`;
