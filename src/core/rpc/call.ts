import {
  create,
  type DescMessage,
  type DescMethodBiDiStreaming,
  type DescMethodUnary,
  fromBinary,
  type Message,
  type MessageInitShape,
  type MessageShape,
  toBinary,
} from '@bufbuild/protobuf';
import { postEvent } from '#core/events';
import { logInfo } from '#core/log';
import type { Scope } from '#core/scope';
import { currentUserId, sessionRefused } from '#core/session';
import type { Connection } from '#platform/connection/connection';
import { createQueue } from '#platform/connection/queue';
import { newCallHeaders } from './headers';
import { type Answer, interceptors } from './interceptors';
import { ServiceError, StatusCode } from './serviceError';
import { defaultTimeout } from './timeout';
import { startWireCall } from './wireCall';

export interface CallOptions {
  /** True keeps a failure from being shown to the user; false shows it even when the sign-in has run out. */
  silent?: boolean;
  /** Otherwise 15 seconds, or 7 without a network. */
  timeoutMs?: number;
  signal?: AbortSignal;
  /** For all that costs something: the same, asked again before it is answered or after its answer got lost, is the same request. */
  once?: boolean;
  /** Another connection than the one in use. */
  connection?: Connection;
}

type Method = { name: string; parent: { typeName: string }; input: DescMessage; output: DescMessage };
const pathOf = (method: Method) => `/${method.parent.typeName}/${method.name}`;

/** These answers may say "not signed in" without meaning that the session has ended. */
const mayBeRefused = new Set([
  'Orvath.api.auth.SignInResponse',
  'Orvath.api.auth.SignUpResponse',
  'Orvath.api.auth.CancelAccountResp',
  'Orvath.api.offline_push.ReportOfflinePushTokenResp',
  'Orvath.api.channel.LeaveChannelResp',
]);

/** Every failure leaves the call path as a `ServiceError`, and the session hears of a refused token. */
function asServiceError(error: unknown, method: Method, silent?: boolean): ServiceError {
  const failure = error instanceof ServiceError ? error : new ServiceError(StatusCode.exception, String(error), { cause: error });
  const refused = failure.code === StatusCode.unauthenticated && !mayBeRefused.has(method.output.typeName);
  failure.muted = silent ?? refused;
  if (refused) {
    logInfo('grpc_catchError', 'completeError 16,');
    postEvent(sessionRefused, undefined);
  }
  return failure;
}

/** Of the time that a call may take, what it waits before it is sent again. */
const FIRST_SHARE = 2 / 3;

/** The service may have done what it was asked for: nobody knows before it answers. */
export const isAnswerLost = ({ code, reason }: ServiceError): boolean =>
  !reason && (code === StatusCode.unavailable || code === StatusCode.deadlineExceeded);

/** Requests that may have been done although no answer came, by what they ask for. The service knows them for ten minutes. */
const unanswered = new Map<string, { id: string; until: number }>();
const KNOWN_MS = 9 * 60_000;

/** The answers that somebody waits for, by what was asked. */
const underWay = new Map<string, Promise<Message>>();

/**
 * Sends one request and gives the answer, or throws a `ServiceError`. When no answer comes, the same request goes out
 * once more, under the id by which the service knows it again: nothing is done or paid twice.
 */
export async function unaryCall<I extends DescMessage, O extends DescMessage>(
  method: DescMethodUnary<I, O>,
  request: MessageInitShape<I>,
  options: CallOptions = {},
): Promise<MessageShape<O>> {
  const message = create(method.input, request);
  if (!options.once) return ask(method, message, options);
  const work = `${currentUserId.peek()} ${pathOf(method)} ${toBinary(method.input, message)}`;
  const running = underWay.get(work);
  if (running) return running as Promise<MessageShape<O>>;
  const answer = ask(method, message, options, work);
  underWay.set(work, answer);
  return answer.finally(() => underWay.delete(work));
}

async function ask<I extends DescMessage, O extends DescMessage>(
  method: DescMethodUnary<I, O>,
  request: MessageShape<I>,
  { silent, timeoutMs, signal, connection }: CallOptions,
  work = '',
): Promise<MessageShape<O>> {
  const call = { path: pathOf(method), headers: newCallHeaders(), request };
  const before = unanswered.get(work);
  const known = before && before.until > Date.now() ? before : undefined;
  if (known) call.headers.set('x-request-id', known.id);
  const send = (share: number) =>
    new Promise<Answer<MessageShape<O>>>((resolve, reject) => {
      let message: MessageShape<O> | undefined;
      startWireCall({
        path: call.path,
        headers: call.headers,
        request: toBinary(method.input, call.request),
        timeout: () => (timeoutMs ?? defaultTimeout() ?? 0) * share,
        signal,
        connection,
        receive(record) {
          message = fromBinary(method.output, record);
        },
        end(error, headers) {
          if (error) reject(error);
          else if (message) resolve({ message, headers });
          else reject(new ServiceError(StatusCode.dataLoss, 'the answer is missing'));
        },
      });
    });
  async function sendTwice() {
    if (connection) return send(1); // who asks one connection for a sign of life wants to know of its silence
    try {
      return await send(FIRST_SHARE);
    } catch (error) {
      if (!isAnswerLost(error as ServiceError)) throw error;
      return send(1 - FIRST_SHARE);
    }
  }
  const chain = interceptors.reduceRight<() => Promise<Answer>>((next, interceptor) => () => interceptor(call, next), sendTwice);
  unanswered.delete(work);
  try {
    return (await chain()).message as MessageShape<O>;
  } catch (error) {
    const failure = asServiceError(error, method, silent);
    if (work && isAnswerLost(failure))
      unanswered.set(work, known ?? { id: call.headers.get('x-request-id')!, until: Date.now() + KNOWN_MS });
    throw failure;
  }
}

/**
 * A conversation with the server: `send` as often as needed, read the answers with `for await`. It ends with the scope, or when
 * the reader leaves its loop.
 */
export function bidiStream<I extends DescMessage, O extends DescMessage>(method: DescMethodBiDiStreaming<I, O>, scope: Scope) {
  const answers = createQueue<MessageShape<O>>(() => call.cancel());
  const call = startWireCall({
    path: pathOf(method),
    headers: newCallHeaders(),
    signal: scope.signal,
    receive: (record) => answers.push(fromBinary(method.output, record)),
    end: (error) => answers.end(error && asServiceError(error, method)),
  });
  return {
    send: (request: MessageInitShape<I>) => call.send(toBinary(method.input, create(method.input, request))),
    /** Nothing more comes from this side; the server may still answer. */
    finish: call.finish,
    cancel: call.cancel,
    [Symbol.asyncIterator]: () => answers[Symbol.asyncIterator](),
  };
}
