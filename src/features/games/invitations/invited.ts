import { signal } from '@preact/signals';

/** Within this time the same invitation to somebody would be the one that they have. */
const AGAIN_MS = 60_000;

const until = signal<ReadonlyMap<string, number>>(new Map());

/** Remembers that somebody, or a group, has just been called to a game. */
export function noteInvited(sessionId: string): void {
  const now = Date.now();
  const open = [...until.peek()].filter(([, end]) => end > now);
  until.value = new Map([...open, [sessionId, now + AGAIN_MS]]);
}

/** When they can be called again */
export const invitedUntil = (sessionId: string): number => until.value.get(sessionId) ?? 0;
