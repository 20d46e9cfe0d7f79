import { effect } from '@preact/signals';
import { logError } from './log';

type End = () => void | Promise<void>;

/** Owns everything that must end together: timers, listeners, subscriptions, calls, media. */
export interface Scope {
  readonly name: string;
  readonly ended: boolean;
  /** Aborts when the scope ends; hand it to anything that takes an AbortSignal. */
  readonly signal: AbortSignal;
  /** Runs `end` when the scope ends, or at once when it already has. Returns a function that ends it earlier. */
  own(end: End): () => void;
  /** A scope that ends with this one at the latest. */
  child(name: string): Scope;
  end(): void;
}

export function createScope(name: string): Scope {
  const owned = new Set<End>();
  const abort = new AbortController();

  function run(end: End) {
    const failed = (error: unknown) => logError('scope', `closing a part of "${name}" failed`, error);
    try {
      Promise.resolve(end()).catch(failed);
    } catch (error) {
      failed(error);
    }
  }

  const scope: Scope = {
    name,
    signal: abort.signal,
    get ended() {
      return abort.signal.aborted;
    },
    own(end) {
      if (scope.ended) {
        run(end);
        return () => {};
      }
      // Wrapped, so that a function handed over twice is also owned twice.
      const entry: End = () => end();
      owned.add(entry);
      return () => {
        if (owned.delete(entry)) run(entry);
      };
    },
    child(childName) {
      const child = createScope(`${name}/${childName}`);
      const release = scope.own(() => child.end());
      child.own(release);
      return child;
    },
    end() {
      if (scope.ended) return;
      abort.abort();
      const newestFirst = [...owned].reverse();
      owned.clear();
      for (const end of newestFirst) run(end);
    },
  };
  return scope;
}

export function setScopedTimeout(scope: Scope, callback: () => void, ms: number): () => void {
  const timer = setTimeout(() => {
    release();
    callback();
  }, ms);
  const release = scope.own(() => clearTimeout(timer));
  return release;
}

export function setScopedInterval(scope: Scope, callback: () => void, ms: number): () => void {
  const timer = setInterval(callback, ms);
  return scope.own(() => clearInterval(timer));
}

/** Runs `run` now and whenever a signal that it read changes, until the scope ends. */
export function watch(scope: Scope, run: () => void | (() => void)): () => void {
  return scope.own(effect(run));
}
