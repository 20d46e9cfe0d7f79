/*
 * Runs the database end to end in memory, from plain queries to upgrade and repair. The first two
 * tests go through `database` and the host it shares, so they use different user ids to start from
 * empty files. The others build engines of their own; several keep a map of file bytes outside, so
 * that one engine can rest and another find what it left. Troubles come from spoiled bytes or from
 * a wrapped `open` that leads to SQLite's errors.
 */
import loadSqlite from '@sqlite.org/sqlite-wasm';
import { expect, test, vi } from 'vitest';
import { listFolder } from '#core/files/files';
import { createMemoryFiles } from '#platform/databaseFiles';
import { database, databaseFileName, insertRow, openUserDatabase, runDbSafely } from './database';
import { createEngine } from './engine';
import { startMemoryEngine } from './memoryEngine';
import { addColumn, type Schema } from './migrations';
import { userTables } from './userTables';

const contact = (uid: bigint, nickname: string) => insertRow('my_contacts', { uid, nickname, age: 20 });

test('what is asked before the first sign-in waits for it, and each user has a file of their own', async () => {
  // Not awaited, since it can't settle before `openUserDatabase` names a file. The uid is 2^53 +
  // 1, which a plain number would round to …992, so the comparison below also shows that bigints
  // come through whole.
  const early = database.run('INSERT INTO my_contacts (uid, age) VALUES (?1, ?2)', [9_007_199_254_740_993n, 20]);
  await openUserDatabase(1001n);
  expect(await early).toBe(1);
  expect(await database.all('SELECT uid, nickname FROM my_contacts')).toEqual([{ uid: 9_007_199_254_740_993n, nickname: null }]);

  await openUserDatabase(1002n);
  expect(await database.all('SELECT * FROM my_contacts')).toEqual([]);
  await openUserDatabase(1001n);
  expect(await database.all('SELECT * FROM my_contacts')).toHaveLength(1);
});

test('a transaction writes all or nothing, and a value is never read as SQL', async () => {
  await openUserDatabase(1003n);
  const name = "Robert'); DROP TABLE my_contacts; --";
  await database.transaction([contact(1n, name), contact(2n, 'Mia')]);
  // Noor's insert succeeds before the second statement fails; her absence from the list below
  // shows that it was rolled back.
  await expect(database.transaction([contact(3n, 'Noor'), { sql: 'INSERT INTO nowhere VALUES (1)' }])).rejects.toThrow('nowhere');
  await database.transaction([{ sql: 'UPDATE my_contacts SET nickname = ?1 WHERE uid = ?2', values: ['Mia 2', 2n] }]);
  expect(await database.all('SELECT nickname FROM my_contacts ORDER BY uid')).toEqual([{ nickname: name }, { nickname: 'Mia 2' }]);
  expect(await runDbSafely('test', () => database.all('SELECT * FROM nowhere'), [])).toEqual([]);
});

test('an old file gets the columns and tables of today and keeps its rows', async () => {
  const sqlite = await loadSqlite();
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  const old = createMemoryFiles(sqlite, files).open('old');
  // Version 3 without a `done_step` table counts as having had steps 1 and 2, so the upgrade runs
  // the later ones.
  old.exec(`CREATE TABLE messages (session_id TEXT, seq_id INTEGER, server_id INTEGER, has_read INTEGER, type INTEGER, other_type INTEGER, PRIMARY KEY (session_id, seq_id));
    CREATE TABLE local_messages (session_id TEXT); CREATE TABLE chat_info (session_id TEXT);
    INSERT INTO messages VALUES ('7_1', 1, 1, 0, 0, 5); PRAGMA user_version = 3`);
  old.close();

  const engine = await startMemoryEngine(files);
  const [messages, other] = await engine.execute('old', [
    { sql: 'SELECT has_read, other_type, unsupported_ver_payload_data FROM messages' },
    { sql: 'SELECT other_type FROM local_messages' },
  ]);
  expect(messages?.rows).toEqual([{ has_read: 1n, other_type: 5n, unsupported_ver_payload_data: null }]);
  expect(other?.rows).toEqual([]);
});

test('a file gets the steps that it lacks, wherever they were added', async () => {
  const sqlite = await loadSqlite();
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  const openWith = async (added: Schema['steps']) => {
    const schema = { ...userTables, steps: { ...userTables.steps, ...added } };
    const engine = createEngine(sqlite, createMemoryFiles(sqlite, files), schema, () => {});
    const [columns] = await engine.execute('today', [{ sql: "SELECT name FROM pragma_table_info('my_contacts')" }]);
    await engine.rest();
    // Cuts off the nine columns of the plain schema, leaving those that the added steps brought.
    return columns!.rows.map(({ name }) => name).slice(9);
  };
  const mood: Schema['steps'][string] = (run) => addColumn(run, 'my_contacts', 'mood', 'TEXT');
  const city: Schema['steps'][string] = (run) => addColumn(run, 'my_contacts', 'city', 'TEXT');
  expect(await openWith({})).toEqual([]);
  expect(await openWith({ mood })).toEqual(['mood']);
  // The file already had `mood`, so of the two just `city` runs and lands behind it, though the
  // schema names `city` first.
  expect(await openWith({ city, mood })).toEqual(['mood', 'city']);
  // By now `done_step` holds `city`, which this schema lacks, and that counts as a newer app's
  // file.
  await expect(openWith({ mood })).rejects.toMatchObject({ trouble: 'outdated' });
});

