import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { preferenceStore } from '#core/store/settings';
import { appVersion } from '#core/version';
import { lookupMessage } from '#l10n';
import { App } from '#proto/app/app_pb';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';

const SEEN = 'RedPointHiveKey';

let latest = '';
/** There is a newer version than the one that runs, and the person hasn't heard of it yet. */
export const isUpdateNew = signal(false);

/** Points to a new version the first time that the settings are open. */
export async function lookForUpdate(): Promise<void> {
  try {
    const { versionName, redPoint } = await unaryCall(App.method.checkForUpdates, {}, { silent: true });
    latest = versionName;
    isUpdateNew.value = redPoint && preferenceStore.get(SEEN) !== versionName;
    preferenceStore.set(SEEN, versionName);
  } catch (error) {
    logWarn('update', 'the service does not tell its version', error);
  }
}

/** An app that was left open is still the one of that day: opening it anew brings the new one. */
export async function offerUpdate(): Promise<void> {
  if (!latest || latest === appVersion) return showLocalizedToast('my_setting_latest');
  isUpdateNew.value = false;
  const isWanted = await showTwoButtonDialog({
    title: lookupMessage('update_title'),
    message: latest,
    confirmLabel: lookupMessage('update_dialog_button_normal'),
    cancelLabel: lookupMessage('update_dialog_button_cancel'),
  });
  if (isWanted) location.reload();
}
