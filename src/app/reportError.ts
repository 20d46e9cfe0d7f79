import { logError, logInfo } from '#core/log';
import { ServiceError } from '#core/rpc/serviceError';
import { requestErrorText } from '#l10n';
import { isForeground } from '#platform/foreground';
import { showToast } from '#ui/overlay';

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
