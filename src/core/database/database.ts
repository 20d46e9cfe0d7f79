import { md5Hex } from '#core/digest';
import { logError } from '#core/log';
import { forgetPlaces } from '#core/store/places';
import { preferenceStore } from '#core/store/settings';
import type { Outcome, Row, SqlValue, Statement } from './connection';
import { DatabaseError } from './failure';
import { databaseHost } from './host';

export type { Outcome, Row, SqlValue, Statement } from './connection';
export { insertRow, numberedPlaceholders } from './rows';

let useFile: (name: string) => void;
/** The file of the signed-in user; until the first sign-in, everything waits for it. */
let file = new Promise<string>((resolve) => {
  useFile = resolve;
});

let inUse = '';
let compared: Promise<unknown> = Promise.resolve();

const lostKey = (userId: bigint) => `lost_database_${userId}`;
/** What stood in the file comes anew with the next start. Until then this page may still note how far it went. */
export const noteLost = (userId: bigint): void => preferenceStore.set(lostKey(userId), true);

/** Private windows lose their files with the last page, and keep how far these went: then everything has to come anew. */
async function compareWithPlaces(userId: bigint, opened: Promise<Outcome[]>): Promise<void> {
  const [found] = await opened;
  if (found?.rows.length && !preferenceStore.get(lostKey(userId), false)) return;
  await forgetPlaces(userId, 'user_sync_seq_box', 'user_seq_box');
  preferenceStore.remove(lostKey(userId));
}

/** From then on, what says how far this device has followed the service's lists is true. */
export const whenCompared = (): Promise<unknown> => compared;

export const databaseFileName = (userId: bigint) => `user_db_${md5Hex(String(userId))}`;

/** Turns to this user's file, and fails when it can not be opened. What was asked before still goes to the file of then. */
export async function openUserDatabase(userId: bigint): Promise<void> {
  const name = databaseFileName(userId);
  inUse = name;
  const opened = databaseHost.execute(name, [{ sql: 'SELECT 1 FROM messages UNION ALL SELECT 1 FROM my_contacts LIMIT 1', values: [] }]);
  compared = compareWithPlaces(userId, opened).catch(() => {});
  useFile(name);
  file = Promise.resolve(name);
  await opened;
}

/** Removes all that this device has stored of a user who has signed out. What comes too late for it fails. */
export async function removeUserDatabase(userId: bigint): Promise<void> {
  const name = databaseFileName(userId);
  if (name === inUse) {
    file = Promise.reject(new DatabaseError('signed out'));
    file.catch(() => {});
  }
  await databaseHost.remove(name);
}

async function transaction(statements: readonly Statement[]): Promise<Outcome[]> {
  return databaseHost.execute(await file, statements);
}

/**
 * The signed-in user's conversations, contacts and other tables. Values are always bound: "… WHERE uid = ?1", [uid].
 * Whole numbers come back as bigint. What fails, fails with a `DatabaseError` and has changed nothing.
 */
export const database = {
  async all<R extends object = Row>(sql: string, values: readonly SqlValue[] = []): Promise<R[]> {
    const [outcome] = await transaction([{ sql, values }]);
    return (outcome?.rows ?? []) as R[];
  },
  /** Gives the number of rows written or removed. */
  async run(sql: string, values: readonly SqlValue[] = []): Promise<number> {
    const [outcome] = await transaction([{ sql, values }]);
    return outcome?.changes ?? 0;
  },
  /** Runs all statements or, when one fails, none. */
  transaction,
};

/** Runs a database step whose failure must not stop its caller. The owner is the tag in the log. */
export async function runDbSafely<T>(owner: string, step: () => Promise<T>): Promise<T | undefined>;
export async function runDbSafely<T>(owner: string, step: () => Promise<T>, fallback: T): Promise<T>;
export async function runDbSafely<T>(owner: string, step: () => Promise<T>, fallback?: T): Promise<T | undefined> {
  try {
    return await step();
  } catch (error) {
    logError(owner, 'db sql execute failed', error, 'DatabaseSqlError');
    return fallback;
  }
}
