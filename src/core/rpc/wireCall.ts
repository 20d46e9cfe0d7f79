import { logWarn } from '#core/log';
import { type HeaderMap, noBytes, unpackHeaders, unwrapMessages, wrapMessage } from '#platform/connection/frames';
import { connectionInUse } from './endpoints';
import { ServiceError, StatusCode } from './serviceError';
import { readStatus } from './status';

interface WireCallOptions {
  path: string;
  headers: HeaderMap;
  timeoutMs?: number;
  signal?: AbortSignal;
  /** One message of the answer. */
  receive(record: Uint8Array): void;
  /** Comes exactly once, whatever happens. */
  end(error: ServiceError | undefined, headers: HeaderMap): void;
}

/** Sends one call over the connection in use and listens to it until it ends. */
export function startWireCall(options: WireCallOptions, first?: Uint8Array) {
  const { path, headers, timeoutMs, signal, receive } = options;
  const answered: HeaderMap = new Map();
  const startedAt = Date.now();
  const connection = connectionInUse();
  let ended = false;

  const end = (error?: ServiceError) => {
    if (ended) return;
    ended = true;
    clearTimeout(deadline);
    signal?.removeEventListener('abort', cancel);
    options.end(error, answered);
  };
  const giveUp = (code: number, message: string) => {
    if (ended) return;
    call.cancel();
    end(new ServiceError(code, message));
  };
  const cancel = () => giveUp(StatusCode.cancelled, 'Cancelled by client.');

  if (timeoutMs) headers.set('grpc-timeout', `${Math.ceil(timeoutMs)}m`);
  const call = connection.start(path, headers, first ? wrapMessage(first) : noBytes, first !== undefined, {
    receive({ head, body, last }) {
      if (head) unpackHeaders(head, answered);
      try {
        if (body.length) for (const record of unwrapMessages(body)) receive(record);
      } catch (error) {
        logWarn('grpc_call', `${path} answered what nobody can read`, error);
        call.cancel();
        end(new ServiceError(StatusCode.dataLoss, 'Error encode request', { cause: error }));
      }
      if (last) end(readStatus(answered));
    },
    lost: (rubbish) => end(new ServiceError(rubbish ? StatusCode.dataLoss : StatusCode.unavailable)),
  });
  const deadline = timeoutMs
    ? setTimeout(() => {
        giveUp(StatusCode.deadlineExceeded, 'Deadline exceeded');
        connection.suspect(startedAt);
      }, timeoutMs)
    : undefined;
  if (signal?.aborted) cancel();
  else signal?.addEventListener('abort', cancel);

  return {
    send: (record: Uint8Array) => call.send(wrapMessage(record), false),
    finish: () => call.send(noBytes, true),
    cancel,
  };
}
