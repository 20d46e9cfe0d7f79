import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { findWhereabouts, type Whereabouts } from '#core/whereabouts';
import { isLocationOff } from '#platform/position';
import { showLocalizedToast } from '#ui/overlay';
import { requestPermission } from '#ui/permissions';

const LONGEST_WAIT_MS = 10_000;

/** Finds the city in which the person is. Only their tap should begin it: the browser may ask them. */
export function createLocator() {
  const state = signal<'none' | 'locating' | 'failed' | Whereabouts>('none');
  let search: Promise<unknown> = Promise.resolve();

  /** One search at a time. Nothing comes back when the person refuses, changes their mind or, after a word about it, can't be found. */
  async function locate(): Promise<Whereabouts | undefined> {
    if (state.peek() === 'locating') return undefined;
    const found = find();
    search = found;
    return found;
  }
  async function find() {
    state.value = 'locating';
    let found: Whereabouts | undefined;
    try {
      if (await requestPermission('location')) found = await findWhereabouts();
    } catch (error) {
      logWarn('location', 'no place was found', error);
      const isOff = isLocationOff(error);
      showLocalizedToast(isOff ? 'ugc_post_creater_location_service_need_active' : 'ugc_post_creater_location_fail_toast');
    }
    if (state.peek() !== 'locating') return undefined;
    state.value = found ?? 'failed';
    return found;
  }
  const clear = () => {
    state.value = 'none';
  };
  /** Waits for a search that is under way, but not for long. */
  const settled = () => Promise.race([search, new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT_MS))]);
  return { state, locate, clear, settled };
}
