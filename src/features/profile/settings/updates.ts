import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { preferenceStore } from '#core/store/settings';
import { appVersion } from '#core/version';
import { App, type CheckForUpdatesResp, UpdateMode } from '#proto/app/app_pb';
import { showInTurn, showLocalizedToast } from '#ui/overlay';

const SEEN = 'RedPointHiveKey';

/** There is a newer version than the one that runs, and the person hasn't heard of it yet. */
export const isUpdateNew = signal(false);

/** Points to a new version the first time that the settings are open. */
export async function lookForUpdate(): Promise<void> {
  try {
    const { versionName, redPoint } = await unaryCall(App.method.checkForUpdates, {}, { silent: true });
    isUpdateNew.value = redPoint && preferenceStore.get(SEEN) !== versionName;
    preferenceStore.set(SEEN, versionName);
  } catch (error) {
    logWarn('update', 'the service does not tell its version', error);
  }
}

// An app that was left open is still the one of that day: opening it anew brings the new one.
const isNewer = ({ versionName }: CheckForUpdatesResp) => versionName !== '' && versionName !== appVersion;

let isShown = false;
/** Whoever has closed it isn't asked again until the app is opened anew. */
let isClosed = false;

async function showUpdate(update: CheckForUpdatesResp): Promise<void> {
  if (isShown) return;
  isShown = true;
  try {
    await (await import('./showUpdateDialog')).showUpdateDialog(update);
    isClosed = true;
  } finally {
    isShown = false;
  }
}

/** The person asks for a new version. */
export async function offerUpdate(): Promise<void> {
  const update = await unaryCall(App.method.checkForUpdates, {});
  isUpdateNew.value = false;
  if (isNewer(update)) await showUpdate(update);
  else showLocalizedToast('my_setting_latest');
}

/** A new version offers itself, and one without which the service doesn't go on stays until it was taken. */
export async function checkUpdate(): Promise<void> {
  const update = await unaryCall(App.method.checkForUpdates, {}, { silent: true });
  if (!isNewer(update)) return;
  if (update.mode === UpdateMode.MODE_ENFORCE) await showUpdate(update);
  else if (update.mode === UpdateMode.MODE_NORMAL && !isClosed) await showInTurn(() => showUpdate(update), { when: () => !isClosed });
}
