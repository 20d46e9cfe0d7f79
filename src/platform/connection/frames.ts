/**
 * All calls share one WebSocket. Each of its binary messages is a frame of one call:
 *
 *   byte 0      flags: 1 = nothing more comes from this side, 2 = the caller gave up
 *   bytes 1–4   number of the call
 *   bytes 5–8   length of the head
 *   head        the path (first frame of a call only), then "name: value" lines
 *   rest        gRPC messages, each whole and with its usual five-byte prefix
 */
export interface Frame {
  call: number;
  /** Nothing more comes from this side. */
  last: boolean;
  cancelled: boolean;
  head: string;
  body: Uint8Array;
}

const utf8 = new TextEncoder();
const text = new TextDecoder();
const prefixSize = 9;
export const noBytes = new Uint8Array();

export function encodeFrame(frame: Partial<Frame> & { call: number }): Uint8Array<ArrayBuffer> {
  const { head = '', body = noBytes } = frame;
  const headBytes = head ? utf8.encode(head) : noBytes;
  const bytes = new Uint8Array(prefixSize + headBytes.length + body.length);
  const view = new DataView(bytes.buffer);
  bytes[0] = (frame.last ? 1 : 0) | (frame.cancelled ? 2 : 0);
  view.setUint32(1, frame.call);
  view.setUint32(5, headBytes.length);
  bytes.set(headBytes, prefixSize);
  bytes.set(body, prefixSize + headBytes.length);
  return bytes;
}

/** Throws on anything that is no frame. */
export function decodeFrame(data: unknown): Frame {
  const bytes = data instanceof ArrayBuffer ? new Uint8Array(data) : data;
  if (!(bytes instanceof Uint8Array) || bytes.length < prefixSize) throw new Error('not a frame');
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const flags = view.getUint8(0);
  const bodyStart = prefixSize + view.getUint32(5);
  if (flags > 3 || bodyStart > bytes.length) throw new Error('not a frame');
  return {
    call: view.getUint32(1),
    last: (flags & 1) !== 0,
    cancelled: (flags & 2) !== 0,
    head: bodyStart > prefixSize ? text.decode(bytes.subarray(prefixSize, bodyStart)) : '',
    body: bytes.subarray(bodyStart),
  };
}

/** A gRPC message: a byte 0 for "not compressed", the length, the record. */
export function wrapMessage(record: Uint8Array): Uint8Array {
  const bytes = new Uint8Array(5 + record.length);
  new DataView(bytes.buffer).setUint32(1, record.length);
  bytes.set(record, 5);
  return bytes;
}

export function unwrapMessages(body: Uint8Array): Uint8Array[] {
  const view = new DataView(body.buffer, body.byteOffset, body.byteLength);
  const records: Uint8Array[] = [];
  for (let at = 0; at < body.length; ) {
    const end = at + 5 + (at + 5 <= body.length ? view.getUint32(at + 1) : 0);
    if (end > body.length || view.getUint8(at) !== 0) throw new Error('not a gRPC message');
    records.push(body.subarray(at + 5, end));
    at = end;
  }
  return records;
}

export type HeaderMap = Map<string, string>;

const headerLine = (name: string, value: string) => `${name}: ${value.replace(/[^ -~]+/g, encodeURIComponent)}\n`;

export function headerLines(headers: Iterable<[string, string]>): string {
  let lines = '';
  for (const [name, value] of headers) lines += headerLine(name, value);
  return lines;
}

/**
 * Writes headers as lines. `known` is what the other side still has from the call before:
 * a header that did not change is left out, and one that is gone stands there without a value.
 */
export function packHeaders(headers: HeaderMap, known: HeaderMap): string {
  let lines = '';
  for (const [name, value] of headers) {
    if (known.get(name) === value) continue;
    known.set(name, value);
    lines += headerLine(name, value);
  }
  if (known.size > headers.size) {
    for (const name of known.keys()) {
      if (headers.has(name)) continue;
      known.delete(name);
      lines += `${name}\n`;
    }
  }
  return lines;
}

/** Brings `known` up to date with such lines. */
export function unpackHeaders(lines: string, known: HeaderMap): void {
  for (const line of lines.split('\n')) {
    const colon = line.indexOf(': ');
    if (colon > 0) known.set(line.slice(0, colon), line.slice(colon + 2));
    else known.delete(line);
  }
}
