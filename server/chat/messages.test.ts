/*
 * Drives the messenger, friendship and group calls from outside, as signed-in people would, and
 * checks what lands in each person's stream and what is pushed to whom. One service with its
 * database serves all tests, but both ways of pushing are replaced so that every push ends up in
 * an array. Two people are signed in afresh before each test, so their streams start empty and the
 * sequence numbers in the expectations can be counted from 1. Some tests go behind the calls, to
 * the database or to the storing function, to set up what a client could not.
 */
import type { DescMessage, MessageInitShape } from '@bufbuild/protobuf';
import { beforeEach, expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Group } from '#proto/group/group_pb';
import { MessageStatus, type PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger, type SyncGroupMessageResp } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/base/service';
import { closenessOf } from '#server/contacts/intimacy';
import { callAs, signedInPerson, useService } from '#server/testing';
import { sendMessage, user } from './messages';

/**
 * Filled by the two replaced push methods below. Some tests empty it midway, to see only what
 * their last step pushed.
 */
let pushed: { uid: bigint; record: unknown }[];
/**
 * The spread comes first, so the two push methods after it win. Everything has to be called with
 * this object: what is pushed through another one isn't seen here.
 */
const service: Service = {
  ...(await useService()),
  pushToUser: <D extends DescMessage>(uid: bigint, _schema: D, record: MessageInitShape<D>) => void pushed.push({ uid, record }),
  // One entry for each person, in the order of `uids`, so that tests can compare the order as
  // well.
  pushToUsers: <D extends DescMessage>(uids: readonly bigint[], _schema: D, record: MessageInitShape<D>) =>
    void pushed.push(...uids.map((uid) => ({ uid, record }))),
};

const newPerson = () => signedInPerson(service, {}, { chat: Messenger, friends: Friendship });
let ana: ReturnType<typeof newPerson>;
let ben: ReturnType<typeof newPerson>;
// New people have no messages, follows or blocks from an earlier test, though the database still
// holds all of those.
beforeEach(() => {
  pushed = [];
  [ana, ben] = [newPerson(), newPerson()];
});

/**
 * Goes on counting through the whole file and isn't reset between tests.
 */
let clientMessageId = 0n;
/**
 * The default is worked out at each call that leaves `clientId` out, so such a call takes a new
 * number, while one that passes a number can repeat a message. The time stays the same because
 * `sendMessage` compares it too: with another time, a repeat would be stored as a second message.
 */
const write = (from: typeof ana, to: typeof ana, content: string, clientId = ++clientMessageId) =>
  from.chat.sendMessage({
    receiver: { id: to.uid, type: PeerType.USER },
    payload: { content: { case: 'textMessage', value: { content } } },
    clientMessageId: clientId,
    clientTime: 5n,
  });
/**
 * Anything but a text becomes an empty string rather than being dropped, so an unexpected message
 * still shows up in the comparison.
 */
const texts = (answer: Awaited<ReturnType<typeof ana.chat.sync>>) =>
  answer.syncMessages.map(({ message }) => (message?.payload?.content.case === 'textMessage' ? message.payload.content.value.content : ''));

test('both have the message, a third has nothing, and sent twice it is one', async () => {
  const first = await write(ana, ben, 'Tea?', 900n);
  expect(await write(ana, ben, 'Tea?', 900n)).toMatchObject({ messageId: first.messageId });
  // The same person with the same token, but another device name. The number 900 is taken on the
  // first device only, so here it makes a new message.
  const tablet = { ...ana, chat: callAs(service, Messenger, ana.token, 'tablet') };
  await write(tablet, ben, 'And cake?', 900n); // numbers its messages by itself
  for (const person of [ana, ben]) expect(texts(await person.chat.sync({ sequenceId: 0n }))).toEqual(['Tea?', 'And cake?']);
  expect(texts(await newPerson().chat.sync({ sequenceId: 0n }))).toEqual([]);
  // Two stored messages for two people make four notices, the sender's before the receiver's. The
  // repeat in between pushed nothing.
  expect(pushed.flatMap(({ uid, record }) => ('notice' in (record as object) ? uid : []))).toEqual([ana.uid, ben.uid, ana.uid, ben.uid]);
  // Closeness grows with what is stored: the repeat is recognised before `service.wrote` is
  // reached, so three calls count as two.
  expect(closenessOf(service, ana.uid, ben.uid)).toBe(2);
});

test('a message that an older version stored without its device is not stored again', async () => {
  const first = await write(ana, ben, 'Tea?');
  // Brings the row into the state of an old one. The search for a repeat accepts an empty device
  // besides the sender's own, and so finds it.
  service.database.run("UPDATE message SET device = '' WHERE id = ?", [first.messageId]);
  // The counter still holds the number that the first call took, and passing it explicitly doesn't
  // raise it.
  expect(await write(ana, ben, 'Tea?', clientMessageId)).toMatchObject({ messageId: first.messageId });
});

