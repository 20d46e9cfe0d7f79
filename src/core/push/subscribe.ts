import type { DescMessage, MessageShape } from '@bufbuild/protobuf';
import { type Any, anyUnpack } from '@bufbuild/protobuf/wkt';
import { logError } from '#core/log';
import type { Scope } from '#core/scope';

type Handler = (payload: Any) => void;
const handlers = new Map<string, Set<Handler>>();

/** Calls the handler with each record of this kind that the server pushes, until the scope ends. */
export function subscribePush<Schema extends DescMessage>(
  schema: Schema,
  handler: (record: MessageShape<Schema>) => void,
  scope: Scope,
): () => void {
  const known = handlers.get(schema.typeName) ?? new Set();
  handlers.set(schema.typeName, known);
  const entry: Handler = (payload) => {
    const record = anyUnpack(payload, schema);
    if (record) handler(record);
  };
  known.add(entry);
  return scope.own(() => void known.delete(entry));
}

/** Hands a pushed record to all who wait for its kind. */
export function dispatchPush(payload: Any): void {
  const kind = payload.typeUrl.slice(payload.typeUrl.lastIndexOf('/') + 1);
  for (const handler of [...(handlers.get(kind) ?? [])]) {
    try {
      handler(payload);
    } catch (error) {
      logError('push', `a listener of ${kind} failed`, error);
    }
  }
}
