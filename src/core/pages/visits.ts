import { watchLateFrames } from '#platform/lateFrames';
import { logInfo } from '../log';
import { type Scope, watch } from '../scope';
import { openPages, type StackEntry } from './stack';

/** The web address that a page shows, without its query: that may say who the user is. */
const linkOf = ({ name, parameters }: StackEntry) => (name === 'webview' ? String(parameters.url).split(/[?#]/, 1)[0] : '');

/** So long a page seems to have stopped. */
const FROZEN_MS = 700;

/** Tells in the log which page was on top, for how long, and how often it was late to draw. */
export function logPageVisits(scope: Scope): void {
  let shown: StackEntry | undefined;
  let since = 0;
  let late = { slow: 0, frozen: 0 };
  scope.own(watchLateFrames((ms) => void late[ms < FROZEN_MS ? 'slow' : 'frozen']++));
  watch(scope, () => {
    const next = openPages.value.at(-1);
    if (next === shown) return;
    const now = Date.now();
    if (shown) {
      const seconds = Math.trunc((now - since) / 1000);
      const frames = `slow frames:${late.slow} frozen:${late.frozen}`;
      logInfo('router_manager', `app_page_out: pageId: ${shown.name}  duration:${seconds} link:${linkOf(shown)} ${frames}`);
    }
    if (next) {
      const before = shown?.name ?? '';
      logInfo('router_manager', `app_page_enter: pageId: ${next.name} prePageId: ${before} enterPageTime: ${now} link:${linkOf(next)}`);
    }
    shown = next;
    since = now;
    late = { slow: 0, frozen: 0 };
  });
}
