import { useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { TextField } from '#ui/TextField';
import { ThemedTopBar, TopBarAction } from '#ui/ThemedTopBar';
import { sendText } from '../sending/sendText';
import { chats } from '../store/chats';
import { type ChatPeer, peerOfSession, sessionIdOf } from '../store/session';
import { type Conversation, conversation } from './conversation';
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
      <WritingBar conversation={model} />
    </div>
  );
}

function WritingBar({ conversation: chat }: { conversation: Conversation }) {
  const { text } = chat.draft;
  function send() {
    if (sendText(chat, text.value)) text.value = '';
  }
  return (
    <div class="flex items-center gap-3 bg-surface p-3 pb-[calc(env(safe-area-inset-bottom)+12px)]">
      <TextField value={text} label={lookupMessage('im_edit_hint')} class="flex-1" onEnter={send} />
      <TopBarAction disabled={!text.value.trim()} onPress={send}>
        {lookupMessage('send')}
      </TopBarAction>
    </div>
  );
}
