/*
 * Holds the rules of a drawing game as functions that take a state and return a new one, or the
 * same one when a move doesn't count. The head of the queue draws; a round ends when the others
 * have found the word, the drawer leaves or skips, or somebody asks for the next one after its
 * time. No timer runs here, so a round that is past its end waits for such a request. The match is
 * over once the queue is empty or fewer than two players are left.
 */
import { randomInt } from 'node:crypto';
import type { Rules } from './rules';
import { sketches } from './sketches';
import words from './words.json' with { type: 'json' };

const ROUND_MS = 75_000;
/** With fewer players everybody draws twice. */
const FEW = 4;
const FIRST_POINTS = 10;
const FEWEST_POINTS = 4;
const DRAWER_POINTS = 3;
const SHOWN_GUESSES = 4;
const LONGEST_GUESS = 24;
/** Lines of one drawing, and coordinates of all and of one: enough for an artist, and an end to it. */
const MOST_LINES = 1_000;
/**
 * Two numbers make a point, so a drawing has up to 10,000 points and one line up to 1,000.
 */
const MOST_NUMBERS = 20_000;
const LONGEST_LINE = 2_000;

type Language = keyof typeof words;

interface Drawing {
  language: Language;
  players: { uid: string; score: number }[];
  /** Who draws in this round and the next ones */
  queue: string[];
  word: string;
  /** What the round before was about */
  before?: string;
  /** x, y, x, y …, from 0 to 1000. An empty one wipes out all before it. */
  lines: number[][];
  /**
   * In the order in which they found it, since the points fall with each finder.
   */
  found: string[];
  guesses: { uid: string; text: string }[];
  /**
   * Grows by one word with each round, so its length is also the number of the round.
   */
  used: string[];
  until: number;
}

/**
 * Applied to the guess and to the word alike, so that capitals, width of characters and extra
 * spaces don't matter: "  Ice   CREAM " equals "ice cream".
 */
const plain = (text: string) => text.trim().toLocaleLowerCase().normalize('NFKC').replace(/\s+/g, ' ');

/**
 * Drops the head of the queue, who has just drawn. A caller that wants to keep the present head
 * puts '' before it, and that is dropped instead. Words come back only when the language has no
 * unused one left.
 */
function nextRound({ queue, word, used, language, ...rest }: Drawing, now: number): Drawing {
  const fresh = words[language].filter((one) => !used.includes(one));
  const choice = fresh.length ? fresh : words[language];
  const next = choice[randomInt(choice.length)]!;
  const round = { word: next, used: [...used, next], before: word || undefined, lines: [], found: [], guesses: [] };
  return { ...rest, language, queue: queue.slice(1), ...round, until: now + ROUND_MS };
}

const isLine = (value: unknown): value is number[] =>
  Array.isArray(value) &&
  value.length % 2 === 0 &&
  value.length <= LONGEST_LINE &&
  value.every((number) => Number.isInteger(number) && number >= 0 && number <= 1000);

function draw(state: Drawing, line: unknown): Drawing {
  if (!isLine(line)) return state;
  // Counted before the line is added. A full drawing takes no empty line either, so it can't be
  // wiped any more.
  const isFull = state.lines.length >= MOST_LINES || state.lines.flat().length + line.length > MOST_NUMBERS;
  return isFull ? state : { ...state, lines: [...state.lines, line] };
}

/**
 * The drawer doesn't guess, hence one less than the players.
 */
const haveAllFound = ({ found, players }: Drawing) => found.length >= players.length - 1;

function guess(state: Drawing, uid: string, text: string, now: number): Drawing {
  const { players, found, word, guesses, queue } = state;
  if (found.includes(uid) || !players.some((player) => player.uid === uid) || !plain(text)) return state;
  if (plain(text) !== plain(word)) {
    // A wrong guess is shown to the others, cut to its length; the comparison above used the whole
    // text. The oldest guess falls out after four.
    return { ...state, guesses: [...guesses, { uid, text: text.trim().slice(0, LONGEST_GUESS) }].slice(-SHOWN_GUESSES) };
  }
  // 10, 8, 6, and then 4 for whoever comes later.
  const points = Math.max(FEWEST_POINTS, FIRST_POINTS - 2 * found.length);
  const won = (one: string) => (one === uid ? points : one === queue[0] ? DRAWER_POINTS : 0);
  const next = { ...state, found: [...found, uid], players: players.map((one) => ({ ...one, score: one.score + won(one.uid) })) };
  return haveAllFound(next) ? nextRound(next, now) : next;
}

