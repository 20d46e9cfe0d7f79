import { unaryCall } from '#core/rpc';
import { Messenger } from '#proto/messenger/messenger_pb';
import type { SayHiContentConfig, SayHiMessageDetail } from '#proto/messenger/say_hi_pb';
import { createPagedList } from '#ui/lists/pagedList';

/** The newcomers who wait to be greeted, and what the person has prepared to say to them. */
export function createWaitingNewcomers() {
  let greetings: readonly SayHiContentConfig[] = [];
  const list = createPagedList<SayHiMessageDetail>({
    keyOf: ({ messageId }) => messageId,
    async load() {
      const { list: items, contentConfig } = await unaryCall(Messenger.method.getSayHiMessages, {});
      greetings = contentConfig;
      return { items };
    },
  });
  return { ...list, greetings: () => greetings };
}
