import { randomUUID } from 'node:crypto';
import { createWriteStream, existsSync, mkdirSync, readdirSync, rmSync } from 'node:fs';
import { readFile, rename, rm, statfs } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { Code } from '@connectrpc/connect';
import sirv from 'sirv';
import { DAY_MS } from '#core/clock';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';

const MEGABYTE = 1024 * 1024;
const UPLOAD_MINUTES = 30;
/** What one person may send within a day: more than anybody films. */
const MOST_BYTES_A_DAY = 3000 * MEGABYTE;
const MOST_FILES_A_DAY = 2000;
/** Left for all that the service writes down itself */
const KEPT_FREE = 500 * MEGABYTE;

const kinds = {
  image: { maxBytes: 12 * MEGABYTE, suffixes: ['jpg', 'jpeg', 'png', 'gif', 'webp'] },
  audio: { maxBytes: 30 * MEGABYTE, suffixes: ['m4a', 'aac', 'mp3', 'wav', 'ogg', 'webm', 'mp4'] },
  video: { maxBytes: 300 * MEGABYTE, suffixes: ['mp4', 'mov', 'webm'] },
  log: { maxBytes: 20 * MEGABYTE, suffixes: ['txt', 'log', 'zip'] },
};
export type UploadKind = keyof typeof kinds;

/** How files of each kind begin, in hexadecimal; one that begins otherwise isn't what it says. */
const beginnings: Record<keyof typeof kinds, RegExp> = {
  image: /^(ffd8ff|89504e470d0a1a0a|47494638|52494646.{8}57454250)/, // JPEG, PNG, GIF, WebP
  audio: /^(.{8}66747970|fff|ff[ef]|494433|52494646.{8}57415645|4f676753|1a45dfa3)/, // MP4, AAC, MP3, WAV, Ogg, WebM
  video: /^(.{8}(66747970|6d6f6f76|77696465|6d646174)|1a45dfa3)/, // MP4, MOV, WebM
  log: /^(504b|(?!(..)*00))/, // a ZIP archive or plain text
};

export interface UploadPlace {
  /** Where one file may be put, without further sign-in, until `expiresAt` (milliseconds). */
  uploadUrl: string;
  downloadUrl: string;
  objectKey: string;
  expiresAt: number;
}

/** Addresses begin with "/", so they hold under whatever name the person reached this service. */
export const downloadUrl = (objectKey: string): string => `/files/${objectKey}`;

/** How much more somebody may send today, in bytes. */
function leftToday({ database, now }: Service, uid: bigint): number {
  const { files, bytes } = database.get<{ files: bigint; bytes: bigint }>(
    'SELECT count(*) AS files, coalesce(sum(bytes), 0) AS bytes FROM upload WHERE uid = ? AND at > ?',
    [uid, now() - DAY_MS],
  )!;
  return files < MOST_FILES_A_DAY ? MOST_BYTES_A_DAY - Number(bytes) : 0;
}

/** Hands out a place for one file of a person. `suffix` is the file's ending ("jpg", ".jpg") or its media type ("image/jpeg"). */
export function uploadPlace(service: Service, uid: bigint, kind: UploadKind, suffix: string): UploadPlace {
  const { database, seal, now } = service;
  const ending = suffix
    .split(';')[0]!
    .toLowerCase()
    .replace(/^.*[./]/, '');
  if (!kinds[kind].suffixes.includes(ending)) {
    throw refusal(Code.InvalidArgument, 'FILE_TYPE', 'Files of this kind can’t be sent');
  }
  if (leftToday(service, uid) <= 0)
    throw refusal(Code.ResourceExhausted, 'UPLOAD_LIMIT', 'You have sent a lot today, please go on tomorrow');
  const objectKey = `${kind}/${randomUUID()}.${ending}`;
  database.run('INSERT INTO upload (object_key, uid, at) VALUES (?, ?, ?)', [objectKey, uid, now()]);
  const expiresAt = now() + UPLOAD_MINUTES * 60_000;
  const signature = seal.sign(`put ${objectKey} ${expiresAt}`);
  return {
    uploadUrl: `/files/${objectKey}?expires=${expiresAt}&signature=${signature}`,
    downloadUrl: downloadUrl(objectKey),
    objectKey,
    expiresAt,
  };
}

/**
 * Whether the key is of this kind and its file has arrived. Ask before a record refers to it: from then on it is kept, and
 * files that nobody asks about go after a day.
 */
export function isUploaded({ database, filesFolder }: Service, kind: UploadKind, objectKey: string): boolean {
  if (!keyPattern.test(objectKey) || !objectKey.startsWith(`${kind}/`) || !existsSync(join(filesFolder, objectKey))) return false;
  database.run('UPDATE upload SET is_kept = 1 WHERE object_key = ? AND NOT is_kept', [objectKey]);
  return true;
}

/** A file that this person has sent, to look into it once. */
export async function readUpload({ database, filesFolder }: Service, uid: bigint, objectKey: string): Promise<Uint8Array | undefined> {
  const own = keyPattern.test(objectKey) && database.get('SELECT 1 FROM upload WHERE object_key = ? AND uid = ?', [objectKey, uid]);
  return own ? readFile(join(filesFolder, objectKey)).catch(() => undefined) : undefined;
}

/** Lets go of a file to which a record of the person who sent it has referred. */
export const releaseUpload = ({ database }: Service, uid: bigint, objectKey: string): void =>
  void database.run('UPDATE upload SET is_kept = 0 WHERE object_key = ? AND uid = ?', [objectKey, uid]);

