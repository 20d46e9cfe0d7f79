import { logInfo } from '../log';
import { type Scope, watch } from '../scope';
import { openPages, type StackEntry } from './stack';

/** The web address that a page shows, without its query: that may say who the user is. */
const linkOf = ({ name, parameters }: StackEntry) => (name === 'webview' ? String(parameters.url).split(/[?#]/, 1)[0] : '');

/** Tells in the log which page was on top, and for how long. */
export function logPageVisits(scope: Scope): void {
  let shown: StackEntry | undefined;
  let since = 0;
  watch(scope, () => {
    const next = openPages.value.at(-1);
    if (next === shown) return;
    const now = Date.now();
    if (shown) {
      const seconds = Math.trunc((now - since) / 1000);
      logInfo('router_manager', `app_page_out: pageId: ${shown.name}  duration:${seconds} link:${linkOf(shown)}`);
    }
    if (next) {
      const before = shown?.name ?? '';
      logInfo('router_manager', `app_page_enter: pageId: ${next.name} prePageId: ${before} enterPageTime: ${now} link:${linkOf(next)}`);
    }
    shown = next;
    since = now;
  });
}
