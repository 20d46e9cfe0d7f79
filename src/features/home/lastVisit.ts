import type { DescMessage, MessageShape } from '@bufbuild/protobuf';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';

/** What one person's last visit saw of something, for the moment until the service has answered. */
export async function lastVisit<D extends DescMessage>(name: string, schema: D) {
  const box = await openBox(`last_visit/${name}`, schema);
  const key = String(currentUserId.peek());
  return {
    known: box.get(key),
    keep: (answer: MessageShape<D>) => void box.set(key, answer),
  };
}

/** Shows what the last visit saw until the service has answered, and then its answer. */
export async function showLastVisitFirst<D extends DescMessage>(
  name: string,
  schema: D,
  ask: () => Promise<MessageShape<D>>,
  show: (answer: MessageShape<D>) => void,
): Promise<void> {
  let answer: MessageShape<D> | undefined;
  const visit = lastVisit(name, schema);
  void visit.then(({ known }) => known && !answer && show(known));
  answer = await ask();
  show(answer);
  (await visit).keep(answer);
}
