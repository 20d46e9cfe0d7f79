import { type KickOutReason, PushMessageSchema } from '#proto/auth/auth_pb';
import type { Service } from '#server/service';
import { endSessions } from './sessions';

export interface NewPerson {
  uid?: bigint;
  nickname: string;
  gender?: number;
  /** "1999-12-31" */
  birthday?: string | undefined;
  country?: string;
  language?: string;
  signature?: string;
  avatarKey?: string;
  avatarUrl?: string;
  createdAt?: number;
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
