import { createHash } from 'node:crypto';
import { create, type DescMessage, type DescMethod, fromBinary, type Message, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import type { HandlerContext, MethodImpl } from '@connectrpc/connect';
import { isOpen, requestOf } from './caller';
import type { Tables } from './database';
import type { Router, Service } from './service';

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

interface Work<T> {
  /** Names the request: the same name asks for the same work. */
  request: string;
  run(): T | Promise<T>;
  write(answer: T): Uint8Array;
  read(kept: Uint8Array): T;
  /** The answer must not be stored, for it opens something. */
  isSecret?: boolean;
}

/**
 * Does what a request asks for once: when the same one comes again, because its answer got lost, it gets that answer.
 * Only answers to work that has changed something are kept; everything else can be done again.
 */
export function createOnce({ database, now }: Service) {
  const underway = new Map<string, Promise<unknown>>();
  const changes = () => database.get<{ count: bigint }>('SELECT total_changes() AS count')!.count;
  let sweptAt = 0;

  function keep(request: string, answer: Uint8Array) {
    database.run('INSERT INTO answer VALUES (?, ?, ?) ON CONFLICT DO NOTHING', [request, answer, now()]);
    if (now() - sweptAt < 60_000) return;
    sweptAt = now();
    database.run('DELETE FROM answer WHERE at < ?', [sweptAt - KEPT_MS]);
  }

  return async function once<T>({ request, run, write, read, isSecret = false }: Work<T>): Promise<T> {
    const running = underway.get(request);
    if (running) return running as Promise<T>;
    const kept = database.get<{ answer: Uint8Array }>('SELECT answer FROM answer WHERE request = ?', [request]);
    if (kept) return read(kept.answer);

    const before = changes();
    const work = (async () => run())();
    underway.set(request, work);
    let isInMemory = false;
    try {
      const answer = await work;
      if (changes() !== before) {
        if (isSecret) isInMemory = true;
        else keep(request, write(answer));
      }
      return answer;
    } finally {
      if (isInMemory) setTimeout(() => underway.delete(request), KEPT_MS / 10).unref();
      else underway.delete(request);
    }
  };
}

/** The same router, on which each call that comes twice gets its first answer. */
export function answeringOnce(router: Router, service: Service): Router {
  const once = createOnce(service);
  return {
    rpc<Method extends DescMethod>(method: Method, handler: MethodImpl<Method>) {
      if (method.methodKind !== 'unary') return router.rpc(method, handler);
      const { input, output } = method;
      const answer = handler as (message: Message, context: HandlerContext) => MessageInitShape<DescMessage>;
      const isSecret = isOpen(method);
      const answerOnce = (message: Message, context: HandlerContext) => {
        if (!context.requestHeader.get('x-request-id')) return answer(message, context);
        // Who is not signed in has nothing but the contents of a request to tell it from a stranger's.
        const contents = isSecret ? createHash('sha256').update(toBinary(input, message)).digest('base64url') : '';
        return once({
          request: `${requestOf(context)}${contents}`,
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
