/*
 * Runs requests for logs against a test service, from the stored request to the feedback that
 * answers it.
 */
import { expect, test } from 'vitest';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, sessionScope, startSession } from '#core/session';
import { askForLogs } from '#server/configuration/feedback';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { keepAskedLogs } from './askedLogs';

const service = await connectToService();

test('who is asked for the log of a day sends it once: with the next start, or at once', async () => {
  const { uid, token } = signedInPerson(service);
  const ask = () => service.database.run("INSERT INTO asked_log (uid, comment, since) VALUES (?, 'No sound', 1767225600)", [uid]);
  const answers = () => service.database.all('SELECT text FROM feedback WHERE uid = ?', [uid]);
  ask();
  keepPersonalPush(appScope);
  startSession(uid, token);
  keepAskedLogs(sessionScope());
  await until(() => expect(answers()).toEqual([{ text: 'No sound' }]));
  // The service drops a request once it is answered, so a later look finds nothing.
  expect(service.database.get('SELECT 1 FROM asked_log WHERE uid = ?', [uid])).toBeUndefined();

  // A new request after the first was dropped. It needs another id, because the app keeps a mark
  // for each id it has answered and would skip this one.
  ask();
  askForLogs(service);
  await until(() => expect(answers()).toHaveLength(2));
  askForLogs(service);
  expect(answers()).toHaveLength(2);
});
