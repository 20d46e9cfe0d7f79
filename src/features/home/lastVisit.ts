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

/** Shows what the last visit saw, and then what the service says now. */
export async function showLastVisitFirst<D extends DescMessage>(
  name: string,
  schema: D,
  ask: () => Promise<MessageShape<D>>,
  show: (answer: MessageShape<D>) => void,
): Promise<void> {
  const { known, keep } = await lastVisit(name, schema);
  if (known) show(known);
  const answer = await ask();
  keep(answer);
  show(answer);
}
