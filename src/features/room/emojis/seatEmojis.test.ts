/*
 * Feeds chat messages to the seat emojis on a test ground and compares what plays over whom. The
 * service is replaced by one fixed answer and time by fake timers, so each test moves the clock
 * itself.
 */
import { create } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ChannelImMessageSchema } from '#proto/channel/chat_pb';
import { MicEmojiType } from '#proto/core/enums_pb';
import { Emoji } from '#proto/emoji/emoji_pb';
import { createTestGround } from '../testing';
import { createSeatEmojis } from './seatEmojis';

/**
 * Mocks are lifted above the imports, so what their factories use must be hoisted too. The answer
 * is filled in before each test.
 */
const calls = vi.hoisted(() => ({ answer: {} as unknown }));
vi.mock('#core/rpc', () => ({ unaryCall: async () => calls.answer }));

const url = '/effects/solo_rocket.json';

let room: ReturnType<typeof createTestGround>;
let emojis: ReturnType<typeof createSeatEmojis>;
beforeEach(() => {
  vi.useFakeTimers();
  room = createTestGround({ additionalChannelFeature: { micStickerConfig: { micStickerInfoList: [{ id: 'lt-rocket', url }] } } });
  emojis = createSeatEmojis(room.ground);
  // The only known sticker is 7; any other id finds nothing.
  const group = [{ stickerList: [{ stickerId: 7n, dynamicImageUrl: 'crown' }] }];
  calls.answer = create(Emoji.method.batchGetStickerListByFeatures.output, { features: [{ group }] });
});
afterEach(() => {
  room.scope.end();
  vi.useRealTimers();
});

type Content = NonNullable<Parameters<typeof create<typeof ChannelImMessageSchema>>[1]>['content'];
const say = (uid: bigint, content: Content) =>
  room.tell({ case: 'channelImMessage', value: { sender: { uid }, message: create(ChannelImMessageSchema, { content }) } });
const still = (emojiId: string): Content => ({ case: 'genericMicEmoji', value: { emojiId } });
const moving = (emojiId: string): Content => ({ case: 'micEmoji', value: { emojiId } });
/**
 * Leaves out the key, which differs with each playing.
 */
const shown = () => [...emojis.playing.value].map(([uid, look]) => [uid, 'picture' in look ? look.picture : look.address]);

test.each([
  ['the last still one', still('20'), 'assets/magic_emj/general_icon/emoji_pression_yeah.webp'],
  ['a moving one', moving('7'), 'assets/magic_emj/ic_room_guizu_7/'],
  ['one that the service keeps', moving('lt-rocket'), url],
  ['an unknown number', still('21'), undefined],
  ['an unknown animation', moving('lt-gone'), undefined],
])('%s', async (_, content, picture) => {
  say(5n, content);
  // The catalogue is imported on the first emoji, so nothing plays until that has settled.
  await vi.dynamicImportSettled();
  expect(shown()).toEqual(picture ? [[5n, picture]] : []);
});

test('a newer emoji takes the place of the one before, whose end leaves it alone', async () => {
  say(5n, still('1'));
  await vi.dynamicImportSettled();
  vi.advanceTimersByTime(1500);
  say(5n, still('2'));
  await vi.dynamicImportSettled();
  // Now at 2500 ms: the first emoji's timer ran at 2000, found another key and removed nothing.
  // The second, begun at 1500, goes at 3500.
  vi.advanceTimersByTime(1000);
  expect(shown()).toHaveLength(1);
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual([]);
});

test('the room watches stickers one after another, three seconds each', async () => {
  const sticker = (emojiId: string): Content => ({ case: 'micEmoji', value: { emojiId, type: MicEmojiType.TYPE_MAGIC } });
  room.seated.value = [5n, 6n, 8n];
  say(5n, sticker('7'));
  say(7n, sticker('7')); // has left the seat
  say(6n, sticker('8')); // not known any more
  say(8n, sticker('7'));
  // The asynchronous form lets promises settle between timers, which the queue needs to move on.
  // The first sticker lasts until 3000; 7n and 6n are then passed over with waits of 0 ms, so 8n
  // is on show at 3100.
  await vi.advanceTimersByTimeAsync(2900);
  expect(shown()).toEqual([[5n, 'crown']]);
  await vi.advanceTimersByTimeAsync(200);
  expect(shown()).toEqual([[8n, 'crown']]);
});
