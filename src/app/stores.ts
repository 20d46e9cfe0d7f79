import { noteLost, openUserDatabase } from '#core/database/database';
import { clearDownloads } from '#core/files/download';
import { startLogFiles } from '#core/files/logFiles';
import { logError } from '#core/log';
import { isOnline } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { type StorageTrouble, storageTrouble } from '#core/store/trouble';
import { lookupMessage } from '#l10n';
import { keepStores } from '#platform/deviceStore';
import { type Question, showInTurn, showTwoButtonDialog } from '#ui/overlay';

/** Keeps the log, opens the database of whoever signs in, and tells the person what goes wrong with the stores. */
export function startStores(scope: Scope): void {
  startLogFiles(scope);
  /** Before, an empty file is no loss: `openUserDatabase` sees to it. */
  let isOpen = false;
  watch(scope, () => {
    const uid = currentUserId.value;
    isOpen = false;
    const opened = () => {
      isOpen = uid === currentUserId.peek();
      return keepStores();
    };
    if (uid) openUserDatabase(uid).then(opened, (error) => logError('db_init_cb', 'the database could not be opened', error));
  });

  const told = new Set<StorageTrouble>();
  watch(scope, () => {
    const trouble = storageTrouble.value;
    if (!trouble || told.has(trouble)) return;
    if (trouble === 'lost') {
      storageTrouble.value = undefined; // it may happen again
      if (isOpen) fetchAnew(scope);
      return;
    }
    told.add(trouble); // once is enough: most troubles meet every write that follows
    void showInTurn(() => showTwoButtonDialog(noticeOf(trouble)), { kind: 'news' });
  });
}

/** As on a new device: what is shown now would otherwise be missing from the next start on. Without a network the app may be gone as well. */
function fetchAnew(scope: Scope): void {
  noteLost(currentUserId.peek());
  watch(scope, () => {
    if (isOnline.value) location.reload();
  });
}

function noticeOf(trouble: Exclude<StorageTrouble, 'lost'>): Question {
  const message = lookupMessage(`storage_${trouble}`);
  if (trouble === 'full') return { message, confirmLabel: lookupMessage('storage_full_button'), onConfirm: clearDownloads, stacked: true };
  if (trouble === 'outdated') return { message, confirmLabel: lookupMessage('game_reload'), onConfirm: () => location.reload() };
  return { message, single: true };
}
