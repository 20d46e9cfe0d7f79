import type { DescMethod, Message } from '@bufbuild/protobuf';
import type { HandlerContext } from '@connectrpc/connect';
import { callerOf } from '#server/base/caller';
import type { MethodHandler, Router, Service } from '#server/base/service';

type Answer = (message: Message, context: HandlerContext) => unknown;

/** The same answer without what these people say of themselves, and where they live. */
function withoutWordsOf(people: ReadonlySet<unknown>, part: unknown): unknown {
  if (typeof part !== 'object' || part === null || ArrayBuffer.isView(part)) return part;
  if (Array.isArray(part)) return part.map((item) => withoutWordsOf(people, item));
  const copy = Object.fromEntries(Object.entries(part).map(([name, value]) => [name, withoutWordsOf(people, value)]));
  return 'signature' in copy && people.has(copy.uid) ? { ...copy, signature: '', placeInfo: undefined } : copy;
}

/** The same router, whose answers tell nobody more than name and face of those between whom and them there is a block. */
export function keepingApart(router: Router, { database }: Pick<Service, 'database'>): Router {
  return {
    rpc<Method extends DescMethod>(method: Method, handler: MethodHandler<Method>) {
      if (method.methodKind !== 'unary') return router.rpc(method, handler);
      const answerApart: Answer = (message, context) => {
        const answer = (handler as Answer)(message, context);
        const apart = database.all<{ other: bigint }>('SELECT other FROM apart WHERE uid = ?', [callerOf(context)]);
        if (!apart.length) return answer;
        const people = new Set(apart.map(({ other }) => other));
        return answer instanceof Promise ? answer.then((late) => () => withoutWordsOf(people, late())) : withoutWordsOf(people, answer);
      };
      return router.rpc(method, answerApart as MethodHandler<Method>);
    },
  };
}
