/*
 * Sends level events through keepLevelUps over a made-up stack of pages, and checks by the names
 * of the open pages when the dialog appears. One person signs out with a level still waiting,
 * another signs in between, and the first then returns to it.
 */
import { create } from '@bufbuild/protobuf';
import { anyPack } from '@bufbuild/protobuf/wkt';
import { expect, test, vi } from 'vitest';
import { closeTopPage, openPages } from '#core/pages';
import { createEntry, setEntries } from '#core/pages/stack';
import { dispatchPush } from '#core/push/subscribe';
import { endSession, sessionScope, startSession } from '#core/session';
import { LevelEventSchema } from '#proto/profile/pushes_pb';
import { until } from '#testing';
import { DIALOG, keepLevelUps } from './levelUps';

const pageNamed = (name: string) => createEntry(name, {}, { kind: 'page', draw: () => null });
const names = () => openPages.peek().map(({ name }) => name);
const shown = (...expected: string[]) => until(() => expect(names()).toEqual(expected));
const rise = (toLevel: number) =>
  dispatchPush(anyPack(LevelEventSchema, create(LevelEventSchema, { event: { case: 'levelUpgrade', value: { toLevel } } })));
async function signIn(uid: bigint) {
  startSession(uid, 'token');
  await keepLevelUps(sessionScope());
}

test('a new level is celebrated at once, in a room only after leaving it, and by nobody else', async () => {
  const home = pageNamed('main');
  setEntries([home]);
  await signIn(7n);
  rise(1);
  await shown('main', DIALOG);
  closeTopPage();

  // The views are imported dynamically, so a dialog could still open late; the imports must settle
  // before its absence proves anything.
  setEntries([home, pageNamed('channel_live')]);
  rise(2);
  await vi.dynamicImportSettled();
  expect(names()).toEqual(['main', 'channel_live']);
  endSession(); // the app was closed in the room

  // The box key ends in the uid: 8 finds nothing there, while 7 finds the event kept from the
  // room.
  setEntries([home]);
  await signIn(8n);
  await vi.dynamicImportSettled();
  expect(names()).toEqual(['main']);
  endSession();
  await signIn(7n);
  await shown('main', DIALOG);
});
