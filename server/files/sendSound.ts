import type { IncomingMessage, ServerResponse } from 'node:http';

/** Sends a sound, or the part that a player asks for: Safari plays none that can't be had in parts. */
export function sendSound({ headers }: IncomingMessage, response: ServerResponse, sound: Uint8Array, type = 'audio/mpeg'): void {
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(headers.range ?? '') ?? [];
  const isPart = Number(from) < sound.length;
  const part = isPart ? sound.subarray(Number(from), to ? Number(to) + 1 : undefined) : sound;
  response
    .writeHead(isPart ? 206 : 200, {
      'Content-Type': type,
      'Content-Length': part.length,
      'Accept-Ranges': 'bytes',
      'Cache-Control': 'public, max-age=86400',
      ...(isPart && { 'Content-Range': `bytes ${from}-${Number(from) + part.length - 1}/${sound.length}` }),
    })
    .end(part);
}
