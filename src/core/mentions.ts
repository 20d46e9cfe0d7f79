/** Stands for everybody in a group. */
export const ALL_MEMBERS_ID = 100n;

/** A person's name within a text. */
export interface Mention {
  uid: bigint;
  name: string;
  /** How the mention is written in the text. */
  source: string;
  /** "@Mia", or "Mia" for whom the text answers */
  shown: string;
  /** Whom it answers isn't called by it. */
  isReply?: boolean;
}

const toBase64 = (text: string) => btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
const fromBase64 = (text: string) => new TextDecoder().decode(Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)));
const reversed = (text: string) => [...text].reverse().join('');

const dataOf = (uid: bigint, name: string) => toBase64(JSON.stringify({ uid: String(uid), name }));

/** Writes a mention so that it survives in any text: its data, and the same backwards as a proof. */
export function mentionTag(uid: bigint, name: string): string {
  const data = dataOf(uid, name);
  return `$${data}@${reversed(data)}$`;
}

/** Somebody who is called stands between "$", somebody who is answered between "|". */
const tag = /\$([^$@]+)@([^$@]+)\$|\|([^|"]+)"([^|"]+)\|/;

function readTag([source, called, calledProof = '', answered = '', answeredProof = '']: RegExpExecArray): Mention | undefined {
  const isReply = called === undefined;
  const found = isReply ? readPerson(answered, answeredProof) : readPerson(called, calledProof);
  return found && { ...found, source, shown: isReply ? found.name : `@${found.name}`, ...(isReply && { isReply }) };
}

function readPerson(first: string, second: string): Pick<Mention, 'uid' | 'name'> | undefined {
  if (second !== reversed(first)) return undefined;
  for (const half of [first, second]) {
    try {
      const { uid, name } = JSON.parse(fromBase64(half));
      if (typeof name === 'string' && /^\d{1,18}$/.test(uid)) return { uid: BigInt(uid), name };
    } catch {
      // The other half may hold it.
    }
  }
  return undefined;
}

/** Splits a text into plain pieces and names. What only looks like a mention stays text. */
export function parseMentions(text: string): (string | Mention)[] {
  const pieces: (string | Mention)[] = [];
  let plain = '';
  let rest = text;
  for (let found = tag.exec(rest); found; found = tag.exec(rest)) {
    const [source] = found;
    const read = readTag(found);
    // The closing sign of what is no mention may open one.
    const end = found.index + (read ? source.length : source.length - 1);
    plain += rest.slice(0, read ? found.index : end);
    if (read) {
      if (plain) pieces.push(plain);
      pieces.push(read);
      plain = '';
    }
    rest = rest.slice(end);
  }
  if (plain + rest) pieces.push(plain + rest);
  return pieces;
}

/** The text as it is read: "Hi @Mia". */
export const mentionPlainText = (text: string): string =>
  parseMentions(text)
    .map((piece) => (typeof piece === 'string' ? piece : piece.shown))
    .join('');

/** Whom a text mentions, each once. */
export const mentionedPeople = (text: string): bigint[] => [
  ...new Set(parseMentions(text).flatMap((piece) => (typeof piece === 'string' || piece.isReply ? [] : piece.uid))),
];