/** What others were shown stays, and no longer says who sent it. */
export function forgetPerson({ database }: Service, uid: bigint): void {
  database.run('DELETE FROM upload WHERE uid = ? AND is_kept AND NOT is_waiting', [uid]);
  database.run('UPDATE upload SET at = 0 WHERE uid = ?', [uid]);
}

export function removeUnused(service: Service): void {
  const { database, now, filesFolder } = service;
  const unused = database.all<{ object_key: string }>('SELECT object_key FROM upload WHERE NOT is_kept AND at < ? LIMIT 20', [
    now() - DAY_MS,
  ]);
  each(service, unused, ({ object_key }) => {
    database.run('DELETE FROM upload WHERE object_key = ?', [object_key]);
    rmSync(join(filesFolder, object_key), { force: true });
  });
}

const PART = '.part';
const keyPattern = /^(image|audio|video|log)\/[0-9a-f-]{36}\.([a-z0-9]+)$/;
class Refused extends Error {
  constructor(
    readonly status: number,
    text: string,
  ) {
    super(text);
  }
}

/** The requests that bring a file now, by its key, each with the moment at which nothing of it is left. */
type Arriving = Map<string, { request: IncomingMessage; gone: Promise<unknown> }>;

async function freeBytes(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder);
  return bavail * bsize - KEPT_FREE;
}

async function receive(service: Service, request: IncomingMessage, url: URL, arriving: Arriving) {
  const { seal, now, filesFolder } = service;
  const key = url.pathname.slice('/files/'.length);
  const kind = keyPattern.exec(key)?.[1] as UploadKind | undefined;
  const expires = url.searchParams.get('expires') ?? '';
  if (!kind || !seal.holds(`put ${key} ${expires}`, url.searchParams.get('signature') ?? ''))
    throw new Refused(403, 'This address is not signed');
  if (Number(expires) < now()) throw new Refused(403, 'This address is too old');

  const free = await freeBytes(filesFolder);
  // A phone that has lost its line tries again, and its first try may still be open.
  for (let before = arriving.get(key); before; before = arriving.get(key)) {
    before.request.destroy();
    await before.gone;
  }
  // An answer was lost on the way. What was put first stays: others may have seen it.
  if (existsSync(join(filesFolder, key))) return void request.resume();
  const work = store(service, request, key, kind, free);
  arriving.set(key, { request, gone: work.catch(() => {}).finally(() => arriving.delete(key)) });
  await work;
}

async function store(service: Service, request: IncomingMessage, key: string, kind: UploadKind, free: number) {
  const { database, filesFolder } = service;
  const target = join(filesFolder, key);
  const { uid } = database.get<{ uid: bigint }>('SELECT uid FROM upload WHERE object_key = ?', [key]) ?? {};
  const maxBytes = Math.min(kinds[kind].maxBytes, uid ? leftToday(service, uid) : 0, free);
  const count = (size: number) => database.run('UPDATE upload SET bytes = ? WHERE object_key = ?', [size, key]);
  count(Math.min(maxBytes, Number(request.headers['content-length'] ?? maxBytes)));
  let bytes = 0;
  const checked = new Transform({
    transform(chunk: Buffer, _encoding, done) {
      const first = bytes === 0;
      bytes += chunk.length;
      if (bytes > maxBytes) done(new Refused(413, 'This file is too large'));
      else if (first && !beginnings[kind].test(chunk.toString('hex', 0, 64))) done(new Refused(415, 'This is another kind of file'));
      else done(null, chunk);
    },
  });
  const part = target + PART;
  try {
    await pipeline(request, checked, createWriteStream(part));
    if (!bytes) throw new Refused(400, 'This file is empty');
    await rename(part, target);
    count(bytes);
  } catch (error) {
    count(0);
    await rm(part, { force: true });
    throw error;
  }
}

/** Makes a folder for each kind of file, and clears away what was on its way when the service ended. */
function openFolders(filesFolder: string): void {
  for (const kind of Object.keys(kinds)) {
    const folder = join(filesFolder, kind);
    mkdirSync(folder, { recursive: true });
    for (const name of readdirSync(folder)) if (name.endsWith(PART)) rmSync(join(folder, name));
  }
}

/** Answers everything below "/files/": one PUT per signed address, and downloads with ranges. */
export function serveFiles(service: Service) {
  openFolders(service.filesFolder);
  const arriving: Arriving = new Map();
  const download = sirv(service.filesFolder, {
    dev: true, // files come and go while the service runs
    setHeaders(response, path) {
      response.setHeader('Cache-Control', 'private, max-age=31536000, immutable');
      response.setHeader('X-Content-Type-Options', 'nosniff');
      response.setHeader('Content-Security-Policy', "default-src 'none'; sandbox");
      if (path.startsWith('/log/')) response.setHeader('Content-Disposition', 'attachment');
    },
  });

  return async (request: IncomingMessage, response: ServerResponse) => {
    const url = new URL(request.url!, 'http://service');
    const end = (status: number, text = '') => response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
    if (request.method === 'GET' || request.method === 'HEAD') {
      request.url = url.pathname.slice('/files'.length);
      download(request, response, () => void end(404));
      return;
    }
    if (request.method !== 'PUT') return end(405);
    try {
      await receive(service, request, url, arriving);
      end(200);
    } catch (error) {
      if (!(error instanceof Refused || request.destroyed)) service.log(`An upload failed: ${error}`);
      // The rest of a refused file may still be on its way, so the connection serves no further request.
      response.setHeader('Connection', 'close');
      request.resume();
      end(error instanceof Refused ? error.status : 500, error instanceof Refused ? error.message : '');
    }
  };
}
