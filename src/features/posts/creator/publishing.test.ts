/*
 * Puts publishPost to the test against a running service whose database the tests read and change
 * directly. A trigger that aborts inserts into post stands for a service that fails, endSession
 * for a writer who leaves, and isOnline for the network. The tests share one service, one session
 * at a time and the postUploads list, so each signs in a newly made person.
 */
import { expect, test, vi } from 'vitest';
import { isOnline } from '#core/rpc';
import { endSession, startSession } from '#core/session';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { postUploads, publishPost, restoreDrafts } from './publishing';

const service = await connectToService();
/**
 * Taken before the stub takes its place: a stub that looked up the global fetch when called would
 * call itself without end.
 */
const { fetch } = globalThis;

test('another try of a post sends its files no second time, and so is the same request', async () => {
  vi.stubGlobal('fetch', (path: string, options: RequestInit) => fetch(service.address + path, options)); // as in a page
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const voice = { clip: new File(['OggS and what was said'], 'voice.ogg', { type: 'audio/ogg' }), seconds: 2 };
  const draft = { content: 'Listen', files: [], voice, topicId: 0n };
  // Only the post fails here. The file has gone up by then, as send uploads before it calls
  // createPost.
  service.database.run('CREATE TRIGGER closed BEFORE INSERT ON post BEGIN SELECT RAISE(ABORT, "closed"); END');
  expect(await publishPost(draft)).toBeUndefined();
  service.database.run('DROP TRIGGER closed');
  expect(postUploads.value).toMatchObject([{ state: 'failed', draft }]);
  // It has to be the same draft object: both the failed entry and the uploaded files are found by
  // identity, not by content.
  expect((await publishPost(draft))?.attachments).toHaveLength(1);
  expect(service.database.all('SELECT * FROM upload')).toHaveLength(1);
});

test('a post that is on its way when its writer signs out is shown to nobody else, nor published under their name', async () => {
  const [ana, ben] = [signedInPerson(service), signedInPerson(service)];
  startSession(ana.uid, ana.token);
  // Not awaited, so that the session can end in between. The entry is in the list already, because
  // publishPost shows it before its first await.
  const published = publishPost({ content: 'For my friends', files: [], topicId: 0n });
  expect(postUploads.value).toMatchObject([{ state: 'sending' }]);
  endSession();
  expect(postUploads.value).toEqual([]);
  startSession(ben.uid, ben.token);
  await published;
  expect(service.database.all('SELECT content FROM post WHERE uid = ?', [ben.uid])).toEqual([]);
});

test('who writes a second post while the first is on its way loses neither, also when both fail', async () => {
  const ana = signedInPerson(service);
  startSession(ana.uid, ana.token);
  const drafts = ['First', 'Second'].map((content) => ({ content, files: [], topicId: 0n }));
  service.database.run('CREATE TRIGGER closed BEFORE INSERT ON post BEGIN SELECT RAISE(ABORT, "closed"); END');
  // Both may start in the same millisecond. Their keys still differ, since they end in the length
  // of the list: _0 for the first, _1 for the second.
  await Promise.all(drafts.map(publishPost));
  service.database.run('DROP TRIGGER closed');
  endSession();
  startSession(ana.uid, ana.token);
  // Signing out has emptied the list but not the box on the device, from which both drafts come
  // back.
  await restoreDrafts();
  await Promise.all(postUploads.value.map(({ draft }) => publishPost(draft)));
  expect(service.database.all('SELECT content FROM post WHERE uid = ? ORDER BY content', [ana.uid])).toEqual([
    { content: 'First' },
    { content: 'Second' },
  ]);
  expect(postUploads.value).toEqual([]);
});

test('a post that is written without a network is published once it is back', async () => {
  const ana = signedInPerson(service);
  startSession(ana.uid, ana.token);
  isOnline.value = false;
  const published = publishPost({ content: 'From the train', files: [], topicId: 0n });
  expect(postUploads.value).toMatchObject([{ state: 'sending' }]);
  isOnline.value = true;
  expect((await published)?.content).toBe('From the train');
  expect(postUploads.value).toEqual([]);
});
