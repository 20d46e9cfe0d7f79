import { noteLost, openUserDatabase } from '#core/database/database';
import { clearDownloads } from '#core/files/download';
import { startLogFiles } from '#core/files/logFiles';
import { logError } from '#core/log';
import { isOnline } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { type StorageTrouble, storageTrouble } from '#core/store/trouble';
import { currentRoom } from '#features/room/currentRoom';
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
      if (isOpen) void fetchAnew();
      return;
    }
    told.add(trouble); // once is enough: most troubles meet every write that follows
    void showInTurn(() => showTwoButtonDialog(noticeOf(trouble)), { kind: 'news' });
  });
}

/**
 * As on a new device: what is shown now would otherwise be missing from the next start on. This waits for the network, which the
 * app itself may need, until the person is out of their room and has their hands free, and until all that they sent has arrived.
 */
async function fetchAnew(): Promise<void> {
  noteLost(currentUserId.peek());
  const session = sessionScope();
  const { allSent, isAnythingUnsent } = await import('#features/chat/sending/sending'); // the start can do without
  const mayGo = () => isOnline.value && !currentRoom.value;
  let hasGone = false;
  const go = () => {
    hasGone = true;
    location.reload();
  };
  while (!hasGone && !session.ended) {
    await new Promise<void>((resolve) => {
      const waiting = session.child('fetch anew');
      waiting.own(resolve);
      watch(waiting, () => void (mayGo() && queueMicrotask(waiting.end)));
    });
    await allSent();
    await showInTurn(go, { kind: 'news', when: () => mayGo() && !isAnythingUnsent() });
  }
}

function noticeOf(trouble: Exclude<StorageTrouble, 'lost'>): Question {
  const message = lookupMessage(`storage_${trouble}`);
  if (trouble === 'full') return { message, confirmLabel: lookupMessage('storage_full_button'), onConfirm: clearDownloads, stacked: true };
  if (trouble === 'outdated') return { message, confirmLabel: lookupMessage('game_reload'), onConfirm: () => location.reload() };
  return { message, single: true };
}
