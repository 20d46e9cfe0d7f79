/*
 * Runs many calls side by side over one socket, in the manner of gRPC. The first frame of a call
 * carries its path and headers; begin finds the method, files the call under its number and starts
 * answer, while later frames only feed the queue of requests. The handler reads from that queue,
 * and its answers go back as frames with the same number. The map of running calls is shared by
 * all steps and decides whether a call may still be closed with a last frame.
 */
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
  packHeaders,
  unpackHeaders,
  unwrapMessages,
  wrapMessage,
} from '#platform/connection/frames';
import { createQueue, type Queue } from '#platform/connection/queue';
import type { Router } from './router';

/** Hands the calls that arrive on a socket to the handlers of their methods. */
export function serveCalls(socket: WebSocket, router: Router, host: string, log: (line: string) => void): void {
  // A call stays here until it is answered, cancelled or the socket closes. Whoever removes it
  // first settles how it ends.
  const running = new Map<number, { requests: Queue<Message>; abort: AbortController; method: MethodImplSpec['method'] }>();
  const headersKnown: HeaderMap = new Map();

  /** Waits until the message has left, so that a stream doesn't outrun a slow reader. */
  const send = (frame: Partial<Frame> & { call: number }) => new Promise<void>((sent) => socket.send(encodeFrame(frame), () => sent()));

  function begin(call: number, head: string) {
    const pathEnd = head.indexOf('\n');
    const path = head.slice(0, pathEnd);
    unpackHeaders(head.slice(pathEnd + 1), headersKnown);
    const spec = router.methods.get(path);
    if (!spec) {
      const headers = setTrailerStatus(new Headers(), new ConnectError(`${path} is not there`, Code.Unimplemented));
      // The call is never filed, so frames that follow for it without a head are ignored.
      send({ call, last: true, head: packHeaders(new Map(headers)) });
      return;
    }
    const abort = new AbortController();
    const requests = createQueue<Message>();
    // Has to happen before the message handler goes on, as it looks the call up right after begin
    // to push the messages of the same frame.
    running.set(call, { requests, abort, method: spec.method });
    // Without the header this is NaN, and timeoutMs then reports no limit.
    const deadline = Date.now() + Number.parseInt(headersKnown.get('grpc-timeout') ?? '', 10);
    // Not awaited, so the socket can take further frames meanwhile; answer catches the errors of
    // the handler itself.
    answer(call, path, spec, requests, {
      method: spec.method,
      service: spec.method.parent,
      signal: abort.signal,
      timeoutMs: () => (Number.isNaN(deadline) ? undefined : deadline - Date.now()),
      requestMethod: 'POST',
      requestHeader: new Headers([...headersKnown, ['host', host]]),
      responseHeader: new Headers(),
      responseTrailer: new Headers(),
      protocolName: 'grpc',
      values: createContextValues(),
      url: path,
    });
  }

  async function answer(call: number, path: string, spec: MethodImplSpec, requests: Queue<Message>, context: HandlerContext) {
    const { responseHeader, responseTrailer } = context;
    const pack = (message: Message) => wrapMessage(toBinary(spec.method.output, message));
    let body: Uint8Array | undefined;
    try {
      if (spec.kind === 'unary') {
        // Waits for the first message only, which may arrive in a later frame than the head.
        const { value } = await requests[Symbol.asyncIterator]().next();
        body = pack(await invokeUnaryImplementation(spec, context, value, router.interceptors));
      } else {
        const answers = transformInvokeImplementation(spec, context, router.interceptors)(requests);
        // Awaiting each send holds the handler back until the message has left.
        for await (const message of answers) await send({ call, head: packHeaders(new Map(responseHeader)), body: pack(message) });
      }
      setTrailerStatus(responseTrailer, undefined);
    } catch (error) {
      // Unexpected errors go to the log in full, while the caller only learns of an internal
      // error. A ConnectError is meant for the caller and passes unchanged.
      if (!(error instanceof ConnectError)) log(`${path} failed: ${error instanceof Error ? error.stack : error}`);
      setTrailerStatus(responseTrailer, error instanceof ConnectError ? error : new ConnectError('internal error', Code.Internal));
    }
    // Delete returns false if the call was cancelled or the socket closed, and then no last frame
    // is sent. A unary answer travels in this frame together with its status; after an error the
    // body is undefined.
    if (running.delete(call)) send({ call, last: true, head: packHeaders(new Map([...responseHeader, ...responseTrailer])), body });
  }

  socket.on('message', (data) => {
    try {
      const frame = decodeFrame(data);
      if (!running.has(frame.call) && frame.head) begin(frame.call, frame.head);
      const call = running.get(frame.call);
      if (!call) return;
      for (const record of unwrapMessages(frame.body)) call.requests.push(fromBinary(call.method.input, record));
      if (frame.cancelled) {
        // Taken out so that answer, once the abort ends it, sends nothing more to close the call.
        running.delete(frame.call);
        call.abort.abort();
      }
      // Comes after the messages of this frame were pushed, as the last frame may carry some too.
      if (frame.last) call.requests.end();
    } catch {
      // Reached by a broken frame as well as by a message that doesn't parse. It ends the whole
      // socket and with it all its calls, not just this one.
      socket.close(1002, 'not a frame');
    }
  });

  socket.on('close', () => {
    // Ending the queues also releases handlers that wait for another request and don't watch the
    // signal.
    for (const { abort, requests } of running.values()) {
      abort.abort();
      requests.end();
    }
    running.clear();
  });
}
