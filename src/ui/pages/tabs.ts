import { batch, type ReadonlySignal, signal } from '@preact/signals';

let count = 0;

/** Which tab is chosen. A `BadgeTabBar` and the `BadgeTabPageView` under it share one. */
export function createTabController(initial = 0) {
  const index = signal(initial);
  /** How far the pages are dragged away from the chosen tab: 0.25 is a quarter of the way to the next one. */
  const drag = signal(0);
  /** The pages are on their way to the chosen one: what they pass is nobody's choice. */
  const isSent = signal(false);

  function select(next: number) {
    batch(() => {
      drag.value = 0;
      index.value = next;
      isSent.value = true;
    });
  }

  /** The person drags the pages: the nearest one is chosen. */
  function follow(position: number) {
    batch(() => {
      index.value = Math.round(position);
      drag.value = position - index.value;
    });
  }

  return { id: `tabs-${++count}`, index: index as ReadonlySignal<number>, drag: drag as ReadonlySignal<number>, isSent, select, follow };
}

export type TabController = ReturnType<typeof createTabController>;

export const tabId = (tabs: TabController, index: number) => `${tabs.id}-tab-${index}`;
export const panelId = (tabs: TabController, index: number) => `${tabs.id}-page-${index}`;
