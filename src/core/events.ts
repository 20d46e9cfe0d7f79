import { logError } from './log';
import type { Scope } from './scope';

/** A kind of thing that happens in the app and that parts without a common owner tell each other. */
export interface AppEvent<T> {
  readonly name: string;
  /** A sticky event is kept, and told to whoever starts to listen later. */
  readonly sticky: boolean;
  /** One that waits is kept until somebody has heard it. */
  readonly waits: boolean;
  readonly type?: T;
}

type Handler = (value: unknown) => void;
const handlers = new Map<AppEvent<unknown>, Set<Handler>>();
const kept = new Map<AppEvent<unknown>, unknown>();

export function defineEvent<T = void>(name: string, { sticky = false, waits = false } = {}): AppEvent<T> {
  return { name, sticky, waits };
}

function tell(event: AppEvent<unknown>, handler: Handler, value: unknown) {
  try {
    handler(value);
  } catch (error) {
    logError('event', `a listener of "${event.name}" failed`, error);
  }
}

export function postEvent<T>(event: AppEvent<T>, value: T): void {
  if (event.sticky || (event.waits && !handlers.get(event)?.size)) kept.set(event, value);
  for (const handler of [...(handlers.get(event) ?? [])]) tell(event, handler, value);
}

/** Listens until the scope ends. Returns a function that stops earlier. */
export function subscribeEvent<T>(event: AppEvent<T>, handler: (value: T) => void, scope: Scope): () => void {
  const known = handlers.get(event) ?? new Set();
  handlers.set(event, known);
  const entry: Handler = (value) => handler(value as T);
  known.add(entry);
  if (kept.has(event)) tell(event, entry, kept.get(event));
  if (event.waits) kept.delete(event);
  return scope.own(() => void known.delete(entry));
}

export function removeStickyEvent(event: AppEvent<unknown>): void {
  kept.delete(event);
}
