/*
 * Plays whole rooms against one service that all the tests share. People act in two ways: through
 * their own `calls`, which need no entered room, or through the room that `enter` gives back,
 * whose chat lines are then read. Each test gets a new owner and a new channel, so nothing said in
 * one reaches another. A session belongs to one person at a time, so it is ended before somebody
 * enters again. Pushes arrive later than the answers to calls, which is why most expectations
 * about lines wait in `until`.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { beforeEach, expect, test } from 'vitest';
import { mentionTag } from '#core/mentions';
import { endSession, startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelImMessageSchema } from '#proto/channel/chat_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole, CloseToTalk } from '#proto/core/enums_pb';
import { createRoom } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, loseAnswers, until } from '#testing';
import { joinChannel } from '../entry/joining';
import type { Room } from '../room';
import { updateRoom } from '../settings/updateRoom';

const service = await connectToService();

const newPerson = (nickname: string) => signedInPerson(service, { nickname }, { calls: Channel });
let owner: ReturnType<typeof newPerson>;
let channelId: bigint;
beforeEach(async () => {
  owner = newPerson('Olga');
  channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101, topic: 'Green or black?' });
  await owner.calls.quickJoinChannel({ channelId });
});

async function enter(person = newPerson('Theo')) {
  startSession(person.uid, person.token);
  const room = await joinChannel({ channelId });
  // The chat puts the topic after the history and the welcome, so once it stands there, all three
  // do. Before the connection the expression is `false`, which fails `toContain` and lets `until`
  // try again.
  await until(() => expect(room.isConnected.value && linesOf(room)).toContain('Green or black?'));
  return room;
}
/**
 * Texts become plain strings, other contents their value, and contents without a value their case:
 * a notice gives `{ about: 'silenced' }`, the welcome gives `'welcome'`.
 */
const linesOf = ({ chat }: Room) =>
  chat.lines.value.map(({ content }) =>
    content.case === 'text' || content.case === 'atText' ? content.value.message : (content.value ?? content.case),
  );
const say = (message: string) => owner.calls.sendImMessage({ channelId, message: { content: { case: 'text', value: { message } } } });

test('who comes in reads what was said before, the welcome and the topic, and then what is said now', async () => {
  await say('Who wants a cup?');
  const room = await enter();
  expect(linesOf(room)).toEqual(['Who wants a cup?', 'welcome', 'Green or black?']);
  await room.chat.sendText(`${mentionTag(owner.uid, 'Olga')} me!`);
  // The mention turns the text into `atText`, which carries the uid as a string, while `owner.uid`
  // is a bigint.
  await until(() => expect(room.chat.lines.value.at(-1)?.content).toMatchObject({ case: 'atText', value: { atUid: `${owner.uid}` } }));
  expect(room.chat.lines.value.at(-1)?.sender?.nickname).toBe('Theo');
});