/** One draws a word, and the others write what they see. The words are in the language of the mode. */
export const drawing = {
  page: '/omcCommonality/games/drawing/',
  modes: Object.fromEntries(Object.keys(words).map((language) => [language, [2, 3, 4, 5, 6, 7, 8]])),
  // The chat would give the word away.
  properties: { canChatWhenGameStart: false, fullScreen: true },
  isPolled: true,
  begin(players, mode, now) {
    const queue = players.length < FEW ? [...players, ...players] : [...players];
    const empty = { word: '', lines: [], found: [], guesses: [], used: [], until: 0 };
    // The '' stands where a former drawer would be, so that the first round starts like the others
    // and drops it.
    const ready = { language: mode as Language, players: players.map((uid) => ({ uid, score: 0 })), queue: ['', ...queue], ...empty };
    return nextRound(ready, now);
  },
  play(state, uid, { line, guess: text, wants }, now) {
    const isDrawer = state.queue[0] === uid;
    // Open to whoever asks, as this is what ends a round by time. Before `until` the request falls
    // through and changes nothing.
    if (wants === 'next' && now >= state.until) return nextRound(state, now);
    // The same drawer gets another word and a full round of time, but not once somebody has points
    // for this one.
    if (isDrawer && wants === 'skip' && !state.found.length) return nextRound({ ...state, queue: ['', ...state.queue] }, now);
    if (isDrawer && line !== undefined) return draw(state, line);
    return !isDrawer && typeof text === 'string' ? guess(state, uid, text, now) : state;
  },
  moveOf({ queue, word, lines, language, found }, uid, random) {
    if (queue[0] === uid) {
      // A sketch belongs to a word by its position in the list, so the lists of words and sketches
      // must keep the same order.
      const sketch = sketches[words[language].indexOf(word)];
      if (!sketch) return { wants: 'skip' };
      // One line for each call: the count of lines drawn so far says which comes next.
      return lines.length < sketch.length ? { line: sketch[lines.length] } : undefined;
    }
    if (!lines.length || found.includes(uid) || random.chance(0.6)) return undefined;
    // With the pause above, a call names the right word in about one case of ten (0.4 × 0.25),
    // apart from lucky picks.
    return { guess: random.chance(0.25) ? word : random.pick(words[language]) };
  },
  without(state, isGone, now) {
    const players = state.players.filter(({ uid }) => !isGone(uid));
    if (players.length === state.players.length) return state;
    const rest = { ...state, players, found: state.found.filter((uid) => !isGone(uid)), queue: state.queue.filter((uid) => !isGone(uid)) };
    // The one who drew is already out of the queue, so '' keeps the next in line from being
    // dropped.
    if (isGone(state.queue[0]!)) return nextRound({ ...rest, queue: ['', ...rest.queue] }, now);
    // Whoever left may have been the last one still guessing.
    return haveAllFound(rest) ? nextRound(rest, now) : rest;
  },
  ranking({ players, queue }) {
    return players.length > 1 && queue.length ? undefined : [...players].sort((one, other) => other.score - one.score);
  },
  view({ players, queue, word, before, lines, found, guesses, used }, uid, nameOf, since) {
    const mayKnow = uid === queue[0] || found.includes(uid);
    return {
      round: used.length,
      drawer: nameOf(queue[0] ?? ''),
      word: mayKnow ? word : undefined,
      letters: [...word].map((letter) => (letter === ' ' ? ' ' : '_')).join(''),
      before,
      lines: lines.slice(since),
      drawn: lines.length,
      players: players.map((player) => ({ openId: nameOf(player.uid), score: player.score, hasFound: found.includes(player.uid) })),
      guesses: guesses.map((one) => ({ openId: nameOf(one.uid), text: one.text })),
    };
  },
} satisfies Rules<Drawing>;
