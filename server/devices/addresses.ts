import { isIP } from 'node:net';
import { Code } from '@connectrpc/connect';
import { generateVAPIDKeys, type PushSubscription } from 'web-push';
import { findLanguage } from '#l10n/languageNames';
import { ReportOfflinePushTokenReqOp as Operation, Push } from '#proto/offline_push/offline_push_pb';
import { sessionOf } from '#server/account/sessions';
import { callerOf, tokenOf } from '#server/base/caller';
import type { Database } from '#server/base/database';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';

const LONGEST_ENDPOINT = 2000;

/** The pair of keys that this service signs its news with, made when the first device asks. */
export function keysOf(database: Database): { publicKey: string; privateKey: string } {
  const kept = database.get<{ public: string; private: string }>('SELECT public, private FROM device_key');
  if (kept) return { publicKey: kept.public, privateKey: kept.private };
  const keys = generateVAPIDKeys();
  database.run('INSERT INTO device_key VALUES (?, ?)', [keys.publicKey, keys.privateKey]);
  return keys;
}

/** Only a name can lead out of this network: what it stands for is looked at whenever something is sent. */
function isPublicEndpoint(endpoint: string): boolean {
  if (endpoint.length > LONGEST_ENDPOINT || !URL.canParse(endpoint)) return false;
  const { protocol, hostname } = new URL(endpoint);
  return protocol === 'https:' && !isIP(hostname.replace(/^\[|\]$/g, ''));
}

const hasBytes = (text: unknown, count: number) => typeof text === 'string' && Buffer.from(text, 'base64url').length === count;

/** Reads a browser's subscription, as it writes it itself. */
function subscriptionIn(token: string): PushSubscription {
  try {
    const { endpoint, keys } = JSON.parse(token);
    if (isPublicEndpoint(endpoint) && hasBytes(keys.p256dh, 65) && hasBytes(keys.auth, 16)) return { endpoint, keys };
  } catch {
    // It is refused like any other that leads nowhere.
  }
  throw refusal(Code.InvalidArgument, 'NO_PUSH_ADDRESS', 'This device can’t be told of news');
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  router.rpc(Push.method.reportOfflinePushToken, ({ op, token, language }, context) => {
    const session = sessionOf(service, tokenOf(context.requestHeader));
    if (op === Operation.UN_REGISTER) database.run('DELETE FROM device_address WHERE session = ?', [session]);
    if (op === Operation.REGISTER) {
      const { endpoint, keys } = subscriptionIn(token);
      database.run('INSERT OR REPLACE INTO device_address VALUES (?, ?, ?, ?)', [session, endpoint, keys.p256dh, keys.auth]);
    }
    const written = op === Operation.UPDATE_LANGUAGE && findLanguage([language]);
    if (written) database.run('UPDATE profile SET language = ? WHERE uid = ?', [written, callerOf(context)]);
    return { key: keysOf(database).publicKey };
  });
}
