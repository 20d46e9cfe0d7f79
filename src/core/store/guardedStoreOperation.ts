import { createTurns, type InTurn } from '../turns';

const turns = new WeakMap<object, InTurn>();

/** Runs asynchronous work on one object one after the other, whoever asks for it. */
export function guardedStoreOperation<T>(owner: object, work: () => T | Promise<T>): Promise<T> {
  const inTurn = turns.get(owner) ?? createTurns();
  turns.set(owner, inTurn);
  return inTurn(async () => work());
}
