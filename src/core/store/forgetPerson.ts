import { removeUserDatabase } from '#core/database/database';
import { removeFiles } from '#core/files/files';
import { flushLog } from '#core/files/logFiles';
import { logError } from '#core/log';
import { localTexts } from '#platform/localTexts';
import { forgetPlaces } from './places';
import { searchesOf, takeOverSearches } from './userSettings';

/** Leaves nothing of a person who has signed out that the next one at this device could read. What they chose and have seen stays. */
export async function forgetPerson(uid: bigint): Promise<void> {
  takeOverSearches(uid);
  localTexts.removeBelow(searchesOf(uid));
  // The log quotes what was sent and looked for.
  const forgetLog = () => flushLog().then(() => removeFiles('log'));
  const steps = [
    removeUserDatabase(uid),
    forgetPlaces(uid, 'user_sync_seq_box', 'user_seq_box', 'last_visit'),
    removeFiles('im'),
    forgetLog(),
  ];
  for (const step of await Promise.allSettled(steps)) {
    if (step.status === 'rejected') logError('login', 'something of the person stays on the device', step.reason);
  }
}
