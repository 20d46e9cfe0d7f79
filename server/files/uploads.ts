import { randomUUID } from 'node:crypto';
import { createWriteStream, existsSync } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { dirname, join } from 'node:path';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { Code } from '@connectrpc/connect';
import sirv from 'sirv';
import { refusal } from '#server/refusal';
import type { Service } from '#server/service';

const MEGABYTE = 1024 * 1024;
const UPLOAD_MINUTES = 30;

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

/** Hands out a place for one file. `suffix` is the file's ending ("jpg", ".jpg") or its media type ("image/jpeg"). */
export function uploadPlace({ seal, now }: Service, kind: UploadKind, suffix: string): UploadPlace {
  const ending = suffix
    .split(';')[0]!
    .toLowerCase()
    .replace(/^.*[./]/, '');
  if (!kinds[kind].suffixes.includes(ending)) {
    throw refusal(Code.InvalidArgument, 'FILE_TYPE', `Only these files can be sent: ${kinds[kind].suffixes.join(', ')}`);
  }
  const objectKey = `${kind}/${randomUUID()}.${ending}`;
  const expiresAt = now() + UPLOAD_MINUTES * 60_000;
  const signature = seal.sign(`put ${objectKey} ${expiresAt}`);
  return {
    uploadUrl: `/files/${objectKey}?expires=${expiresAt}&signature=${signature}`,
    downloadUrl: downloadUrl(objectKey),
    objectKey,
    expiresAt,
  };
}

/** Whether the key is of this kind and its file has arrived; ask before a record refers to it. */
export function isUploaded({ filesFolder }: Service, kind: UploadKind, objectKey: string): boolean {
  return keyPattern.test(objectKey) && objectKey.startsWith(`${kind}/`) && existsSync(join(filesFolder, objectKey));
}

const keyPattern = /^(image|audio|video|log)\/[0-9a-f-]{36}\.([a-z0-9]+)$/;
class Refused extends Error {
  constructor(
    readonly status: number,
    text: string,
  ) {
    super(text);
  }
}

async function receive({ seal, now, filesFolder }: Service, request: IncomingMessage, url: URL) {
  const key = url.pathname.slice('/files/'.length);
  const kind = keyPattern.exec(key)?.[1] as UploadKind | undefined;
  const expires = url.searchParams.get('expires') ?? '';
  if (!kind || !seal.holds(`put ${key} ${expires}`, url.searchParams.get('signature') ?? ''))
    throw new Refused(403, 'This address is not signed');
  if (Number(expires) < now()) throw new Refused(403, 'This address is too old');

  const { maxBytes } = kinds[kind];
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
  const target = join(filesFolder, key);
  const part = `${target}.${randomUUID()}.part`;
  await mkdir(dirname(target), { recursive: true });
  try {
    await pipeline(request, checked, createWriteStream(part));
    if (!bytes) throw new Refused(400, 'This file is empty');
    await rename(part, target);
  } catch (error) {
    await rm(part, { force: true });
    throw error;
  }
}

/** Answers everything below "/files/": one PUT per signed address, and downloads with ranges. */
export function serveFiles(service: Service) {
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
      await receive(service, request, url);
      end(200);
    } catch (error) {
      if (!(error instanceof Refused)) service.log(`An upload failed: ${error}`);
      // The rest of a refused file may still be on its way, so the connection serves no further request.
      response.setHeader('Connection', 'close');
      request.resume();
      end(error instanceof Refused ? error.status : 500, error instanceof Refused ? error.message : '');
    }
  };
}
