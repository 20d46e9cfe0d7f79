import { subscribeEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import type { MsgType } from '#proto/core/enums_pb';
import { type Feed_InteractiveMsg, Feeds } from '#proto/ugc/feeds/feeds_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { postDeleted } from '../post';
import { markInteractionsRead } from './news';

export type Interaction = Feed_InteractiveMsg;

/** What others did with what the person wrote, all or of one kind, the latest first. `newest` is the id of the latest. */
export function createInteractionList(msgType: MsgType, scope: Scope) {
  let newest = '';
  const list = createPagedList<Interaction, Uint8Array>({
    keyOf: ({ id }) => id,
    async load(token = new Uint8Array()) {
      const { feeds, nextLoadMore, markId } = await unaryCall(Feeds.method.getInteractiveMsg, { msgType, loadMore: { token } });
      if (!token.length) newest = markId;
      return {
        items: feeds.flatMap(({ content }) => (content.case === 'interactiveMsg' ? content.value : [])),
        next: nextLoadMore?.token,
      };
    },
  });
  // What others did with a post that the person has deleted from here can't be answered any more.
  subscribeEvent(postDeleted, () => list.state.peek() === 'ready' && void list.refresh(), scope);
  return {
    ...list,
    markRead: () => {
      if (newest) markInteractionsRead(msgType, newest);
    },
  };
}
export type InteractionList = ReturnType<typeof createInteractionList>;
