import { Code, type Interceptor } from '@connectrpc/connect';
import { callerIn } from './caller';
import { createLimit } from './limits';
import { refusal } from './refusal';

/** In characters; the app lets nobody write a fifth of it. */
const LONGEST = 5000;
const LONGEST_NAME = 300;
const MOST_AN_HOUR = 10_000_000;
const MOST_IN_LIST = 2000;
/** What only programs read */
const technical = /token$|code$|^(offer|stackTrace|networkRequests)$/i;

/** What goes out with every word that somebody says. */
const spoken = /name$|^signature$/i;

const longestOf = (field: string): number =>
  technical.test(field) ? Number.POSITIVE_INFINITY : spoken.test(field) ? LONGEST_NAME : LONGEST;

/** The database ends a text at this character, and nobody can type it. */
const unwritten = '\0';

/** Refuses texts and lists that are too long, takes out what nobody writes, and gives the length of all texts together. */
function check(field: string, value: unknown): number {
  if (typeof value === 'string') {
    if (value.length > longestOf(field)) throw refusal(Code.InvalidArgument, 'TEXT_TOO_LONG', 'This text is too long');
    return value.length;
  }
  if (value instanceof Uint8Array) return value.length;
  if (typeof value !== 'object' || value === null) return 0;
  const parts = Object.entries(value);
  if (parts.length > MOST_IN_LIST) throw refusal(Code.InvalidArgument, 'LIST_TOO_LONG', 'This is too much at once');
  for (const [name, part] of parts)
    if (typeof part === 'string' && part.includes(unwritten)) Object.assign(value, { [name]: part.replaceAll(unwritten, '') });
  return parts.reduce((sum, [name, part]) => sum + check(Array.isArray(value) ? field : name, part), 0);
}

/** Refuses what no app would send, before it fills screens and disks or breaks a method. */
export function checkRequests(now: () => number): Interceptor {
  const texts = createLimit(MOST_AN_HOUR, 60, now);
  return (next) => async (request) => {
    const length = request.stream ? 0 : check('', request.message);
    const uid = callerIn(request.contextValues);
    if (uid) texts.count(`${uid}`, length); // of strangers nothing is kept
    try {
      return await next(request);
    } catch (error) {
      // Also what should be the text of a number, and isn't
      if (error instanceof RangeError || error instanceof SyntaxError)
        throw refusal(Code.InvalidArgument, 'OUT_OF_RANGE', 'This is no date, number or amount');
      throw error;
    }
  };
}
