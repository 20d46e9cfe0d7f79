/*
 * Puts the storage, file, upload, log and recorder functions on `window`, since code that a test
 * runs in the page can't use the test's own imports.
 */
import * as database from '#core/database/database';
import * as files from '#core/files/files';
import { shrinkIfNeeded } from '#core/files/shrink';
import { ossUploadFile } from '#core/files/upload';
import { recentLog } from '#core/log';
import { openBox } from '#core/store/box';
import { storageTrouble } from '#core/store/trouble';
import { startRecording } from '#platform/recorder';

const stores = {
  ...database,
  ...files,
  shrinkIfNeeded,
  ossUploadFile,
  openBox,
  recentLog,
  storageTrouble,
  startRecording,
};
declare global {
  interface Window {
    stores: typeof stores;
  }
}
window.stores = stores;
