import { postEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import { Messenger } from '#proto/messenger/messenger_pb';
import { messageOfSync } from '../store/message';
import { messagesChanged } from '../store/messageStore';
import { groupPeer, sessionIdOf } from '../store/session';

const SHOWN = 30;

/** Shows the latest messages of a group to who is not in it; nothing of them stays on the device. */
export async function previewGroupMessages(groupId: bigint): Promise<void> {
  const group = { groupId, reverse: true, external: true, mode: { mode: { case: 'limit', value: SHOWN } } } as const;
  const { result } = await unaryCall(Messenger.method.syncGroupMessage, { group }, { silent: true });
  const saved = result?.syncMessages.map((message) => ({ ...messageOfSync(message), hasRead: true })) ?? [];
  postEvent(messagesChanged, { sessionId: sessionIdOf(groupPeer(groupId)), saved });
}
