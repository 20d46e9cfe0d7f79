import type { IncomingMessage, ServerResponse } from 'node:http';

const MAX_BYTES = 16 * 1024;

/** What somebody sent: values of any kind, as nobody has looked at them yet. */
export type Asked = Readonly<Record<string, unknown>>;

/** The same from one of our web pages: which values it may name, besides the id of the request and its language. */
export type Question<Name extends string> = Readonly<Partial<Record<Name | 'requestId' | 'language', unknown>>>;

/** The JSON object in the body of a request; empty when there is none that can be read. */
export async function readJson(request: IncomingMessage): Promise<Asked> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of request) {
    size += part.length;
    if (size > MAX_BYTES) return {};
    parts.push(part);
  }
  try {
    // As in calls: the database ends a text at a null character.
    const value = JSON.parse(Buffer.concat(parts).toString(), (_, part) => (typeof part === 'string' ? part.replaceAll('\0', '') : part));
    return value && typeof value === 'object' ? value : {};
  } catch {
    return {};
  }
}

export function answerJson(response: ServerResponse, value: unknown, status = 200): void {
  response.writeHead(status, { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' }).end(JSON.stringify(value));
}
