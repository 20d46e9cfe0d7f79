import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Sqlite from 'libsql';
import { expect, onTestFinished, test } from 'vitest';
import { openDatabase } from './database';

const notes = (steps: Record<string, string>) => [{ area: 'notes', steps }];
const table = 'CREATE TABLE note (id INTEGER PRIMARY KEY, text TEXT, done INTEGER, body BLOB) STRICT';

test('values of every kind survive, identifiers as bigint', () => {
  const database = openDatabase(':memory:', notes({ 1: table }));
  database.run('INSERT INTO note VALUES (?, ?, ?, ?)', [2n ** 60n, undefined, true, new Uint8Array([1, 2])]);
  const row = { id: 2n ** 60n, text: null, done: 1n, body: Buffer.from([1, 2]) };
  expect(database.get('SELECT * FROM note')).toEqual(row);
  expect(database.all('SELECT * FROM note')).toEqual([row]);
});

test('what was asked for in vain is found when it is there', () => {
  const database = openDatabase(':memory:', notes({ 1: table }));
  database.run('INSERT INTO note (id) VALUES (1)');
  const [sql, row] = ['SELECT id FROM note WHERE id = ?', { id: 1n }];
  for (const way of ['all', 'get'] as const) {
    database[way](sql, [2]);
    expect([database.get(sql, [1]), database.all(sql, [1])]).toEqual([row, [row]]);
  }
});

test('a failing transaction leaves nothing behind, also from the one inside', () => {
  const database = openDatabase(':memory:', notes({ 1: table }));
  const add = (id: number) => database.transaction(() => database.run('INSERT INTO note (id) VALUES (?)', [id]));
  const told: string[] = [];
  const twoThenFail = () =>
    database.transaction(() => {
      database.afterCommit(() => told.push('two'));
      add(1);
      add(1);
    });
  expect(twoThenFail).toThrow('UNIQUE');
  expect(told).toEqual([]);
  expect(database.all('SELECT id FROM note')).toEqual([]);
  database.transaction(() => {
    database.afterCommit(() => told.push('three'));
    add(3);
    expect(told).toEqual([]);
  });
  expect(told).toEqual(['three']);
  expect(database.all('SELECT id FROM note')).toEqual([{ id: 3n }]);
});

function newFile() {
  const folder = mkdtempSync(join(tmpdir(), 'vemo-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'vemo.sqlite');
}

test('a file gets the steps that it lacks, wherever they were added and however it counted them', () => {
  const path = newFile();
  const old = new Sqlite(path);
  old.exec(`${table}; ALTER TABLE note ADD COLUMN colour TEXT; INSERT INTO note (id, colour) VALUES (1, 'red');
    CREATE TABLE tables_step (area TEXT PRIMARY KEY, done INTEGER NOT NULL) STRICT; INSERT INTO tables_step VALUES ('notes', 2)`);
  old.close();

  const landed = { 1: table, 2: 'ALTER TABLE note ADD COLUMN colour TEXT' };
  const size = 'ALTER TABLE note ADD COLUMN size INTEGER DEFAULT 1';
  const place = 'ALTER TABLE note ADD COLUMN place INTEGER DEFAULT 2';
  openDatabase(path, notes({ ...landed, size })).close();
  const both = openDatabase(path, notes({ ...landed, place, size }));
  expect(both.get('SELECT id, colour, size, place FROM note')).toEqual({ id: 1n, colour: 'red', size: 1n, place: 2n });
  both.close();
  expect(() => openDatabase(path, notes(landed))).toThrow('newer Vemo: "notes" has "place"');
});

test('a write that comes to nothing is no success, also when it would give rows', () => {
  const ofNobody = 'ALTER TABLE note ADD COLUMN owner INTEGER REFERENCES note DEFERRABLE INITIALLY DEFERRED';
  const database = openDatabase(':memory:', notes({ 1: table, ofNobody }));
  expect(() => database.get('INSERT INTO note (id, owner) VALUES (1, 9) RETURNING id')).toThrow('FOREIGN KEY');
  expect(database.all('SELECT id FROM note')).toEqual([]);
});

test('a closed file is whole, and a damaged one tells its name and a way on', () => {
  const [path, copy] = [newFile(), newFile()];
  const database = openDatabase(path, notes({ 1: table }));
  database.run('INSERT INTO note (id) VALUES (1)');
  database.close();
  copyFileSync(path, copy);
  expect(openDatabase(copy, notes({ 1: table })).all('SELECT id FROM note')).toEqual([{ id: 1n }]);

  writeFileSync(path, 'x'.repeat(10_000));
  expect(() => openDatabase(path, notes({ 1: table }))).toThrow(`${path} is damaged`);
});