test('an app catches up forwards, and backwards from the newest', async () => {
  // Each is awaited before the next, so that message i gets sequence i in Ben's stream.
  for (let i = 1; i <= 5; i++) await write(ana, ben, `${i}`);
  const sync = (sequenceId: bigint, reverse: boolean) =>
    ben.chat.sync({ sequenceId, reverse, mode: { mode: { case: 'limit', value: 2 } } });
  // Forwards, the given number itself is left out: after 2 come 3 and 4, and 5 still waits, hence
  // `loadMore`.
  const forward = await sync(2n, false);
  expect([texts(forward), forward.latestSequenceId, forward.loadMore]).toEqual([['3', '4'], 4n, true]);
  // Backwards, zero stands for the newest end. The page is still in rising order, 4 before 5.
  const newest = await sync(0n, true);
  expect([texts(newest), newest.minSequenceInList, newest.maxSequenceId, newest.loadMore]).toEqual([['4', '5'], 4n, 5n, true]);
  // Backwards, the given number is included: 2 and 1 fill the page, and nothing older is left.
  const oldest = await sync(2n, true);
  expect([texts(oldest), oldest.loadMore]).toEqual([['1', '2'], false]);
});

test('reading tells the writer', async () => {
  const { messageId } = await write(ana, ben, 'Seen?');
  pushed = [];
  await ben.chat.read({ target: ana.uid, msgid: messageId });
  // The order matters here: `markRead` tells the writer first, then puts the message into the
  // reader's stream again. It was at 1 there and so moves to 2.
  expect(pushed).toMatchObject([
    { uid: ana.uid, record: { notice: { case: 'read', value: { target: ben.uid, messageId } } } },
    // Ben's other devices see that he has read it.
    { uid: ben.uid, record: { notice: { case: 'sync', value: { sequenceId: 2n, message: { messageId, haveRead: true } } } } },
  ]);
  // Whether it is read is kept with the message, not with a place in a stream, so Ana sees it
  // although only Ben's stream moved.
  expect((await ana.chat.sync({ sequenceId: 0n })).syncMessages[0]?.message?.haveRead).toBe(true);
});

test('who blocks somebody hears no more from them and ends the friendship', async () => {
  await ana.friends.follow({ toUid: ben.uid });
  await ben.friends.follow({ toUid: ana.uid });
  // It takes a follow in both directions to count as friends.
  expect((await ana.friends.getUserCounts({ uid: ana.uid })).friendsCount).toBe(1);
  await ben.friends.block({ uid: ana.uid });
  await expect(write(ana, ben, 'Hello?')).rejects.toThrow();
  await expect(ana.friends.follow({ toUid: ben.uid })).rejects.toThrow();
  expect((await ana.friends.getUserCounts({ uid: ana.uid })).friendsCount).toBe(0);

  // Follows have a stream of their own. The one that the block ended comes again as dropped, so
  // that Ana's app can remove it.
  const { followings } = await ana.friends.sync({ sequenceId: 1n });
  expect(followings.map(({ isDropped }) => isDropped)).toEqual([true]);
});

test('a message taken out of one view stays in the other', async () => {
  const { messageId } = await write(ana, ben, 'Oops');
  await expect(newPerson().chat.deleteMessage({ target: { target: { case: 'msgId', value: messageId } } })).rejects.toThrow();
  await ana.chat.deleteMessage({ target: { target: { case: 'msgId', value: messageId } } });
  // Ana's stream now holds the message, marked as deleted, and after it the command that tells her
  // devices to delete it.
  const [mine, command] = (await ana.chat.sync({ sequenceId: 0n })).syncMessages;
  expect([mine?.message?.messageStatus, command?.message?.payload?.content.case]).toEqual([MessageStatus.MESSAGE_STATUS_DELETE, 'delete']);
  // Matching an array checks its length too: Ben got no command, and his message has its first
  // status.
  expect((await ben.chat.sync({ sequenceId: 0n })).syncMessages).toMatchObject([{ message: { messageStatus: 0 } }]);

  // What is read moves to the end of the stream. That brings nothing back.
  await ben.chat.deleteMessage({ target: { target: { case: 'msgId', value: messageId } } });
  await ben.chat.read({ target: ana.uid, msgid: messageId });
  const { syncMessages } = await ben.chat.sync({ sequenceId: 0n });
  // Looked up by its number, since reading has changed its place in the stream.
  const deleted = syncMessages.find(({ message }) => message?.messageId === messageId)?.message;
  expect(deleted).toMatchObject({ haveRead: true, messageStatus: MessageStatus.MESSAGE_STATUS_DELETE });
});

