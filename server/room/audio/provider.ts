import { createHmac } from 'node:crypto';
import { deflateSync } from 'node:zlib';

export interface SoundAccount {
  appId: number;
  key: string;
}

const { TRTC_APP_ID, TRTC_KEY } = process.env;

/** Who carries the sound of rooms, when one machine no longer does: an account with TRTC. */
export const soundAccount: SoundAccount | undefined = TRTC_APP_ID && TRTC_KEY ? { appId: Number(TRTC_APP_ID), key: TRTC_KEY } : undefined;

const HOLDS_SECONDS = 86_400;
/** Who has lost their seat can't speak for longer, whatever their app does: the others renew it in time. */
const SPEAKS_SECONDS = 300;

/** What the provider lets somebody do, in its own bits */
const may = { createRoom: 1, enter: 2, speak: 4, listen: 8 };

/** The provider's own form of a signature: JSON, packed, and written so that it can stand in an address. */
function sign({ appId, key }: SoundAccount, userId: string, now: number, holds: number, grant?: Buffer): string {
  const lines = {
    identifier: userId,
    sdkappid: appId,
    time: now,
    expire: holds,
    ...(grant && { userbuf: grant.toString('base64') }),
  };
  const signed = Object.entries(lines).map(([name, value]) => `TLS.${name}:${value}\n`);
  const document = {
    'TLS.ver': '2.0',
    ...Object.fromEntries(Object.entries(lines).map(([name, value]) => [`TLS.${name}`, value])),
    'TLS.sig': createHmac('sha256', key).update(signed.join('')).digest('base64'),
  };
  const signs: Record<string, string> = { '+': '*', '/': '-', '=': '_' };
  return deflateSync(JSON.stringify(document))
    .toString('base64')
    .replace(/[+/=]/g, (sign) => signs[sign]!);
}

/** Which room somebody may enter, and whether they may speak there */
function grantFor(appId: number, userId: string, room: string, rights: number, until: number): Buffer {
  const text = (value: string) => {
    const bytes = Buffer.from(value);
    return [Buffer.from([bytes.length >> 8, bytes.length & 255]), bytes];
  };
  const numbers = Buffer.alloc(20);
  // The second is the room's number, which has a name here; the last is the kind of account.
  [appId, 0, until, rights, 0].forEach((value, i) => void numbers.writeUInt32BE(value, i * 4));
  return Buffer.concat([Buffer.from([1]), ...text(userId), numbers, ...text(room)]);
}

interface Guest {
  uid: bigint;
  roomId: bigint;
  maySpeak: boolean;
}

/** What an app shows the provider. Without a seat it lets nobody speak, whatever their app says. */
export function passFor(account: SoundAccount, { uid, roomId, maySpeak }: Guest, nowMs: number) {
  const [userId, now] = [`${uid}`, Math.floor(nowMs / 1000)];
  const rights = may.createRoom | may.enter | may.listen | (maySpeak ? may.speak : 0);
  const holds = maySpeak ? SPEAKS_SECONDS : HOLDS_SECONDS;
  const grant = grantFor(account.appId, userId, `${roomId}`, rights, now + holds);
  return { userSig: sign(account, userId, now, HOLDS_SECONDS), privateMapKey: sign(account, userId, now, holds, grant) };
}
