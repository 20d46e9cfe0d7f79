import { createHash } from 'node:crypto';
import { create, type DescMessage, type DescMethod, fromBinary, type Message, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code, ConnectError, type HandlerContext, type MethodImpl } from '@connectrpc/connect';
import { addressIn, callerOf, isOpen, requestOf } from './caller';
import type { Tables } from './database';
import { createLimit } from './limits';
import { refusal } from './refusal';
import type { MethodHandler, Router, Service } from './service';

/** Somebody who got no answer asks again within seconds. */
const KEPT_MS = 10 * 60_000;

export const answerTables: Tables = {
  area: 'answers',
  steps: {
    answers: `
    CREATE TABLE answer (
      request TEXT PRIMARY KEY,
      answer BLOB NOT NULL,
      at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX answer_at ON answer (at);
    `,
  },
};

/** What one person, or an address without a sign-in, may add to the database within a day: far more than anybody writes. */
const MOST_BYTES_A_DAY = 50_000_000;
const PAGE = 4096;

interface Work<T> {
  /** Names the request: the same name asks for the same work. Work without a name is done each time. */
  request?: string | undefined;
  /** Who asks: a person, or an address. */
  by: string;
  run(): T | Promise<() => T>;
  write(answer: T): Uint8Array;
  read(kept: Uint8Array): T;
  /** The answer must not be stored, for it opens something. */
  isSecret?: boolean;
}

/**
 * Does what a request asks for once: when the same one comes again, because its answer got lost, it gets that answer. The
 * name of a request is its idempotency key.
 * Only answers to work that has changed something are kept; everything else can be done again.
 */
export function createOnce({ database, now }: Service) {
  const underway = new Map<string, Promise<unknown>>();
  const written = createLimit(MOST_BYTES_A_DAY, 24 * 60, now);
  const size = () =>
    database.get<{ changes: bigint; pages: bigint }>('SELECT total_changes() AS changes, page_count AS pages FROM pragma_page_count')!;
  let sweptAt = 0;

  function keep(request: string, answer: Uint8Array) {
    database.run('INSERT INTO answer VALUES (?, ?, ?) ON CONFLICT DO NOTHING', [request, answer, now()]);
    if (now() - sweptAt < 60_000) return;
    sweptAt = now();
    database.run('DELETE FROM answer WHERE at < ?', [sweptAt - KEPT_MS]);
  }

  /**
   * Does the work and `store`s its answer in one step, so that whoever has been given or has paid something can also be told
   * again. What was written down before a refusal stays, such as a wrong try.
   */
  async function inOneStep<T>(by: string, run: Work<T>['run'], store: (answer: T) => void): Promise<T> {
    const outcome = database.transaction(() => {
      const before = size().pages;
      const done = attempt(run, store);
      const grown = Number(size().pages - before) * PAGE;
      if (grown > 0 && !written.takes(by, grown))
        throw refusal(Code.ResourceExhausted, 'TOO_MUCH_WRITTEN', 'You have sent a lot today, please go on tomorrow');
      return done;
    });
    if ('refused' in outcome) throw outcome.refused;
    return outcome.answer instanceof Promise ? inOneStep(by, await outcome.answer, store) : outcome.answer;
  }

  return async function once<T>({ request, by, run, write, read, isSecret = false }: Work<T>): Promise<T> {
    if (!request) return inOneStep(by, run, () => {});
    const running = underway.get(request);
    if (running) return running as Promise<T>;
    const kept = database.get<{ answer: Uint8Array }>('SELECT answer FROM answer WHERE request = ?', [request]);
    if (kept) return read(kept.answer);

    const before = size().changes;
    let isInMemory = false;
    const store = (answer: T) => {
      if (size().changes === before) return;
      if (isSecret) isInMemory = true;
      else keep(request, write(answer));
    };
    const work = inOneStep(by, run, store);
    underway.set(request, work);
    try {
      return await work;
    } finally {
      if (isInMemory) setTimeout(() => underway.delete(request), KEPT_MS / 10).unref();
      else underway.delete(request);
    }
  };
}

function attempt<T>(run: Work<T>['run'], store: (answer: T) => void) {
  try {
    const answer = run();
    if (!(answer instanceof Promise)) store(answer);
    return { answer };
  } catch (refused) {
    if (refused instanceof ConnectError) return { refused };
    throw refused;
  }
}

type Made = MessageInitShape<DescMessage>;

/** Knows nothing of what is stored */
export interface PlainRouter {
  rpc<Method extends DescMethod>(method: Method, handler: MethodImpl<Method>): unknown;
}

/** The same router, on which each call that comes twice gets its first answer. */
export function answeringOnce(router: PlainRouter, service: Service): Router {
  const once = createOnce(service);
  return {
    rpc<Method extends DescMethod>(method: Method, handler: MethodHandler<Method>) {
      if (method.methodKind !== 'unary') return router.rpc(method, handler as MethodImpl<Method>);
      const { input, output } = method;
      const answer = handler as (message: Message, context: HandlerContext) => Made | Promise<() => Made>;
      const isSecret = isOpen(method);
      const answerOnce = (message: Message, context: HandlerContext) => {
        // Who is not signed in has nothing but the contents of a request to tell it from a stranger's.
        const contents = isSecret ? createHash('sha256').update(toBinary(input, message)).digest('base64url') : '';
        return once({
          request: context.requestHeader.get('x-request-id') ? `${requestOf(context)}${contents}` : undefined,
          by: `${callerOf(context) || addressIn(context)}`,
          run: () => answer(message, context),
          write: (value) => toBinary(output, create(output, value)),
          read: (kept) => fromBinary(output, kept),
          isSecret,
        });
      };
      return router.rpc(method, answerOnce as MethodImpl<Method>);
    },
  };
}