test('nobody speaks for the service, sends files of others, or puts words into their mouth', async () => {
  const send = (content: MessageInitShape<typeof PayloadSchema>['content']) =>
    ana.chat.sendMessage({ receiver: { id: ben.uid, type: PeerType.USER }, payload: { content }, clientMessageId: ++clientMessageId });
  // The first is of a kind that people may not send, the second has an address but no uploaded
  // file, and the third is one character over the limit of 500.
  await expect(send({ case: 'officialChatMessage', value: {} })).rejects.toThrow();
  await expect(send({ case: 'imageMessage', value: { originalImageUrl: 'https://elsewhere.example/a.png' } })).rejects.toThrow();
  await expect(send({ case: 'textMessage', value: { content: 'x'.repeat(501) } })).rejects.toThrow();

  const { messageId } = await write(ben, ana, 'I said this');
  const replyPayload = { content: { case: 'textMessage', value: { content: 'No' } } } as const;
  const forged = { content: { case: 'textMessage', value: { content: 'I said that' } } } as const;
  await send({ case: 'replyMessage', value: { originMessage: { messageId, payload: forged }, replyPayload } });
  // Ben's own message is at 1 in his stream, so what follows it is the answer.
  const reply = (await ben.chat.sync({ sequenceId: 1n })).syncMessages[0]?.message?.payload?.content;
  expect(reply).toMatchObject({
    value: { originMessage: { sender: { id: ben.uid }, payload: { content: { value: { content: 'I said this' } } } } },
  });
});

test('a group hears its members, and nobody else', async () => {
  const cleo = newPerson();
  const groupOfAna = callAs(service, Group, ana.token);
  const { groupId } = await groupOfAna.createGroup({ name: 'Tea' });
  await callAs(service, Group, ben.token).joinGroupWithValidation({ groupId });
  const say = (from: typeof ana) =>
    from.chat.sendMessage({
      receiver: { id: groupId, type: PeerType.GROUP },
      payload: { content: { case: 'textMessage', value: { content: 'Hi all' } } },
      clientMessageId: ++clientMessageId,
    });
  // Drops whatever creating and joining the group has pushed.
  pushed = [];
  const { messageId } = await say(ben);
  // A group message has a single stream, that of the group, yet each member is told, the writer
  // included.
  expect(pushed.map(({ uid }) => uid)).toEqual([ana.uid, ben.uid]);
  await expect(say(cleo)).rejects.toThrow();
  await expect(cleo.chat.syncGroupMessage({ group: { groupId } })).rejects.toThrow();
  await expect(callAs(service, Group, cleo.token).deleteGroupMessage({ groupId, msgId: messageId })).rejects.toThrow();

  const quoteIn = (answer: SyncGroupMessageResp['result']) =>
    answer?.syncMessages
      .map(({ message }) => message?.payload?.content)
      .flatMap((content) => (content?.case === 'replyMessage' ? content.value.originMessage : []))[0];
  const replyPayload = { content: { case: 'textMessage', value: { content: 'Hi' } } } as const;
  // Names the quoted message by its number alone. The text expected below has to come from the
  // stored message.
  const reply = { content: { case: 'replyMessage', value: { originMessage: { messageId }, replyPayload } } } as const;
  await ana.chat.sendMessage({ receiver: { id: groupId, type: PeerType.GROUP }, payload: reply, clientMessageId: ++clientMessageId });
  expect(quoteIn((await ben.chat.syncGroupMessage({ group: { groupId } })).result)).toMatchObject({
    payload: { content: { value: { content: 'Hi all' } } },
  });

  await groupOfAna.deleteGroupMessage({ groupId, msgId: messageId });
  const { result } = await ben.chat.syncGroupMessage({ group: { groupId } });
  const taken = result!.syncMessages.find(({ message }) => message?.messageId === messageId)?.message;
  expect(taken).toMatchObject({ messageStatus: MessageStatus.MESSAGE_STATUS_WITHDRAW, payload: { content: { case: undefined } } });
  // The answer was stored with a copy of the quoted text, so withdrawing the message has to empty
  // that copy as well.
  expect([quoteIn(result)?.messageStatus, quoteIn(result)?.payload]).toEqual([MessageStatus.MESSAGE_STATUS_WITHDRAW, undefined]);

  // Who has left changes nothing there any more.
  const { messageId: last } = await say(ben);
  // Ben wrote this message himself, and still can't withdraw it once he is out of the group.
  await callAs(service, Group, ben.token).exitGroup({ groupId });
  await expect(callAs(service, Group, ben.token).deleteGroupMessage({ groupId, msgId: last })).rejects.toThrow();
});

test('a group quotes its own messages, not those to a person of the same number', async () => {
  const { groupId } = await callAs(service, Group, ben.token).createGroup({ name: 'Spies' });
  // Stored directly, without the messenger call, because no person with the group's number was
  // signed in here.
  const secret = sendMessage(service, {
    sender: user(ana.uid),
    receiver: user(groupId),
    payload: { content: { case: 'textMessage', value: { content: 'For you alone' } } },
  });
  const replyPayload = { content: { case: 'textMessage', value: { content: 'Look' } } } as const;
  const payload = { content: { case: 'replyMessage', value: { originMessage: { messageId: secret.messageId }, replyPayload } } } as const;
  const receiver = { id: groupId, type: PeerType.GROUP };
  // The receiver's number fits in both cases. Only comparing the kind of receiver keeps Ana's
  // message out of the group.
  await expect(ben.chat.sendMessage({ receiver, payload, clientMessageId: ++clientMessageId })).rejects.toThrow('not here any more');
});
