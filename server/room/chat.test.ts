/*
 * Tests the public chat of a room, mostly through the calls an app makes, as an owner and as a
 * guest who comes in with the password. reasonOf turns an answer into a word that can be compared,
 * 'allowed' or the reason of the refusal. What the room got is read back with told and events.
 * Where the limits of the calls would be in the way, a test calls sayInRoom itself.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { MessageInitShape } from '@bufbuild/protobuf';
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { expect, test } from 'vitest';
import type { ChannelImMessageSchema } from '#proto/channel/chat_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { CloseToTalk } from '#proto/core/enums_pb';
import { uploadPlace } from '#server/files/uploads';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { sayInRoom } from './chat';
import { channelId, events, guest, owner, reasonOf, service, told } from './testing';

test('who comes later reads what was said, and who is outside does not', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.sendImMessage({ channelId, message: { content: { case: 'text', value: { message: 'Milk first' } } } });
  const pull = () => guest.room.pullMessage({ channelId, policy: { policy: { case: 'initial', value: {} } } });
  // The same pull is refused first and answered after joining, so only the presence makes the
  // difference.
  expect(await reasonOf(pull())).toBe('NOT_IN_CHANNEL');
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  // Other events can come with the same answer, so only chat messages are kept for the comparison.
  const said = (await pull()).messages
    .map(({ message }) => anyUnpack(message!, ChannelNotifyMessageSchema)!.event)
    .flatMap((event) => (event.case === 'channelImMessage' ? event.value : []));
  // The list has to match in length too: the line must be there exactly once.
  expect(said).toMatchObject([{ sender: { uid: owner.uid }, message: { content: { value: { message: 'Milk first' } } } }]);
});

test('emojis play over seats, also while the chat is closed', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  await owner.room.updateChannel({ channelId, flag: 128n, info: { closeToTalk: CloseToTalk.NOT_ALLOWED } });
  // Claims seat 1 each time, though the guest takes seat 3 below.
  const play = (emojiId: string) =>
    reasonOf(guest.room.sendImMessage({ channelId, message: { content: { case: 'micEmoji', value: { emojiId, micId: 1 } } } }));
  expect(await play('7')).toBe('NOT_ON_MIC');
  await guest.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 3 } } });
  // Refused even on a seat, so this answer is about the emoji itself.
  expect(await play('21')).toBe('NO_STICKER');
  expect(await play('lt-rocket')).toBe('allowed');
  // The room sees seat 3, where the guest really sits, and not the seat that the message claimed.
  expect(told().at(-1)?.value).toMatchObject({ message: { content: { value: { micId: 3 } } } });
});

test('a text that crosses the screen is paid for, or not sent', async () => {
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const fly = () => reasonOf(guest.room.sendImMessage({ channelId, message: { content: { case: 'flyText', value: { message: 'Hi' } } } }));
  // Enough for one text at 100 coins, but not for two: the first leaves 50.
  moveCoins(service, { requestId: `pocket ${guest.uid}`, to: guest.uid, amount: 150, reason: 'top up' });
  expect([await fly(), await fly()]).toEqual(['allowed', 'BALANCE_NOT_ENOUGH']);
  // The refused text took no coins and left no event behind.
  expect([balanceOf(service, guest.uid), events().length]).toEqual([50n, 1]);
});

test('no picture stands larger in the chat than a line can be, whatever size it claims', async () => {
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const { objectKey, downloadUrl: image } = uploadPlace(service, guest.uid, 'image', 'png');
  mkdirSync(join(service.filesFolder, 'image'), { recursive: true });
  // Puts the file where its objectKey points, without going through an upload.
  writeFileSync(join(service.filesFolder, objectKey), 'a picture');
  // Both sides are far too long, and each is cut by itself: keeping the shape at a height of 240
  // would leave a width of about 11, not 150.
  const value = { image, extraImage: image, width: 4_000_000, height: 90_000_000 };
  await guest.room.sendImMessage({ channelId, message: { content: { case: 'image', value } } });
  expect(told().at(-1)?.value).toMatchObject({ message: { content: { value: { width: 150, height: 240 } } } });
});

test('nobody speaks in the name of the app', async () => {
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const say = (content: MessageInitShape<typeof ChannelImMessageSchema>['content']) =>
    reasonOf(guest.room.sendImMessage({ channelId, message: { content } }));
  // The plain text at the end shows that the guest may speak here, so the refusals before it are
  // due to the kind of message.
  expect([
    await say({ case: 'gangupWeekly', value: { localizableString: { defaultValue: 'You have won' }, link: 'https://example.com' } }),
    await say({ case: 'playmateComment', value: { message: 'The best' } }),
    await say({ case: 'conveneText', value: {} }),
    await say({ case: 'text', value: { message: 'Hi' } }),
  ]).toEqual(['OFFICIAL_MESSAGE', 'OFFICIAL_MESSAGE', 'OFFICIAL_MESSAGE', 'allowed']);
});

test('a room keeps only its latest events', () => {
  // Five more than are kept: 0 to 204 are said, and 5 to 204 remain.
  for (let i = 0; i < 205; i++) sayInRoom(service, channelId, owner.uid, { content: { case: 'text', value: { message: `${i}` } } });
  const kept = events().map(({ event }) => event.case === 'channelImMessage' && event.value.message?.content.value);
  expect([kept.length, kept.at(-1)]).toMatchObject([200, { message: '204' }]);
});

test('who comes in the next morning doesn’t read last night’s talk as if it went on', async () => {
  await owner.room.quickJoinChannel({ channelId });
  sayInRoom(service, channelId, owner.uid, { content: { case: 'text', value: { message: 'Good night' } } });
  const read = async () =>
    (await owner.room.pullMessage({ channelId, policy: { policy: { case: 'initial', value: {} } } })).messages.length;
  // Makes sure that the line could be read at first; otherwise the 0 below would prove nothing.
  expect(await read()).toBeGreaterThan(0);
  // Twelve hours back is well beyond the six that a first pull looks at.
  service.database.run('UPDATE room_event SET at = at - 12 * 3600000 WHERE room_id = ?', [channelId]);
  expect(await read()).toBe(0);
});

test('nobody keeps a room busy with more than fingers can do', async () => {
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const say = () => guest.room.sendImMessage({ channelId, message: { content: { case: 'text', value: { message: 'Buy!' } } } });
  const answers = await Promise.all(Array.from({ length: 150 }, () => reasonOf(say())));
  // Leaves the exact limit open: the test holds for any below 100 that lets the later checks pass.
  expect(answers.filter((answer) => answer === 'allowed').length).toBeLessThan(100);
  // Messages and seats use up the same allowance, so too much talk also keeps the guest from a
  // seat.
  expect(await reasonOf(guest.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: {} } }))).toBe('TOO_MANY_TRIES');
  // Leaving has to work even for who has used up the allowance.
  expect(await reasonOf(guest.room.leaveChannel({ channelId }))).toBe('allowed');
});
