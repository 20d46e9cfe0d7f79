import { useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { nameWhere } from '#core/tracking/track';
import { PeerType } from '#proto/messenger/peer_pb';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { titleOf } from '../list/chatList';
import { NoticePrompt } from '../notices/NoticePrompt';
import { getChatInfo } from '../store/chats';
import { type ChatPeer, peerOfPage, sessionIdOf } from '../store/session';
import { ChatTitle } from './ChatTitle';
import { type Conversation, conversation } from './conversation';
import { Frame, Middle } from './Frame';
import { GroupConversation } from './GroupConversation';
import { MessageList } from './MessageList';
import { PersonConversation } from './PersonConversation';

export interface ConversationProps extends PageProps<'chat'> {
  chat: Conversation;
  /** What the list of chats calls it, or whoever opened the page; empty where neither does */
  title: string;
}

/** What is tracked there names the other side; what an account of the app tells, nobody. */
function whereOf({ id, type }: ChatPeer): Readonly<Record<string, string>> {
  if (type === PeerType.USER) return { peer_id: String(id) };
  return type === PeerType.GROUP ? { group_id: String(id) } : {};
}

/** One conversation: with a person, an account of the app, or a group. */
export default function ConversationPage(page: PageProps<'chat'>) {
  const { parameters, scope } = page;
  const [peer] = useState(() => peerOfPage(parameters));
  const [chat] = useState(() => conversation(peer, scope, { at: parameters.server_id, keyword: parameters.search_sub_keywords }));
  useState(() => nameWhere(whereOf(peer), scope));
  const shown = { ...page, chat, title: titleOf(getChatInfo(sessionIdOf(peer))) || parameters.name || '' };
  if (peer.type === PeerType.GROUP) return <GroupConversation {...shown} />;
  return peer.type === PeerType.USER ? <PersonConversation {...shown} /> : <News {...shown} />;
}

/** What an account of the app has to tell. Nobody answers there. */
const News = ({ chat, page, scope, title }: ConversationProps) => (
  <Frame chat={chat} scope={scope}>
    <ThemedTopBar title={<ChatTitle name={title} />} />
    <NoticePrompt place="chat" />
    <Middle>
      <MessageList conversation={chat} page={page} />
    </Middle>
  </Frame>
);
