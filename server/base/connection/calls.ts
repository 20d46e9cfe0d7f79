import { fromBinary, type Message, toBinary } from '@bufbuild/protobuf';
import { Code, ConnectError, createContextValues, type HandlerContext, type MethodImplSpec } from '@connectrpc/connect';
import { invokeUnaryImplementation, transformInvokeImplementation } from '@connectrpc/connect/protocol';
import { setTrailerStatus } from '@connectrpc/connect/protocol-grpc';
import type { WebSocket } from 'ws';
import {
  decodeFrame,
  encodeFrame,
  type Frame,
  type HeaderMap,
  headerLines,
  unpackHeaders,
  unwrapMessages,
  wrapMessage,
} from '#platform/connection/frames';
import { createQueue, type Queue } from '#platform/connection/queue';
import { setAddress, tokenIn } from '#server/base/caller';
import type { TellFailure } from '#server/base/failures';
import type { Router } from './router';
import { type Payer, type Turns, takeInTurns } from './turns';

/** An app has a dozen calls open at most; the rest is for its worst days. */
const MOST_OPEN = 100;
/** What may wait for a call that reads a stream. */
const MOST_WAITING = 100;
/** Short checks change nothing: one that comes late is no reason to end a connection that works. */
const LEAST_PATIENCE_MS = 5000;
const LONGEST_HEAD = 16 * 1024;
const MOST_HEADERS = 64;

interface Caller {
  host: string;
  address: string;
  turns: Turns;
  /** Whose turn a call takes that comes with this access token. */
  payerOf(accessToken: string): Payer;
  tellFailure: TellFailure;
}

/** Hands the calls that arrive on a socket to the handlers of their methods. */
export function serveCalls(socket: WebSocket, router: Router, { host, address, turns, payerOf, tellFailure }: Caller): void {
  const running = new Map<number, { requests: Queue<Message>; abort: AbortController; method: MethodImplSpec['method'] }>();
  const headersKnown: HeaderMap = new Map();
  let token: string | undefined;
  let payer: Payer;
  /** The least time that a call was on its way, by two clocks that needn't agree. */
  let quickest = Number.POSITIVE_INFINITY;

  const send = (frame: Partial<Frame> & { call: number }, sent?: () => void) => socket.send(encodeFrame(frame), sent);

  function contextOf(path: string, method: MethodImplSpec['method'], signal: AbortSignal): HandlerContext {
    const deadline = Date.now() + Number.parseInt(headersKnown.get('grpc-timeout') ?? '', 10);
    const requestHeader = new Headers([...headersKnown]);
    requestHeader.set('host', host);
    setAddress(requestHeader, address);
    return {
      method,
      service: method.parent,
      signal,
      timeoutMs: () => (Number.isNaN(deadline) ? undefined : deadline - Date.now()),
      requestMethod: 'POST',
      requestHeader,
      responseHeader: new Headers(),
      responseTrailer: new Headers(),
      protocolName: 'grpc',
      values: createContextValues(),
      url: path,
    };
  }

  async function answer(call: number, spec: MethodImplSpec, requests: Queue<Message>, context: HandlerContext) {
    const { responseHeader, responseTrailer, signal, url } = context;
    const pack = (message: Message) => wrapMessage(toBinary(spec.method.output, message));
    let body: Uint8Array | undefined;
    try {
      if (spec.kind === 'unary') {
        const { value } = await requests[Symbol.asyncIterator]().next();
        if (!value) throw new ConnectError('there is no request', Code.InvalidArgument);
        body = pack(await invokeUnaryImplementation(spec, context, value, router.interceptors));
      } else {
        for await (const message of transformInvokeImplementation(spec, context, router.interceptors)(requests)) {
          if (signal.aborted) break;
          // A stream must not outrun a slow reader.
          await new Promise<void>((sent) => send({ call, head: headerLines(responseHeader), body: pack(message) }, sent));
        }
      }
      setTrailerStatus(responseTrailer, undefined);
    } catch (error) {
      if (!(error instanceof ConnectError)) tellFailure(url, error);
      setTrailerStatus(responseTrailer, error instanceof ConnectError ? error : new ConnectError('internal error', Code.Internal));
    }
    if (running.delete(call)) send({ call, last: true, head: headerLines(responseHeader) + headerLines(responseTrailer), body });
  }

  function refuse(call: number, reason: ConnectError) {
    send({ call, last: true, head: headerLines(setTrailerStatus(new Headers(), reason)) });
  }

  /**
   * What was sent into a lost network can still come when that is back, long after its caller was told that it failed. Where a
   * clock was only set anew, the caller connects again and asks once more.
   */
  function isTooLate(): boolean {
    const [sentAt, patience] = ['x-client-time', 'grpc-timeout'].map((name) => Number.parseInt(headersKnown.get(name) ?? '', 10));
    if (!sentAt || !patience) return false;
    const onTheWay = Date.now() - sentAt;
    quickest = Math.min(quickest, onTheWay);
    return onTheWay - quickest > Math.max(patience, LEAST_PATIENCE_MS);
  }

  function readHead(head: string) {
    if (head.length > LONGEST_HEAD) throw new Error('a head too long');
    unpackHeaders(head.slice(head.indexOf('\n') + 1), headersKnown);
    if (headersKnown.size > MOST_HEADERS) throw new Error('too many headers');
    if (isTooLate()) throw new Error('nobody waits for this any more');
  }

  function begin({ call, head }: Frame) {
    const path = head.slice(0, head.indexOf('\n'));
    const spec = router.methods.get(path);
    if (!spec) return refuse(call, new ConnectError(`${path} is not there`, Code.Unimplemented));
    if (running.size >= MOST_OPEN) return refuse(call, new ConnectError('too many calls at once', Code.ResourceExhausted));
    const abort = new AbortController();
    const requests = createQueue<Message>();
    running.set(call, { requests, abort, method: spec.method });
    void answer(call, spec, requests, contextOf(path, spec.method, abort.signal));
  }

  function take(frame: Frame) {
    if (frame.head && !running.has(frame.call)) begin(frame);
    const call = running.get(frame.call);
    if (!call) return;
    for (const record of unwrapMessages(frame.body)) {
      if (call.requests.size >= MOST_WAITING) throw new Error('more than anybody reads');
      call.requests.push(fromBinary(call.method.input, record, { readUnknownFields: false }));
    }
    if (frame.cancelled) {
      running.delete(frame.call);
      call.abort.abort();
    }
    if (frame.last) call.requests.end();
  }

  takeInTurns(socket, turns, (data) => {
    const frame = decodeFrame(data);
    if (frame.head && !running.has(frame.call)) readHead(frame.head);
    const told = tokenIn(headersKnown.get('authorization'));
    if (token !== told) payer = payerOf(told);
    token = told;
    return { payer, take: () => take(frame) };
  });

  socket.on('close', () => {
    for (const { abort, requests } of running.values()) {
      abort.abort();
      requests.end();
    }
    running.clear();
  });
}
