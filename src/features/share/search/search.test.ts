/*
 * Checks against a test service that a number finds the person whose uid it is, and that '2024',
 * which stands in a nickname, finds the person called so.
 */
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { search } from './search';

const service = await connectToService();

test('a number finds whose it is, or else whoever is called so', async () => {
  const [me, other] = [signedInPerson(service), signedInPerson(service, { nickname: '2024' })];
  startSession(me.uid, me.token);
  expect((await search(`${other.uid}`)).user).toMatchObject([{ uid: other.uid }]);
  expect((await search('2024')).user).toMatchObject([{ uid: other.uid }]);
});
