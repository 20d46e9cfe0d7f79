import { forgetSynced, openUserDatabase } from '#core/database/database';
import { clearDownloads } from '#core/files/download';
import { startLogFiles } from '#core/files/logFiles';
import { logError } from '#core/log';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { type StorageTrouble, storageTrouble } from '#core/store/trouble';
import { lookupMessage } from '#l10n';
import { keepStores } from '#platform/deviceStore';
import { type Question, showTwoButtonDialog } from '#ui/overlay';

/** Keeps the log, opens the database of whoever signs in, and tells the person what goes wrong with the stores. */
export function startStores(scope: Scope): void {
  startLogFiles(scope);
  watch(scope, () => {
    const uid = currentUserId.value;
    if (uid) openUserDatabase(uid).then(keepStores, (error) => logError('db_init_cb', 'the database could not be opened', error));
  });

  const told = new Set<StorageTrouble>();
  watch(scope, () => {
    const trouble = storageTrouble.value;
    if (!trouble || told.has(trouble)) return;
    told.add(trouble); // once is enough: most troubles meet every write that follows
    if (trouble === 'lost') return void fetchAnew();
    queueMicrotask(() => void showTwoButtonDialog(noticeOf(trouble)));
  });
}

/** As on a new device: what is shown now would otherwise be missing from the next start on. */
async function fetchAnew(): Promise<void> {
  await forgetSynced(currentUserId.peek());
  location.reload();
}

function noticeOf(trouble: Exclude<StorageTrouble, 'lost'>): Question {
  const message = lookupMessage(`storage_${trouble}`);
  if (trouble === 'full') return { message, confirmLabel: lookupMessage('storage_full_button'), onConfirm: clearDownloads, stacked: true };
  if (trouble === 'outdated') return { message, confirmLabel: lookupMessage('game_reload'), onConfirm: () => location.reload() };
  return { message, single: true };
}
