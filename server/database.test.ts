/*
 * Checks which values come back from the database wrapper and what a failed transaction undoes.
 * Each test opens a database in memory with one small table, so nothing carries over.
 */
import { expect, test } from 'vitest';
import { openDatabase } from './database';

const notes = (...steps: string[]) => [{ area: 'notes', steps }];
const first = 'CREATE TABLE note (id INTEGER PRIMARY KEY, text TEXT, done INTEGER, body BLOB) STRICT';

test('values of every kind survive, identifiers as bigint', () => {
  const database = openDatabase(':memory:', notes(first));
  // 2^60 is beyond what a number holds exactly. What goes in as undefined and true comes back as
  // null and 1n.
  database.run('INSERT INTO note VALUES (?, ?, ?, ?)', [2n ** 60n, undefined, true, new Uint8Array([1, 2])]);
  const row = { id: 2n ** 60n, text: null, done: 1n, body: Buffer.from([1, 2]) };
  expect(database.get('SELECT * FROM note')).toEqual(row);
  expect(database.all('SELECT * FROM note')).toEqual([row]);
});

test('a failing transaction leaves nothing behind, also from the one inside', () => {
  const database = openDatabase(':memory:', notes(first));
  const add = (id: number) => database.transaction(() => database.run('INSERT INTO note (id) VALUES (?)', [id]));
  const told: string[] = [];
  const twoThenFail = () =>
    database.transaction(() => {
      database.afterCommit(() => told.push('two'));
      add(1);
      // The same id again fails inside a nested transaction, which must undo the first insert and
      // drop the waiting callback too.
      add(1);
    });
  expect(twoThenFail).toThrow('UNIQUE');
  expect(told).toEqual([]);
  expect(database.all('SELECT id FROM note')).toEqual([]);
  database.transaction(() => {
    database.afterCommit(() => told.push('three'));
    add(3);
    // Callbacks wait until the outermost transaction has committed.
    expect(told).toEqual([]);
  });
  expect(told).toEqual(['three']);
  expect(database.all('SELECT id FROM note')).toEqual([{ id: 3n }]);
});