test('a closed chat is open to those who look after the room', async () => {
  const guest = newPerson('Theo');
  let room = await enter(guest);
  await owner.calls.updateChannel({ channelId, flag: 128n, info: { closeToTalk: CloseToTalk.NOT_ALLOWED } });
  // Closing clears the list before the notice is added, so the whole list is compared: neither
  // welcome nor topic may be left.
  await until(() => expect(linesOf(room)).toEqual([{ about: 'chatClosed' }]));
  expect(room.chat.isOpenToMe.value).toBe(false);
  await expect(room.chat.sendText('Hello?')).rejects.toMatchObject({ reason: 'CLOSE_TO_TALK' });
  endSession();
  room = await enter(owner);
  expect(room.chat.isOpenToMe.value).toBe(true);
  await room.chat.sendText('Only me');
  await updateRoom(channelId, { closeToTalk: CloseToTalk.ALL_ALLOWED });
  // Opening the chat adds a notice without clearing the list, so what was written while it was
  // closed stays.
  await until(() => expect(linesOf(room)).toContain('Only me'));
  await owner.calls.operateAdmin({ channelId, targetUid: guest.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  // The nickname is there because the owner reads this; the new admin's own notice would have
  // none.
  await until(() => expect(linesOf(room).at(-1)).toEqual({ about: 'admin', nickname: 'Theo' }));
});

test('who is banned from the chat is told so, also when they come in again, and when they may write', async () => {
  const guest = newPerson('Theo');
  const rule = (kind: 'forbidUser' | 'permitUser') =>
    owner.calls.operateSpeakingPermission({ channelId, operation: { case: kind, value: { targetUidList: [guest.uid] } } });
  await enter(guest);
  await rule('forbidUser');
  endSession();
  const room = await enter(guest);
  // The ban is older than this entrance. The chat starts from "not silenced" and compares after
  // greeting, so the notice comes below the topic.
  await until(() => expect(linesOf(room).at(-1)).toEqual({ about: 'silenced' }));
  expect(room.chat.isOpenToMe.value).toBe(false);
  await rule('permitUser');
  await until(() => expect(linesOf(room).at(-1)).toEqual({ about: 'unsilenced' }));
  await rule('forbidUser');
  // Both are read in one expectation, so the line and the right have to agree at the same moment.
  await until(() => expect([linesOf(room).at(-1), room.chat.isOpenToMe.value]).toEqual([{ about: 'silenced' }, false]));
});

test('the service lets nobody speak in its name, write after a ban, or send what it doesn’t have', async () => {
  const { uid, calls } = newPerson('Mallory');
  await calls.quickJoinChannel({ channelId });
  const send = (content: MessageInitShape<typeof ChannelImMessageSchema>['content']) =>
    calls.sendImMessage({ channelId, message: { content } });
  // Looks at the service's own words alone and ignores the rest of the error.
  const reason = (text: string) => expect.objectContaining({ rawMessage: expect.stringContaining(text) });
  await expect(send({ case: 'localizableHtmlString', value: { defaultValue: '<b>You won</b>' } })).rejects.toEqual(reason('Only Vemo'));
  await expect(send({ case: 'image', value: { image: 'https://elsewhere.example/x.png' } })).rejects.toEqual(reason('arrive'));
  await expect(send({ case: 'text', value: { message: 'x'.repeat(201) } })).rejects.toEqual(reason('200'));
  // The ban comes last, so the refusals above are about the content and not about the person.
  await owner.calls.operateSpeakingPermission({ channelId, operation: { case: 'forbidUser', value: { targetUidList: [uid] } } });
  await expect(send({ case: 'text', value: { message: 'Hi' } })).rejects.toEqual(reason('may not write'));
});

test('the same words sent twice are said twice, and once when only their answer got lost', async () => {
  const room = await enter();
  const said = (words: string) => linesOf(room).filter((line) => line === words).length;
  // Both are under way at once, so equal words alone must not make one count as a repetition of
  // the other.
  await Promise.all([room.chat.sendText('Ha'), room.chat.sendText('Ha')]);
  await until(() => expect(said('Ha')).toBe(2));

  const hearAgain = loseAnswers();
  await expect(room.chat.sendText('Who sings?')).rejects.toThrow('lost');
  hearAgain();
  await room.chat.sendText('Who sings?');
  await room.chat.sendText('Nobody');
  // A later line is awaited first: counting "Who sings?" right after sending could pass before a
  // second copy had arrived.
  await until(() => expect(said('Nobody')).toBe(1));
  expect(said('Who sings?')).toBe(1);
});

test('an insult is deleted for everybody, also for who comes later, by whoever stands above its sender', async () => {
  const [troy, hugo] = [newPerson('Troy'), newPerson('Hugo')];
  for (const { calls } of [troy, hugo]) await calls.quickJoinChannel({ channelId });
  await owner.calls.operateAdmin({ channelId, targetUid: hugo.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  const insult = (message: string) => troy.calls.sendImMessage({ channelId, message: { content: { case: 'text', value: { message } } } });
  await say('Welcome');
  for (const text of ['Ugly', 'Uglier', 'Ugliest']) await insult(text);
  const room = await enter();
  const seqOf = (text: string) =>
    room.chat.lines.value.find(({ content }) => content.case === 'text' && content.value.message === text)!.seq!;
  // Taken before anything is deleted, since a line that is gone can no longer be found by its
  // text.
  const [first, second, welcome] = [seqOf('Ugly'), seqOf('Uglier'), seqOf('Welcome')];

  await expect(troy.calls.deleteImMessage({ channelId, seq: first })).rejects.toThrow('Only the owner');
  await expect(hugo.calls.deleteImMessage({ channelId, seq: welcome })).rejects.toThrow('looks after the room');
  await hugo.calls.deleteImMessage({ channelId, seq: first });
  // Leaves out contents that are objects, such as notices; the welcome stays, being named by its
  // case.
  const said = () => linesOf(room).filter((line) => typeof line === 'string');
  await until(() => expect(said()).toEqual(['Welcome', 'Uglier', 'Ugliest', 'welcome', 'Green or black?']));
  // The number is that of "Uglier", but `allOfSender` takes "Ugliest" along.
  await owner.calls.deleteImMessage({ channelId, seq: second, allOfSender: true });
  await until(() => expect(said()).toEqual(['Welcome', 'welcome', 'Green or black?']));
  // Text lies readable in the encoded events, so the beginning shared by all three insults would
  // show if one were still stored.
  const kept = service.database.all<{ event: Uint8Array }>('SELECT event FROM room_event').map(({ event }) => `${Buffer.from(event)}`);
  expect(kept.join()).not.toContain('Ugl');
  endSession();
  expect(linesOf(await enter())).toEqual(['Welcome', 'welcome', 'Green or black?']);
});
