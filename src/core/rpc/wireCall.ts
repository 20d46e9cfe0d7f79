/*
 * Drives one call from waiting to its single end. A call may first be held; once released, it
 * picks a connection, sends its headers and whatever was written meanwhile, and passes on the
 * records that arrive. Success, failure, cancelling and the deadline all meet in `end`, which
 * cleans up and reports once.
 */
import { logWarn } from '#core/log';
import type { Connection, WireCall } from '#platform/connection/connection';
import { type HeaderMap, noBytes, unpackHeaders, unwrapMessages, wrapMessage } from '#platform/connection/frames';
import { connectionInUse } from './endpoints';
import { dropHeldCall, type HeldCall, holdCall } from './freezer';
import { addCurrentHeaders } from './headers';
import { ServiceError, StatusCode } from './serviceError';
import { readStatus } from './status';

interface WireCallOptions {
  path: string;
  headers: HeaderMap;
  /** The only request; without it, requests follow with `send`. */
  request?: Uint8Array;
  /** How long the call may take; asked again when a held call is let go. */
  timeout?(): number | undefined;
  signal?: AbortSignal;
  connection?: Connection;
  /** One record of the answer. */
  receive(record: Uint8Array): void;
  /** Comes exactly once, whatever happens. */
  end(error: ServiceError | undefined, headers: HeaderMap): void;
}

/** Sends one call, as soon as it may go, and listens to it until it ends. */
export function startWireCall(options: WireCallOptions) {
  const { path, headers, request, timeout, signal, receive } = options;
  // Collects first and last headers alike; `readStatus` looks here for the outcome.
  const answered: HeaderMap = new Map();
  // Messages written before the call has begun, in their order.
  const early: { body: Uint8Array; last: boolean }[] = [];
  let call: WireCall | undefined;
  let deadline: ReturnType<typeof setTimeout> | undefined;
  let ended = false;

  function end(error?: ServiceError) {
    if (ended) return;
    // Set before the clean-up, so that anything that calls back into `end` from there finds it
    // done.
    ended = true;
    clearTimeout(deadline);
    signal?.removeEventListener('abort', cancel);
    // `begin` does not look at `ended`, so a call that ends while held must be dropped here, or
    // its release would still send it.
    dropHeldCall(held);
    call?.cancel(); // does nothing when the server has ended the call
    options.end(error, answered);
  }
  const cancel = () => end(new ServiceError(StatusCode.cancelled, 'Cancelled by client.'));

  // Starts the time anew and asks for the limit again. A held call may run through this twice:
  // while it waits for a token, and when it begins.
  function startTimer(tooLate?: () => void) {
    clearTimeout(deadline);
    const ms = timeout?.();
    if (!ms) return;
    deadline = setTimeout(() => {
      end(new ServiceError(StatusCode.deadlineExceeded, 'Deadline exceeded'));
      tooLate?.();
    }, ms);
    // The unit "m" means milliseconds in gRPC, and the number must be whole: 7000 becomes "7000m".
    headers.set('grpc-timeout', `${Math.ceil(ms)}m`);
  }

  function begin() {
    // Chosen only now, as are the current headers below, because both may have changed while the
    // call was held.
    const connection = options.connection ?? connectionInUse();
    const startedAt = Date.now();
    startTimer(() => connection.suspect(startedAt));
    addCurrentHeaders(headers);
    // An empty request is still an object, so it is wrapped and sent as the only one. Only a
    // missing request leaves the call open for `send`.
    call = connection.start(path, headers, request ? wrapMessage(request) : noBytes, request !== undefined, {
      receive({ head, body, last }) {
        if (head) unpackHeaders(head, answered);
        try {
          for (const record of unwrapMessages(body)) receive(record);
        } catch (error) {
          logWarn('grpc_call', `${path} answered what nobody can read`, error);
          // An error thrown by the caller's `receive` lands here too. If this was the last piece,
          // the `end` below does nothing any more.
          end(new ServiceError(StatusCode.dataLoss, 'Error encode request', { cause: error }));
        }
        if (last) end(readStatus(answered));
      },
      lost: (rubbish) => end(new ServiceError(rubbish ? StatusCode.dataLoss : StatusCode.unavailable)),
    });
    for (const { body, last } of early) call.send(body, last);
  }

  const held: HeldCall = { path, release: begin, refuse: end };
  signal?.addEventListener('abort', cancel);
  // A signal that has already aborted fires no further event. `options.end` then runs before this
  // function has returned.
  if (signal?.aborted) cancel();
  else {
    const awaits = holdCall(held);
    // Only waiting for a token uses up the call's time; a call held for another reason has no
    // deadline until it begins.
    if (awaits === 'token') startTimer();
    if (!awaits) begin();
  }

  function write(body: Uint8Array, last: boolean) {
    if (call) call.send(body, last);
    else early.push({ body, last });
  }
  return {
    send: (record: Uint8Array) => write(wrapMessage(record), false),
    finish: () => write(noBytes, true),
    cancel,
  };
}
