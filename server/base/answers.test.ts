/*
 * Tests createOnce on a service's database: work and its answer are stored together, a refusal
 * undoes only its own step, and each writer has a separate limit. The tests share one note table
 * and must run in order, for the second expects the row that the first leaves behind.
 */
import { Code } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { useService } from '#server/testing';
import { createOnce } from './answers';
import { refusal } from './refusal';

const service = await useService();
const { database } = service;
const once = createOnce(service);
database.run('CREATE TABLE note (text TEXT UNIQUE)');
const add = (text: string) => database.run('INSERT INTO note VALUES (?)', [text]);
const notes = () => database.all<{ text: string }>('SELECT text FROM note').map(({ text }) => text);
const read = (kept: Uint8Array) => Buffer.from(kept).toString();

// The first way returns the answer itself, the second a promise of a function, which is run in a
// later transaction together with the storing.
test.each([
  ['at once', (work: () => string) => work()],
  ['after a while', async (work: () => string) => work],
])('what is done %s and its answer are stored together, or neither', async (_, when) => {
  database.run('DELETE FROM note');
  // Both ways use the request name "gift", so an answer left from the first would be handed out in
  // the second without any work.
  database.run('DELETE FROM answer');
  const give = (write: (answer: string) => Uint8Array) =>
    once({ request: 'gift', by: 'ana', run: () => when(() => `given ${add('gift')}`), write, read });
  // Stands in for write, so it throws when the note is already inserted. As it is no ConnectError,
  // the whole transaction is rolled back.
  const interrupted = () => {
    throw new Error('the machine stops');
  };
  await expect(give(interrupted)).rejects.toThrow('stops');
  expect(notes()).toEqual([]);
  expect(await give(Buffer.from)).toBe('given 1');
  // The column is unique, so doing the work again would fail: this answer must be the kept one.
  expect(await give(Buffer.from)).toBe('given 1');
  expect(notes()).toEqual(['gift']);
});

test('a refusal undoes the step that it ends, and keeps what was counted before', async () => {
  const guess = () => {
    add('wrong try');
    database.transaction(() => {
      add('half a gift');
      throw refusal(Code.InvalidArgument, 'WRONG', 'Wrong');
    });
    return '';
  };
  await expect(once({ request: 'guess', by: 'ana', run: guess, write: Buffer.from, read })).rejects.toThrow('Wrong');
  expect(notes()).toEqual(['gift', 'wrong try']);
});

test('one person can’t fill the disk with words, and keeps nobody else from writing', async () => {
  const text = 'x'.repeat(1_000_000);
  // Without a request name each call does its work. The random number keeps the texts distinct,
  // and the unique index stores each a second time, so a note takes about 2 MB of the 50 MB a day.
  const write = (by: string) => once({ by, run: () => add(`${Math.random()} ${text}`), write: () => new Uint8Array(), read: () => 0 });
  await expect(Promise.all(Array.from({ length: 60 }, () => write('ana')))).rejects.toMatchObject({ code: Code.ResourceExhausted });
  const { count } = database.get<{ count: bigint }>('SELECT count(*) AS count FROM note')!;
  await write('ben');
  expect(count).toBeLessThan(60n);
  expect(notes()).toHaveLength(Number(count) + 1);
});
