/*
 * Checks who gets to greet newcomers, what arrives, and which companions hear of a new arrival.
 * The age of an account decides nearly everything, so `person` sets it by hand. The service and
 * its database are shared: people of an earlier test remain and may turn up in later lists.
 */
import { expect, test } from 'vitest';
import { CloseFriend, type SayHelloVoice } from '#proto/closefriend/closefriend_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { signedInPerson, useService } from '#server/testing';
import { tellNewcomer } from './newcomers';

const service = await useService();

/**
 * Moves the start of the account back by so many days. In these tests 1 day counts as new, while
 * 20 and 30 days don't.
 */
function person(days: number) {
  const newcomer = signedInPerson(service, {}, { greeting: CloseFriend });
  service.database.run('UPDATE account SET created_at = ? WHERE uid = ?', [Date.now() - days * 86_400_000, newcomer.uid]);
  return newcomer;
}

test('who has been here for a while greets newcomers, each of them once', async () => {
  const [ana, ben, old] = [person(30), person(1), person(20)];
  const newcomersOf = async ({ greeting }: typeof ana) =>
    (await greeting.getRecommendUserList({})).userInfoList.map(({ userInfo }) => userInfo?.uid);
  // Ben is new himself and therefore has nobody to greet.
  expect(await newcomersOf(ben)).toEqual([]);
  expect(await newcomersOf(ana)).toEqual([ben.uid]);

  // The second uid belongs to somebody who is no longer new. It is passed over without an error,
  // and only Ben gets a message.
  await ana.greeting.batchSendHelloMessage({ uids: [ben.uid, old.uid], helloMsg: 'Welcome!' });
  expect(service.database.all('SELECT receiver FROM message WHERE sender = ?', [ana.uid])).toEqual([{ receiver: ben.uid }]);
  // The message just sent takes Ben off the list, as the two now have one between them.
  expect(await newcomersOf(ana)).toEqual([]);
});

test('all newcomers are greeted once a day, with a line to be heard if one likes', async () => {
  const [ana, ben] = [person(30), signedInPerson(service, {}, { chat: Messenger })];
  const before = await ana.greeting.getRecommendUserList({});
  expect(before.canSayHello).toBe(true);
  // Takes the second line, not the first, which is the one selected beforehand, so the test shows
  // that the choice of the caller is kept.
  const [, { voiceUrl }] = before.voiceList as [SayHelloVoice, SayHelloVoice];
  const greet = () => ana.greeting.batchSendHelloMessage({ uids: [ben.uid], helloMsg: 'Welcome!', isSendVoice: true, voiceUrl });
  await greet();
  const { syncMessages } = await ben.chat.sync({ sequenceId: 0n });
  // The words come first and the voice after them, as two messages.
  expect(syncMessages.map(({ message }) => message!.payload!.content)).toMatchObject([
    { value: { content: 'Welcome!' } },
    { case: 'audioMessage', value: { url: voiceUrl } },
  ]);
  await expect(greet()).rejects.toThrow('Come back tomorrow');
  // The words sent last are offered again next time, though nobody can be greeted any more today.
  expect(await ana.greeting.getRecommendUserList({})).toMatchObject({ canSayHello: false, defaultHelloMsg: 'Welcome!' });
});

test('companions who are about, and not new themselves, hear of somebody new', () => {
  // Only the first fits in every way: the second is new, the third has no skill to offer, and the
  // fourth is missing from `connected` below.
  const [old, fresh, customer, away] = [person(30), person(1), person(30), person(30)];
  for (const { uid } of [old, fresh, away])
    service.database.run("INSERT INTO companion_skill (uid, collection, price) VALUES (?, 'mobile_legends', 60)", [uid]);
  const heard: unknown[] = [];
  const connected = () => [old, fresh, customer].map(({ uid }) => uid);
  const pushToUsers: typeof service.pushToUsers = (uids, _, news) => void heard.push([uids, news]);
  // A copy of the service with two functions replaced: it says who is connected and catches what
  // is pushed, while the database stays the real one. The newcomer needs no account, as uid and
  // name are passed in.
  tellNewcomer({ ...service, connected, pushToUsers }, 7n, 'Mia');
  expect(heard).toMatchObject([[[old.uid], { event: { value: { uid: 7n, nickname: 'Mia' } } }]]);
});
