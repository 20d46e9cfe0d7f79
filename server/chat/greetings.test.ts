/*
 * Exercises the route from a newcomer's arrival to a greeting in their chat, through the real
 * service with a mocked connection state and clock. The tests share one service, so accounts and
 * calls from the first test still exist in the second. The second test is one long sequence in
 * which each step relies on the rows and mocks that earlier steps left behind.
 */
import { expect, test, vi } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { signedInPerson, useService } from '#server/testing';
import { announceNewcomers, callFor } from './greetings';

const service = await useService();
const newPerson = (more = {}) => signedInPerson(service, more, { chat: Messenger, friends: Friendship });
const heard = async ({ chat }: ReturnType<typeof newPerson>) =>
  (await chat.sync({ sequenceId: 0n })).syncMessages.map(({ message }) => message?.payload?.content.case);
const content = { case: 'sayHiImageText', value: { text: 'Welcome, come and sit with us whenever you like' } } as const;

test('whoever is here hears of newcomers in turn, however many have come after them', async () => {
  const hosts = Array.from({ length: 8 }, () => newPerson({ createdAt: 1 }));
  vi.spyOn(service, 'isConnected').mockReturnValue(true);
  // Each round calls five hosts. The first leaves three of the eight uncalled, and the second
  // takes those three before two who were already called, so nobody's list stays empty.
  for (let newcomers = 0; newcomers < 2; newcomers++) {
    newPerson();
    announceNewcomers({ ...service, connected: () => hosts.map(({ uid }) => uid) });
  }
  const waiting = await Promise.all(hosts.map(async ({ chat }) => (await chat.getSayHiMessages({})).list.length));
  expect(waiting.every(Boolean)).toBe(true);
});

test('who has been here for long is told about newcomers, and greets them with a tap once the greeting was looked at', async () => {
  // Two hours is too old to be announced as a newcomer and too young to be a host, so this account
  // takes neither part.
  const [host, young, newcomer] = [newPerson({ createdAt: 1 }), newPerson({ createdAt: Date.now() - 2 * 3_600_000 }), newPerson()];
  vi.spyOn(service, 'isConnected').mockReturnValue(true);
  const connected = () => [host.uid, young.uid, newcomer.uid];
  announceNewcomers({ ...service, connected });
  // The second run finds no newcomer, because the first already left a call for them; the list
  // below therefore holds one entry.
  announceNewcomers({ ...service, connected });
  expect((await young.chat.getSayHiMessages({})).list).toEqual([]);
  const { list, contentConfig } = await host.chat.getSayHiMessages({});
  expect([list.map(({ userInfo }) => userInfo?.uid), contentConfig.length]).toEqual([[newcomer.uid], 3]);
  expect(await host.chat.getSayHiEnterInfo({})).toMatchObject({ showEnter: true, unreadTotal: 1n });

  const answer = { messageId: list[0]!.messageId, configId: 1n };
  // Slot 2 is empty, so the greeting is refused and the transaction undoes the "done" mark.
  // Otherwise the same message id could not be answered below.
  await expect(host.chat.actionSayHiMessage({ ...answer, configId: 2n })).rejects.toThrow('set your greeting');
  await host.chat.editSayHiContentConfig({ config: { configId: 1n, content } });
  expect((await host.chat.getSayHiContentConfig({ onlyPass: true })).contentConfig).toEqual([]);
  // Thirty seconds is past the twenty for which a new greeting is held back.
  vi.spyOn(service, 'now').mockReturnValue(Date.now() + 30_000);
  await host.chat.actionSayHiMessage(answer);
  // A repeated tap finds the call done and sends nothing, hence the single message.
  await host.chat.actionSayHiMessage(answer);
  expect(await heard(newcomer)).toEqual(['textMessage']);
  expect(await host.chat.getSayHiEnterInfo({})).toMatchObject({ showEnter: false });

  await host.chat.autoSayHiContentConfig({ autoSend: true, configId: 1n });
  const [next, rude] = [newPerson(), newPerson()];
  await host.friends.block({ uid: rude.uid });
  for (const { uid } of [next, rude]) callFor(service, uid, host.uid);
  expect([await heard(next), await heard(rude)]).toEqual([['textMessage'], []]);

  // While a new text is looked at, nothing goes out by itself.
  await host.chat.editSayHiContentConfig({ config: { configId: 1n, content } });
  const late = newPerson();
  callFor(service, late.uid, host.uid);
  expect((await host.chat.getSayHiMessages({})).list.map(({ userInfo }) => userInfo?.uid)).toEqual([late.uid]);
});
