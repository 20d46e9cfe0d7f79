import type { Server } from 'node:http';
import type { WebSocket } from 'ws';

/** Whom a piece of work is for: a person, by their id, or all who come from an address and haven't signed in. */
export type Payer = bigint | string;

/** One connection. Of all that a payer has open, the one for which least was done lately goes first. */
export interface Line {
  used: number;
}

interface Account {
  /** In milliseconds of the service's time */
  credit: number;
  counted: number;
  isBusy: boolean;
  /** What was done for the line that had the last turn; a new one begins there, so that no old one is forgotten. */
  reached: number;
  waiting: { line: Line; work: () => void; done: () => void }[];
}

/** A person may ask 300 times at once, such as for all that they missed, and 100 times a second. */
const person = { most: 1500, least: 5, aSecond: 500 };
/** Behind one address there may be a whole house, and every picture counts. */
const address = { most: 4000, least: 0.5, aSecond: 800 };
const FORGOTTEN_MS = 10_000;
/** Between two rounds of work so many people are let in at least, if they wait at the door. */
const ARRIVALS = 20;

export type Turns = ReturnType<typeof createTurns>;

/**
 * A fair queue with a rate limit: does one thing at a time for each person and each address, however many connections they
 * have, so that all others have their turn in between. Who uses up more time than anybody needs waits. `server` is where people come in.
 */
export function createTurns(server?: Server) {
  const accounts = new Map<Payer, Account>(); // those that were used last stand last
  let arrived = 0;
  server?.on('connection', () => arrived++);
  /**
   * Does something once nobody new stands at the door. Node lets in one connection each time round, so that with much to do in
   * between a few hundred of a stranger would keep all others outside for seconds. `after` hears how long it took.
   */
  function soon(work: () => void, after: (ms: number) => void, patience = ARRIVALS): void {
    const before = arrived;
    let began = 0;
    setImmediate(() => {
      if (arrived !== before && patience) return soon(work, after, patience - 1);
      began = performance.now();
      work();
    });
    // Comes right after it and what it has set off, before anything else.
    setImmediate(() => began && after(performance.now() - began));
  }

  const budgetOf = (payer: Payer) => (typeof payer === 'bigint' ? person : address);

  function accountOf(payer: Payer): Account {
    const now = performance.now();
    for (const [old, { counted, isBusy }] of accounts) {
      if (isBusy || now - counted < FORGOTTEN_MS) break;
      accounts.delete(old);
    }
    const { most, aSecond } = budgetOf(payer);
    const account = accounts.get(payer) ?? { credit: most, counted: now, isBusy: false, reached: 0, waiting: [] };
    account.credit = Math.min(most, account.credit + ((now - account.counted) / 1000) * aSecond);
    account.counted = now;
    accounts.delete(payer);
    accounts.set(payer, account);
    return account;
  }

  function next(payer: Payer): void {
    const account = accountOf(payer);
    const { waiting, credit } = account;
    account.isBusy = waiting.length > 0;
    if (!account.isBusy) return;
    const { least, aSecond } = budgetOf(payer);
    if (credit <= 0) return void setTimeout(next, 1 + (-credit / aSecond) * 1000, payer);
    const first = waiting.reduce((best, other) => (other.line.used < best.line.used ? other : best));
    waiting.splice(waiting.indexOf(first), 1);
    account.reached = first.line.used;
    soon(first.work, (ms) => {
      const cost = Math.max(least, ms);
      account.credit -= cost;
      first.line.used += cost;
      first.done();
      next(payer);
    });
  }

  /** The work must not throw. `done` is called after it. */
  return function take(payer: Payer, line: Line, work: () => void, done: () => void = () => {}): void {
    const account = accountOf(payer);
    line.used = Math.max(line.used, account.reached);
    account.waiting.push({ line, work, done });
    if (!account.isBusy) next(payer);
  };
}

/** So much may wait here for somebody who reads slowly. */
export const MOST_UNREAD = 1024 * 1024;
const LOOK_AGAIN_MS = 50;

/**
 * Takes one message of a socket at a time. Who sends faster than they have their turn, or reads no answers, waits: their
 * messages stay on their own device. `read` says whose turn a message takes, and what it asks for; where it can't be read,
 * the connection ends.
 */
export function takeInTurns(socket: WebSocket, turns: Turns, read: (data: Buffer) => { payer: Payer; take(): void }): void {
  const waiting: Buffer[] = [];
  const line = { used: 0 };
  let isTaking = false;

  function attempt(work: () => void): void {
    try {
      work();
    } catch {
      socket.close(1002, 'not what this service reads');
    }
  }

  function next(): void {
    if (socket.readyState !== socket.OPEN) {
      waiting.length = 0;
      socket.resume(); // else nobody hears its end
    } else if (!waiting.length) {
      isTaking = false;
      socket.resume();
    } else if (socket.bufferedAmount >= MOST_UNREAD) {
      setTimeout(next, LOOK_AGAIN_MS);
    } else {
      attempt(() => {
        const { payer, take } = read(waiting.shift()!);
        turns(payer, line, () => attempt(take), next);
      });
      if (socket.readyState !== socket.OPEN) next();
    }
  }

  socket.on('message', (data: Buffer) => {
    if (socket.readyState !== socket.OPEN) return;
    waiting.push(data);
    if (isTaking) return socket.pause();
    isTaking = true;
    next();
  });
}