test('a file of a newer app is left alone', async () => {
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  const engine = await startMemoryEngine(files);
  await engine.execute('new', [{ sql: 'PRAGMA user_version = 99' }]);
  // An open file is used again without a look at its version. After the rest, 99 is compared with
  // the known 10, even for an empty list of statements.
  await engine.rest();
  await expect(engine.execute('new', [])).rejects.toMatchObject({ trouble: 'outdated' });
});

test('a damaged file is set aside, and what can be read of it is kept', async () => {
  const files = new Map<string, Uint8Array<ArrayBuffer>>();
  const engine = await startMemoryEngine(files);
  const text = 'x'.repeat(1000);
  await engine.execute(
    'hurt',
    Array.from({ length: 200 }, (_, uid) => contact(BigInt(uid), `${uid} ${text}`)),
  );
  await engine.rest();
  const bytes = files.get('hurt')!;
  // The array in the map is changed in place, so the next engine opens the damage. 4096 bytes are
  // room for about four of the 200 rows, each a little over 1 kB.
  bytes.fill(0xff, bytes.length / 2, bytes.length / 2 + 4096);

  const tell = vi.fn();
  const later = await startMemoryEngine(files, tell);
  const [rows] = await later.execute('hurt', [{ sql: 'SELECT uid, nickname FROM my_contacts ORDER BY uid' }]);
  expect(rows!.rows.length).toBeGreaterThan(180);
  expect(rows!.rows.at(0)).toEqual({ uid: 0n, nickname: `0 ${text}` });
  // The last row is there because reading went on behind the gap.
  expect(rows!.rows.at(-1)).toEqual({ uid: 199n, nickname: `199 ${text}` });
  expect(await listFolder('damaged/hurt')).toHaveLength(1);
  expect(tell).toHaveBeenCalledWith('repaired');
});

test('a file that is no database at all makes way for a new one', async () => {
  const files = new Map([[databaseFileName(5n), new Uint8Array(8192).fill(7)]]);
  const engine = await startMemoryEngine(files);
  expect(await engine.execute(databaseFileName(5n), [contact(1n, 'Mia')])).toMatchObject([{ changes: 1 }]);
});

test('files that the browser has removed under the open app make way for new ones', async () => {
  const sqlite = await loadSqlite();
  const files = createMemoryFiles(sqlite);
  let isGone = false;
  function open(name: string) {
    const opened = files.open(name);
    const prepare = opened.prepare.bind(opened);
    // `readRows` prepares its statements here, so the error strikes a file that is already open.
    // `letGo`, called by the cure, ends it before the second attempt.
    opened.prepare = (sql) => {
      if (isGone) throw new sqlite.SQLite3Error(sqlite.capi.SQLITE_IOERR);
      return prepare(sql);
    };
    return opened;
  }
  const letGo = () => {
    isGone = false;
  };
  const tell = vi.fn();
  const engine = createEngine(sqlite, { ...files, open, letGo }, userTables, tell);
  await engine.execute('lost', []);
  isGone = true;
  expect(await engine.execute('lost', [contact(1n, 'Mia')])).toMatchObject([{ changes: 1 }]);
  expect(tell).not.toHaveBeenCalled();

  await engine.rest();
  // Removed behind the engine's back, so `known` still holds the name and the new file is told as
  // lost; `engine.remove` would have forgotten the name.
  files.remove('lost');
  expect(await engine.execute('lost', [contact(2n, 'Noor')])).toMatchObject([{ changes: 1 }]);
  expect(tell).toHaveBeenCalledWith('lost');
});

test('files that are lost while a damaged one is set aside make way for new ones as well', async () => {
  const sqlite = await loadSqlite();
  const files = createMemoryFiles(sqlite, new Map([['hurt', new Uint8Array(8192).fill(7)]]));
  let opened = 0;
  function open(name: string) {
    // The first open meets bytes that are no database; the second, after these were set aside,
    // fails with a read error. Each cure is tried once at most, but the two differ, so a third
    // open follows.
    if (++opened === 2) throw new sqlite.SQLite3Error(sqlite.capi.SQLITE_IOERR);
    return files.open(name);
  }
  const engine = createEngine(sqlite, { ...files, open }, userTables, vi.fn());
  expect(await engine.execute('hurt', [contact(1n, 'Mia')])).toMatchObject([{ changes: 1 }]);
});
