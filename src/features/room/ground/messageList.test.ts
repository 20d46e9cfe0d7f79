/*
 * Drives the message list on fake time and checks which lines stand in it, in what order and when
 * they reach the screen. Messages go in through the list's own methods, wait there for the beat
 * and the reading pause, and come out in the `lines` signal. An assertion made before the clock
 * moves therefore sees only what has been told so far.
 */
import { create } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { currentUserId } from '#core/session';
import { SenderSchema } from '#proto/channel/sender_pb';
import { createBeat } from './beat';
import type { ChannelMessage, LuckyGift } from './message';
import { createMessageList } from './messageList';

const me = 5n;
const checksum = new Uint8Array([1, 2]);
/**
 * With no `seq`, `clientId` or `state`, a line goes to the end and is neither confirmed nor shown
 * at once.
 */
const line = (value: string, more: Partial<ChannelMessage> = {}): ChannelMessage => ({ content: { case: 'system', value }, ...more });

let list: ReturnType<typeof createMessageList>;
// The clock must be faked before the first line is added, or its timers would be real ones.
beforeEach(() => {
  vi.useFakeTimers();
  currentUserId.value = me;
  list = createMessageList(createBeat(createScope('test')));
});
afterEach(() => {
  currentUserId.value = 0n;
  vi.useRealTimers();
});
/**
 * Runs out both the beat and any reading pause, so nothing is still held back when the lines are
 * read.
 */
const shown = () => {
  vi.runAllTimers();
  return list.lines.value.map(({ content }) => content.value);
};

test('it keeps the newest 300 lines, and tells of a burst a few times only', () => {
  const changes = vi.fn();
  list.lines.subscribe(changes);
  // Subscribing calls the listener at once with the present value, and that call must not count.
  changes.mockClear();
  for (let number = 1; number <= 302; number++) list.add(line(String(number)));
  // The first line is told immediately, and the other 301 share one later telling.
  expect(changes).toHaveBeenCalledTimes(1);
  expect(shown()).toHaveLength(300);
  expect(changes).toHaveBeenCalledTimes(2);
  expect(list.lines.value[0]?.content.value).toBe('3');
  expect(list.lines.value.at(-1)?.content.value).toBe('302');
});

test('lines that rush by stand long enough to be read, and an own one comes at once', () => {
  const rush = (count: number) => {
    for (let number = 0; number < count; number++) list.add(line('hello'));
  };
  rush(1);
  vi.advanceTimersByTime(300);
  rush(10);
  vi.advanceTimersByTime(300);
  expect(list.lines.value).toHaveLength(2); // the first of them still had its time
  list.add(line('mine', { state: 'sending' }));
  vi.advanceTimersByTime(300);
  expect(list.lines.value.at(-1)?.content.value).toBe('mine');
  rush(10);
  vi.advanceTimersByTime(300);
  expect(list.lines.value.length).toBeLessThan(22);
  vi.advanceTimersByTime(900);
  // 1 + 10 + 1 + 10 lines, once the pause that the own line began is over.
  expect(list.lines.value).toHaveLength(22);
});

test('what was said before the person came in doesn’t wait, nor does an emptied chat', () => {
  list.add(line('welcome'));
  list.addEarlier(Array.from({ length: 10 }, () => line('hello')));
  vi.advanceTimersByTime(300);
  // Eleven new lines would exceed the six allowed and wait, had `addEarlier` not ended the reading
  // pause.
  expect(list.lines.value).toHaveLength(11);
  list.clear();
  vi.advanceTimersByTime(300);
  expect(list.lines.value).toHaveLength(0);
});

test.each([
  ['the same', { clientId: 9n, checksum }, ['hello', 'sent']],
  ['another checksum', { clientId: 9n, checksum: new Uint8Array([1, 3]) }, ['waiting', 'hello', 'sent']],
  ['another id', { clientId: 8n, checksum }, ['waiting', 'hello', 'sent']],
])('an own message that comes back with %s', (_, marks, expected) => {
  const sender = create(SenderSchema, { uid: me });
  list.add(line('waiting', { sender, clientId: 9n, checksum, state: 'sending' }));
  list.add(line('hello'));
  // Only if id and checksum both match is the waiting line removed; the confirmed one then goes to
  // the end, below 'hello'.
  list.add(line('sent', { sender, ...marks }));
  expect(shown()).toEqual(expected);
});

test('a message that could not be sent says so, unless it is another one', () => {
  list.add(line('waiting', { clientId: 9n, checksum, state: 'sending' }));
  // An empty checksum is still compared, and its length differs from 2; only an omitted one would
  // match by id alone.
  list.markFailed(9n, new Uint8Array());
  expect(shown() && list.lines.value[0]?.state).toBe('sending');
  list.markFailed(9n, checksum);
  expect(shown() && list.lines.value[0]?.state).toBe('failed');
});

test('lucky gifts of one batch to one person are counted on one line', () => {
  const gift = (receiver: bigint, count: number): ChannelMessage => {
    const value: LuckyGift = {
      batch: 'a',
      sender: { uid: 1n, nickname: 'Ana' },
      receiver: { uid: receiver, nickname: 'Bo' },
      gift: { id: 3n, picture: '' },
      count,
      rewardTimes: 0,
    };
    return { content: { case: 'luckyGift', value } };
  };
  // The second gift adds 1 + 4 in the place of the first, above 'between'; receiver 7 gets a line
  // of their own.
  for (const message of [gift(2n, 1), line('between'), gift(2n, 4), gift(7n, 1)]) list.add(message);
  expect(shown()).toEqual([expect.objectContaining({ count: 5 }), 'between', expect.objectContaining({ count: 1 })]);
});

test('what was missed stands where it was said, also when it comes after later lines', () => {
  // 'two' is below the latest number, 4, so it goes before 'four'; 'notice' has no number and
  // stays behind it.
  for (const [value, seq] of [['one', 1n], ['four', 4n], ['notice'], ['two', 2n], ['three', 3n], ['five', 5n]] as const)
    list.add(line(value, { seq }));
  expect(shown()).toEqual(['one', 'two', 'three', 'four', 'notice', 'five']);
});

test('what is said while the person comes in stands there once', () => {
  const sender = create(SenderSchema, { uid: 7n });
  list.add(line('Who sings?', { clientId: 1n, sender }));
  list.addEarlier([
    line('Hello', { clientId: 1n, sender: create(SenderSchema, { uid: 8n }) }),
    line('Who sings?', { clientId: 1n, sender }),
  ]);
  expect(shown()).toEqual(['Hello', 'Who sings?']);
});
