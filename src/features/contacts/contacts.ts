import { type ReadonlySignal, type Signal, signal } from '@preact/signals';
import { database, insertRow, numberedPlaceholders, type Row, runDbSafely } from '#core/database/database';
import { defineEvent, postEvent } from '#core/events';
import { hasText, spellings } from '#core/spellings';
import type { Gender } from '#proto/core/enums_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { RelationBaseRelation as Relation } from '#proto/friendship/follows_pb';

export { Relation };

const tag = 'contact_entity';

/** Somebody whom the signed-in user follows or meets, as this device knows them. */
export interface Contact {
  readonly uid: bigint;
  readonly username: string;
  readonly nickname: string;
  readonly avatarKey: string;
  readonly age: number;
  readonly signature: string;
  readonly gender: Gender;
  /** When this device heard of it */
  readonly createTs: number;
  /** Seen from the signed-in user: `FOLLOWING` is "I follow them". */
  readonly relation: Relation;
}

// The two directions of following are the two bits of a relation; friends have both.
export const isFollowing = (relation: Relation): boolean => (relation & Relation.FOLLOWING) !== 0;
export const isFollowedBy = (relation: Relation): boolean => (relation & Relation.FOLLOWED_BY) !== 0;

/** The accounts of the app itself, which nobody follows */
export const isReservedUid = (uid: bigint): boolean => uid >= 10_000n && uid < 100_000n;

/** Somebody began or ceased to follow somebody: the relation of the signed-in user to this person is now another. */
export const relationChanged = defineEvent<{ uid: bigint; relation: Relation; before: Relation }>('FriendRelationChangedEvent');

const known = new Map<bigint, Signal<Contact | undefined>>();

function holderOf(uid: bigint): Signal<Contact | undefined> {
  const holder = known.get(uid) ?? signal<Contact | undefined>(undefined);
  known.set(uid, holder);
  return holder;
}

/** What this device knows about a person, now and from now on. `checkRelation` asks the service. */
export function contactOf(uid: bigint): ReadonlySignal<Contact | undefined> {
  if (!known.has(uid) && uid) void loadContacts([uid]);
  return holderOf(uid);
}

export function forgetContacts(): void {
  for (const holder of known.values()) holder.value = undefined;
  known.clear();
}

export const newContact = (user: UserInfo, relation: Relation, avatarKey = user.avatarObjectKey): Contact => ({
  uid: user.uid,
  username: user.username,
  nickname: user.nickname,
  avatarKey,
  age: user.age,
  signature: user.signature,
  gender: user.gender,
  createTs: Date.now(),
  relation,
});

/** Shows what is new about people everywhere, and tells whose relation has changed. */
export function showContacts(contacts: readonly Contact[]): void {
  for (const contact of contacts) {
    const holder = holderOf(contact.uid);
    const before = holder.peek()?.relation;
    holder.value = contact;
    if (before !== undefined && before !== contact.relation)
      postEvent(relationChanged, { uid: contact.uid, relation: contact.relation, before });
  }
}

function contactOfRow(row: Row): Contact {
  const text = (column: string) => (typeof row[column] === 'string' ? row[column] : '');
  const whole = (column: string) => Number(row[column] ?? 0);
  return {
    uid: BigInt(row.uid as bigint),
    username: text('username'),
    nickname: text('nickname'),
    avatarKey: text('avatar_key'),
    age: whole('age'),
    signature: text('signature'),
    gender: whole('gender') as Gender,
    createTs: whole('create_ts'),
    relation: whole('relation_type') as Relation,
  };
}

export const insertContact = (contact: Contact) =>
  insertRow('my_contacts', {
    uid: contact.uid,
    username: contact.username,
    nickname: contact.nickname,
    avatar_key: contact.avatarKey,
    age: contact.age,
    signature: contact.signature,
    gender: contact.gender,
    create_ts: contact.createTs,
    relation_type: contact.relation,
  });

const find = async (sql: string, values: readonly (bigint | number | string)[]): Promise<Contact[]> =>
  (await runDbSafely(tag, () => database.all<Row>(`SELECT * FROM my_contacts WHERE ${sql}`, values), [])).map(contactOfRow);

/** The stored contacts among these people. */
export async function loadContacts(uids: readonly bigint[]): Promise<Contact[]> {
  const found = await find(`uid IN (${numberedPlaceholders(uids.length)})`, uids);
  // What has come meanwhile is newer than what was stored.
  for (const contact of found) holderOf(contact.uid).value ??= contact;
  return found;
}

/** A page of the people with one of these relations, the newest first; with a text, those whose name or number has it. */
export function listContacts(relations: readonly Relation[], from: number, size: number, text = ''): Promise<Contact[]> {
  const places = numberedPlaceholders(relations.length, 5);
  return find(
    // Whose number it is exactly stands first, whatever one is to them.
    `(?3 <> '' AND username = ?3) OR (relation_type IN (${places}) AND ${hasText('nickname', '?4')})
     ORDER BY username = ?3 DESC, create_ts DESC, uid LIMIT ?1 OFFSET ?2`,
    [size, from, text, spellings(text), ...relations],
  );
}

/** Keeps what is new about people who are stored already; others are not kept. */
export async function updateStoredContacts(contacts: readonly Contact[]): Promise<void> {
  showContacts(contacts);
  const stored = new Set(
    (
      await find(
        `uid IN (${numberedPlaceholders(contacts.length)})`,
        contacts.map(({ uid }) => uid),
      )
    ).map(({ uid }) => uid),
  );
  const kept = contacts.filter(({ uid }) => stored.has(uid)).map(insertContact);
  if (kept.length) await runDbSafely(tag, () => database.transaction(kept));
}
