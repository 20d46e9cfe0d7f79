import type { DescMessage, MessageShape } from '@bufbuild/protobuf';
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logInfo } from '#core/log';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';

/** What the service says about a person or a thing, for a view that shows what it said last time until it has answered. */
export function useLastAnswer<D extends DescMessage>(
  box: string,
  schema: D,
  about: bigint,
  ask: () => Promise<MessageShape<D>>,
): MessageShape<D> | undefined {
  const answer = useSignal<MessageShape<D> | undefined>(undefined);
  useEffect(() => {
    let isWanted = true;
    async function load() {
      const kept = await openBox(box, schema);
      const key = `${currentUserId.peek()}_${about}`;
      if (isWanted) answer.value = kept.get(key);
      const latest = await ask();
      if (isWanted) answer.value = latest;
      await kept.set(key, latest);
    }
    if (about) load().catch((error) => logInfo(box, `no news: ${error}`));
    return () => {
      isWanted = false;
    };
  }, [about]);
  return answer.value;
}
