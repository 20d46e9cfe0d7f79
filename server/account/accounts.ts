import { type KickOutReason, PushMessageSchema } from '#proto/auth/auth_pb';
import type { Service } from '#server/base/service';
import { endSessions } from './sessions';

export interface NewPerson {
  uid?: bigint;
  nickname: string;
  gender?: number;
  /** "1999-12-31" */
  birthday?: string | undefined;
  country?: string | undefined;
  language?: string;
  signature?: string;
  avatarKey?: string;
  avatarUrl?: string;
  createdAt?: number;
}

export interface Account {
  uid: bigint;
  password: string | null;
  ban_reason: string | null;
}

/** The account of a phone number, mailbox or outside account, named as `receiverKey` names it. */
export function accountOf({ database }: Service, receiver: string): Account | undefined {
  const [kind, value, identifier] = receiver.split(' ');
  const columns = 'SELECT uid, password, ban_reason FROM account';
  if (kind === 'phone') return database.get(`${columns} WHERE phone = ?`, [value]);
  if (kind === 'email') return database.get(`${columns} WHERE email = ?`, [value]);
  return database.get(`${columns} JOIN outside_account USING (uid) WHERE platform = ? AND identifier = ?`, [Number(value), identifier]);
}

/** From now on `accountOf` finds the account by this. */
export function bindReceiver({ database }: Service, uid: bigint, receiver: string): void {
  const [kind, value, identifier] = receiver.split(' ');
  if (kind === 'phone') database.run('UPDATE account SET phone = ? WHERE uid = ?', [value, uid]);
  else if (kind === 'email') database.run('UPDATE account SET email = ? WHERE uid = ?', [value, uid]);
  else database.run('INSERT INTO outside_account VALUES (?, ?, ?)', [Number(value), identifier, uid]);
}

/** Makes an account that nobody can sign in to yet, with its profile. */
export function createPerson({ database, now }: Service, person: NewPerson): bigint {
  return database.transaction(() => {
    const created = database.get<{ uid: bigint }>('INSERT INTO account (uid, created_at) VALUES (?, ?) RETURNING uid', [
      person.uid,
      person.createdAt ?? now(),
    ]);
    const { uid } = created!;
    database.run(
      `INSERT INTO profile (uid, username, nickname, gender, birthday, country, language, signature, avatar_key, avatar_url)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      [
        uid,
        `${uid}`,
        person.nickname,
        person.gender ?? 0,
        person.birthday,
        person.country ?? '',
        person.language ?? '',
        person.signature ?? '',
        person.avatarKey ?? '',
        person.avatarUrl ?? '',
      ],
    );
    return uid;
  });
}

/** Ends the person's other sign-ins and tells those devices why. */
export function signOutElsewhere(service: Service, uid: bigint, deviceId: string, reason: KickOutReason): void {
  if (!endSessions(service, uid, deviceId)) return;
  service.pushToUser(uid, PushMessageSchema, { event: { case: 'kickOut', value: { reason } } });
  // A stolen device would not hang up by itself.
  service.endUserPushes(uid);
}

/** The number stays taken: others still have what it has written to them. */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database, now } = service;
  endSessions(service, uid);
  for (const table of ['outside_account', 'known_device']) database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
  database.run("UPDATE account SET phone = NULL, email = NULL, password = NULL, scopes = '[]', cancelled_at = ? WHERE uid = ?", [
    now(),
    uid,
  ]);
  service.endUserPushes(uid);
}
