/*
 * Runs keepInStep against a pretend server that holds a given number of messages, and checks which
 * pages are asked for and which stretch is kept at the end. The server notes each call as text, so
 * the expected lists prove the order of calls and not only their result. Stretches are saved in
 * the store before a case starts and read back from it afterwards. Each case has its own key, and
 * the scope ends after each test, which stops the timers that were started in it.
 */
import '#freshIndexedDb';
import { create } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createScope, type Scope } from '#core/scope';
import { SyncResponseSchema } from '#proto/messenger/messenger_pb';
import { readRange, saveRange } from './ranges';
import { keepInStep } from './synchroniser';

let scope: Scope;
beforeEach(() => {
  scope = createScope('test');
});
afterEach(() => scope.end());

/** A server that has messages 1 to `newest`, and what this device asked it for and got. */
function serverWith(newest: number, key: string, pagesBack = { first: 3, later: 20 }) {
  const asked: string[] = [];
  const stored = new Set<number>();
  const stream = {
    name: key,
    rangeKey: key,
    pagesBack,
    newest: async () => BigInt(newest),
    store: async (messages: readonly { sequenceId: bigint }[]) => {
      for (const { sequenceId } of messages) stored.add(Number(sequenceId));
    },
    // Answers in pages of up to 100, both ends included. Forward from 900 with 1000 messages gives
    // 901 to 1000; in reverse from 250 it gives 151 to 250. The reverse page contains the start
    // number itself, so neighbouring pages share one message.
    fetch: async (from: bigint, reverse: boolean) => {
      asked.push(`${reverse ? 'back from' : 'after'} ${from}`);
      const start = Number(from);
      // In reverse, 0 means from the newest.
      const last = reverse ? start || newest : Math.min(start + 100, newest);
      const first = reverse ? Math.max(last - 99, 1) : start + 1;
      // The length is held at 0 or more: after 900 on a server that has only 30, the page is empty
      // and the answer repeats the number asked for.
      const numbers = Array.from({ length: Math.max(last - first + 1, 0) }, (_, index) => BigInt(first + index));
      return create(SyncResponseSchema, {
        syncMessages: numbers.map((sequenceId) => ({ sequenceId })),
        latestSequenceId: numbers.at(-1) ?? from,
        minSequenceInList: numbers[0] ?? from,
        maxSequenceId: BigInt(newest),
        loadMore: reverse ? first > 1 : last < newest,
      });
    },
  };
  return { stream, asked, stored };
}

// Each row gives the stretch known before, the newest number on the server and the calls expected.
// A gap of exactly 100 (900 to 1000) still goes forward, while 201 (900 to 1101) goes back from
// the newest until the page that reaches 804 meets the old stretch.
test.each([
  ['a new device', [0, 0, false], 250, ['back from 0', 'back from 151', 'back from 52']],
  [
    'a small gap',
    [500, 900, false],
    1000,
    ['after 900', 'back from 500', 'back from 401', 'back from 302', 'back from 203', 'back from 104', 'back from 5'],
  ],
  ['a large gap', [1, 900, true], 1101, ['back from 1101', 'back from 1002', 'back from 903']],
  ['nothing new', [1, 900, true], 900, []],
  ['a server that counts anew', [1, 900, true], 30, ['after 900', 'back from 30']],
] as const)('%s', async (name, [minSeq, maxSeq, complete], newest, expected) => {
  // A new device has nothing stored, so its row with a maximum of 0 saves nothing.
  if (maxSeq) await saveRange(name, { minSeq: BigInt(minSeq), maxSeq: BigInt(maxSeq), complete });
  const { stream, asked } = serverWith(newest, name);
  await keepInStep(stream, scope).ready;
  expect(asked).toEqual(expected);
  expect(await readRange(name)).toEqual({ minSeq: 1n, maxSeq: BigInt(newest), complete: true });
});

test('the next pushed message needs no call, and one after a gap brings what is between', async () => {
  const { stream, asked, stored } = serverWith(10, 'pushes');
  const sync = keepInStep(stream, scope);
  await sync.ready;
  // Emptied in place, because the fetch of this server goes on writing to the same array.
  asked.length = 0;
  await sync.handlePushed([11n]);
  expect(asked).toEqual([]);
  // Only fetch is replaced: the numbers still land in the first server's set, through the store
  // function that stays. After 11, a push of 15 leaves three missing, which is few enough to go
  // forward.
  stream.fetch = serverWith(15, 'pushes').stream.fetch;
  await sync.handlePushed([15n]);
  expect([12, 13, 14].every((number) => stored.has(number))).toBe(true);
  expect((await readRange('pushes')).maxSeq).toBe(15n);
});
