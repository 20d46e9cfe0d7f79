/*
 * Signs a person in against a test service, posts a fault as an event and waits until its text is
 * stored as feedback under that person's uid.
 */
import { expect, test } from 'vitest';
import { postEvent } from '#core/events';
import { appScope, startSession } from '#core/session';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { faultReported } from '#ui/lists/SafePart';
import { answerFaultReports } from './tellAboutFault';

const service = await connectToService();

test('a fault that somebody reports from a part of a page arrives', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  answerFaultReports(appScope);
  postEvent(faultReported, new Error('this card is odd'));
  await until(() => {
    const { text } = service.database.get<{ text: string }>('SELECT text FROM feedback WHERE uid = ?', [uid])!;
    // Bound only at the start, since the stack follows the message.
    expect(text).toMatch(/^ui has error: Error: this card is odd/);
  });
});
