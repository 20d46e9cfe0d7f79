import { type DescMessage, fromBinary, type MessageShape, toBinary } from '@bufbuild/protobuf';
import { logError } from '#core/log';
import { currentUserId } from '#core/session';
import { type Box, openBox } from '#core/store/box';
import { whenIdle } from '#platform/idle';

/** What each person's last visit saw of home */
let visits: Box<Uint8Array> | undefined;
let opening: Promise<void> | undefined;

const LONGEST_MS = 300;

/** The start begins with it, so that home is drawn once, with its rooms. A device that is slow to find them holds up nothing. */
export async function prepareVisits(): Promise<void> {
  opening = openBox<Uint8Array>('last_visit').then((box) => {
    visits = box;
  });
  if (!visits) await Promise.race([opening, new Promise((done) => setTimeout(done, LONGEST_MS))]);
}

/** Shows what is kept; on a slow device later, for who has no network then. `show` tells whether there was anything. */
export async function showKept(show: () => boolean): Promise<void> {
  if (show()) await afterFirstLook();
  else if (!visits) void opening?.then(show);
}

const keyOf = (name: string) => `${name}/${currentUserId.peek()}`;

/** What the last visit saw of something, for the moment until the service has answered. */
export function lastVisit<D extends DescMessage>(name: string, schema: D): MessageShape<D> | undefined {
  const kept = visits?.get(keyOf(name));
  try {
    return kept && fromBinary(schema, kept);
  } catch (error) {
    logError('home', `what the last visit saw of "${name}" can not be read`, error);
    return undefined;
  }
}

export function keepForNextVisit<D extends DescMessage>(name: string, schema: D, answer: MessageShape<D>): void {
  const key = keyOf(name);
  void whenIdle().then(() => visits?.set(key, toBinary(schema, answer))); // first it is drawn
}

let firstLook: Promise<void> | undefined;

/** Who comes back sees at once what is kept. On a slow phone, asking for news in the same moment would take its time away. */
function afterFirstLook(): Promise<void> {
  firstLook ??= whenIdle();
  return firstLook;
}

/** Shows what the last visit saw until the service has answered, and then its answer: `isNew` tells which it is. */
export async function showLastVisitFirst<D extends DescMessage>(
  name: string,
  schema: D,
  ask: () => Promise<MessageShape<D>>,
  show: (answer: MessageShape<D>, isNew: boolean) => void,
): Promise<void> {
  let isAnswered = false;
  await showKept(() => {
    const known = isAnswered ? undefined : lastVisit(name, schema);
    if (known) show(known, false);
    return known !== undefined;
  });
  const answer = await ask();
  isAnswered = true;
  show(answer, true);
  keepForNextVisit(name, schema, answer);
}
