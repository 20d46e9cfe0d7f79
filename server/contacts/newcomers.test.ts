import { afterAll, beforeAll, expect, test } from 'vitest';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { type RunningService, startService } from '#server/service';
import { callAs, signedInPerson } from '#server/testing';

let service: RunningService;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());

function person(days: number) {
  const { uid, token } = signedInPerson(service);
  service.database.run('UPDATE account SET created_at = ? WHERE uid = ?', [Date.now() - days * 86_400_000, uid]);
  return { uid, greeting: callAs(service, CloseFriend, token) };
}

test('who has been here for a while greets newcomers, each of them once', async () => {
  const [ana, ben, old] = [person(30), person(1), person(20)];
  const newcomersOf = async ({ greeting }: typeof ana) =>
    (await greeting.getRecommendUserList({})).userInfoList.map(({ userInfo }) => userInfo?.uid);
  expect(await newcomersOf(ben)).toEqual([]);
  expect(await newcomersOf(ana)).toEqual([ben.uid]);

  await ana.greeting.batchSendHelloMessage({ uids: [ben.uid, old.uid], helloMsg: 'Welcome!' });
  await ana.greeting.batchSendHelloMessage({ uids: [ben.uid], helloMsg: 'Welcome!' });
  expect(service.database.all('SELECT receiver FROM message WHERE sender = ?', [ana.uid])).toEqual([{ receiver: ben.uid }]);
  expect(await newcomersOf(ana)).toEqual([]);
});
