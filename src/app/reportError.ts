import { codeOutdated } from '#core/code/fetchCode';
import { subscribeEvent } from '#core/events';
import { logError, logInfo } from '#core/log';
import { ServiceError } from '#core/rpc/serviceError';
import type { Scope } from '#core/scope';
import { lookupMessage, requestErrorText } from '#l10n';
import { isForeground } from '#platform/foreground';
import { showToast, showTwoButtonDialog } from '#ui/overlay';

/** Browsers report it when a layout takes two steps; nothing is wrong then. */
const noise = /ResizeObserver loop/;
const unimplemented = 12;

/** The end of every failure that nobody caught: what the server refused is told to the person, all else to the log. */
export function reportError(error: unknown): void {
  if (!(error instanceof ServiceError)) {
    if (!noise.test(String(error))) logError('uncaught', 'error happen', error);
    return;
  }
  logInfo('uncaught', `error AlertException, silent: ${error.muted}`);
  if (error.muted) return;
  if (isForeground.value && error.code !== unimplemented) showToast(requestErrorText(error));
}

/** Asks to load the app anew, each time when a tap needs it. */
export function offerNewVersion(scope: Scope): void {
  const ask = () =>
    showTwoButtonDialog({
      message: lookupMessage('app_updated'),
      confirmLabel: lookupMessage('game_reload'),
      onConfirm: () => location.reload(),
    });
  subscribeEvent(codeOutdated, () => void ask(), scope);
}
