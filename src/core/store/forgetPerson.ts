import { removeUserDatabase } from '#core/database/database';
import { removeFiles } from '#core/files/files';
import { flushLog } from '#core/files/logFiles';
import { logError } from '#core/log';
import { localTexts } from '#platform/localTexts';
import { openBox } from './box';
import { searchesOf, takeOverSearches } from './userSettings';

/** Leaves nothing of a person who has signed out that the next one at this device could read. What they chose and have seen stays. */
export async function forgetPerson(uid: bigint): Promise<void> {
  takeOverSearches(uid);
  localTexts.removeBelow(searchesOf(uid));
  // How far this device has followed the service's lists: what was here of them goes, and comes anew with the person.
  const forgetPlaces = async (name: string) => {
    const places = await openBox<object | bigint>(name);
    await places.setAll([...places.entries.keys()].filter((key) => key.endsWith(`${uid}`)).map((key) => [key, undefined]));
  };
  // The log quotes what was sent and looked for.
  const forgetLog = () => flushLog().then(() => removeFiles('log'));
  const steps = [
    removeUserDatabase(uid),
    forgetPlaces('user_sync_seq_box'),
    forgetPlaces('user_seq_box'),
    removeFiles('im'),
    forgetPlaces('last_visit'),
    forgetLog(),
  ];
  for (const step of await Promise.allSettled(steps)) {
    if (step.status === 'rejected') logError('login', 'something of the person stays on the device', step.reason);
  }
}
