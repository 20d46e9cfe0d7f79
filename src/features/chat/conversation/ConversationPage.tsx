import { useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { PeerType } from '#proto/messenger/peer_pb';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { ChatInput } from '../input/ChatInput';
import { chats } from '../store/chats';
import { type ChatPeer, peerOfSession, sessionIdOf } from '../store/session';
import { conversation } from './conversation';
import { MessageList } from './MessageList';

/** One conversation: with a person, an account of the app, or a group. */
export default function ConversationPage({ parameters, scope, page }: PageProps<'chat'>) {
  const { session, uid = 0n, type = PeerType.USER, name, server_id: at } = parameters;
  const [peer] = useState<ChatPeer>(() => ({ ...(session ? peerOfSession(session) : { id: uid, type }), name }));
  const [model] = useState(() => conversation(peer, scope, { at }));
  const title = chats.value.get(sessionIdOf(peer))?.title || name;
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar title={title} />
      <MessageList conversation={model} page={page} />
      <ChatInput chat={model} page={page} />
    </div>
  );
}
