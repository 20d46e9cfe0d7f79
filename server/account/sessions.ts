import { randomBytes } from 'node:crypto';
import { tokenHash } from '#server/base/seal';
import type { Service } from '#server/base/service';

const ACCESS_SECONDS = 2 * 3600;
const REFRESH_SECONDS = 90 * 86400;
/** Of somebody's sign-ins, and of the devices on which they have been signed in, so many of the latest are kept. */
const MOST_KEPT = 20;

export interface Tokens {
  accessToken: string;
  accessTokenExpiresIn: number;
  refreshToken: string;
  refreshTokenExpiresIn: number;
}

interface Claims {
  uid: string;
  session: string;
  scopes: string[];
  exp: number;
}

const encoded = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
const TOKEN_HEADER = encoded({ alg: 'HS256', typ: 'JWT' });

/** The app reads the scopes in the middle part to know which entries to show. */
function accessToken({ seal, now }: Service, uid: bigint, session: bigint, scopes: string[]) {
  const claims: Claims = { uid: `${uid}`, session: `${session}`, scopes, exp: Math.floor(now() / 1000) + ACCESS_SECONDS };
  const body = `${TOKEN_HEADER}.${encoded(claims)}`;
  return `${body}.${seal.sign(body)}`;
}

function tokensOf(service: Service, uid: bigint, session: bigint, refreshToken: string): Tokens {
  const given = service.database.get<{ scopes: string }>('SELECT scopes FROM account WHERE uid = ?', [uid])?.scopes ?? '[]';
  const scopes = new Set([...JSON.parse(given), ...service.scopesOf(uid)]);
  return {
    accessToken: accessToken(service, uid, session, [...scopes]),
    accessTokenExpiresIn: ACCESS_SECONDS,
    refreshToken,
    refreshTokenExpiresIn: REFRESH_SECONDS,
  };
}

export function openSession(service: Service, uid: bigint, deviceId: string): Tokens {
  const refreshToken = randomBytes(32).toString('base64url');
  const opened = service.database.get<{ id: bigint }>(
    'INSERT INTO session (uid, refresh_hash, device_id, expires_at) VALUES (?, ?, ?, ?) RETURNING id',
    [uid, tokenHash(refreshToken), deviceId, service.now() + REFRESH_SECONDS * 1000],
  );
  service.database.run('INSERT OR REPLACE INTO known_device VALUES (?, ?, ?)', [uid, deviceId, service.now()]);
  for (const [table, id, latest] of [
    ['session', 'id', 'id'],
    ['known_device', 'device_id', 'at'],
  ])
    service.database.run(
      `DELETE FROM ${table} WHERE uid = ?1 AND ${id} IN (SELECT ${id} FROM ${table} WHERE uid = ?1 ORDER BY ${latest} DESC LIMIT -1 OFFSET ?2)`,
      [uid, MOST_KEPT],
    );
  return tokensOf(service, uid, opened!.id, refreshToken);
}

/**
 * Gives a new access token and a longer life to the refresh token. The refresh token itself stays: two tabs
 * that renew at the same time share it, and a lost answer must not sign anybody out.
 */
export function renewSession(service: Service, refreshToken: string): { uid: bigint; tokens: Tokens } | undefined {
  const session = service.database.get<{ id: bigint; uid: bigint }>(
    'UPDATE session SET expires_at = ?1 WHERE refresh_hash = ?2 AND expires_at > ?3 RETURNING id, uid',
    [service.now() + REFRESH_SECONDS * 1000, tokenHash(refreshToken), service.now()],
  );
  return session && { uid: session.uid, tokens: tokensOf(service, session.uid, session.id, refreshToken) };
}

/** Ends the person's sessions, or all but those of one device. Returns whether there were any. */
export const endSessions = (service: Service, uid: bigint, exceptDevice = ''): boolean =>
  service.database.run("DELETE FROM session WHERE uid = ?1 AND (?2 = '' OR device_id <> ?2)", [uid, exceptDevice]) > 0;

/** What an access token says; nothing when it is forged or too old. */
function claimsOf({ seal, now }: Service, token: string): Claims | undefined {
  const [header, payload = '', signature = ''] = token.split('.');
  if (header !== TOKEN_HEADER || !seal.holds(`${header}.${payload}`, signature)) return undefined;
  const claims: Claims = JSON.parse(Buffer.from(payload, 'base64url').toString());
  return claims.exp * 1000 > now() ? claims : undefined;
}

/** The sign-in that an access token belongs to; 0 when it isn't valid. */
export const sessionOf = (service: Service, token: string): bigint => BigInt(claimsOf(service, token)?.session ?? 0);

/** Ends the session that an access token belongs to, and with it the refresh token. */
export function endSessionOf(service: Service, token: string): void {
  service.database.run('DELETE FROM session WHERE id = ?', [sessionOf(service, token)]);
}

/** Who holds this access token; undefined when it is not valid, or its session has ended. */
export function holderOf(service: Service, token: string): bigint | undefined {
  const claims = claimsOf(service, token);
  if (!claims) return undefined;
  const who = 'SELECT uid FROM session JOIN account USING (uid) WHERE id = ? AND uid = ? AND ban_reason IS NULL';
  return service.database.get<{ uid: bigint }>(who, [BigInt(claims.session), BigInt(claims.uid)])?.uid;
}
