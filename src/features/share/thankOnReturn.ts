import { setScopedTimeout } from '#core/scope';
import { appScope } from '#core/session';
import type { PlainMessageKey } from '#l10n';
import { isForeground } from '#platform/foreground';
import { showLocalizedToast } from '#ui/overlay';

const LONGEST_MS = 60_000;

/** Other apps don't tell what became of it: whoever comes back from one soon has most likely sent it. */
export function thankOnReturn(thanks: PlainMessageKey): void {
  const wait = appScope.child('sharing outside');
  // A phone that has stopped the page meanwhile ends the wait too late.
  const latest = Date.now() + LONGEST_MS;
  let wasAway = false;
  wait.own(
    isForeground.subscribe((isHere) => {
      if (isHere && wasAway) {
        if (Date.now() <= latest) showLocalizedToast(thanks);
        queueMicrotask(wait.end);
      }
      wasAway ||= !isHere;
    }),
  );
  setScopedTimeout(wait, wait.end, LONGEST_MS);
}
