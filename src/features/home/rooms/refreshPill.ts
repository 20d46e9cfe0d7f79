import { signal } from '@preact/signals';
import { logError } from '#core/log';
import { jumpTo } from '#ui/motion';

const REFRESH_LIMIT_MS = 15_000;
const SMOOTH_UP_TO = 600;

export type PillState = 'none' | 'toTop' | 'refresh' | 'refreshing';

/** What floats over a long list: on the way down it offers fresh rooms, on the way up the top. */
export function createRefreshPill(refresh: () => Promise<unknown>) {
  const state = signal<PillState>('none');
  /** Several lists may stand side by side, each with the place where it was last. */
  const places = new Map<HTMLElement, number>();

  function follow(element: HTMLElement) {
    const { scrollTop } = element;
    const delta = scrollTop - (places.get(element) ?? 0);
    places.set(element, scrollTop);
    if (state.peek() === 'refreshing') return;
    if (scrollTop <= 0) state.value = 'none';
    else if (delta) state.value = delta > 0 ? 'refresh' : 'toTop';
  }

  function scrollToTop() {
    for (const list of places.keys()) {
      if (list.scrollTop > SMOOTH_UP_TO) jumpTo(list, 0);
      else list.scrollTo({ top: 0, behavior: 'smooth' });
    }
  }

  async function refreshFromTop() {
    if (state.peek() === 'refreshing') return;
    state.value = 'refreshing';
    scrollToTop();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const limit = new Promise((_, refuse) => {
      timer = setTimeout(() => refuse(new Error('it took too long')), REFRESH_LIMIT_MS);
    });
    try {
      await Promise.race([refresh(), limit]);
    } catch (error) {
      logError('home', 'refresh fail:', error);
    }
    clearTimeout(timer);
    state.value = 'none';
  }

  function tap() {
    if (state.peek() === 'toTop') scrollToTop();
    else if (state.peek() === 'refresh') void refreshFromTop();
  }

  /** The tab of the list was tapped while it was the chosen one already. */
  const tapAgain = () => ([...places.keys()].some(({ scrollTop }) => scrollTop > 0) ? scrollToTop() : void refreshFromTop());

  return { state, follow, tap, tapAgain, scrollToTop };
}

export type RefreshPill = ReturnType<typeof createRefreshPill>;
