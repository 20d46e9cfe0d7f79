/*
 * Plays the start of the app after an upload was cut short: the picture and its owner are already
 * stored, and keepNewFace has to deliver the one and clear it away.
 */
import { expect, test, vi } from 'vitest';
import { readFile, writeFiles } from '#core/files/files';
import { sessionScope, startSession } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { keepNewFace } from './newFace';

// The refresh runs at once here, so keepNewFace sends without waiting for a push connection.
vi.mock('#core/push', () => ({ whenHeard: (refresh: () => unknown) => void refresh() }));
vi.mock('#platform/transfer', () => ({
  putFile: (body: Blob, url: string) => fetch(service.address + url, { method: 'PUT', body }), // a browser knows the host
}));

const service = await connectToService({ world: 'still' });

test('a face that was on its way when the app was closed arrives as it is opened again', async () => {
  const { uid, token } = signedInPerson(service);
  const picture = new File([Buffer.from('ffd8ffe000104a464946', 'hex')], 'avatar.jpg', { type: 'image/jpeg' });
  await writeFiles([['new_face', picture]]);
  // The owner must equal the current user's id as text, or keepNewFace leaves the picture unsent.
  preferenceStore.set('new_face_of', `${uid}`);
  startSession(uid, token);
  keepNewFace(sessionScope());
  const face = () => service.database.get<{ avatar_key: string }>('SELECT avatar_key FROM profile WHERE uid = ?', [uid])?.avatar_key;
  await until(() => expect(face()).toMatch(/^image/));
  // forgetNewFace doesn't wait for the file's removal, hence the polling.
  await until(async () => expect(await readFile('new_face')).toBeUndefined());
});
