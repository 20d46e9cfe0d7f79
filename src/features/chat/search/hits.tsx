/*
 * Draws the rows of search results, for names, conversations and single messages. All of them end
 * in Hit, which sets out face, title, time and a line below; the others choose what to fill in and
 * what a tap opens. A record with one message goes through Said like a message hit and leads to
 * that message, while one with several leads to the list of them.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { groups } from '#features/groups';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { HighlightText } from '#ui/tell/HighlightText';
import { chatTimeText } from '../conversation/messageTime';
import { titleOf } from '../list/chatList';
import { type ChatInfo, getChatInfo } from '../store/chats';
import type { ChatMessage } from '../store/message';
import { peerOfSession } from '../store/session';
import { writtenText } from '../store/writtenText';
import type { ChatRecord } from './chatSearch';

/** A person or group whose name has the word. */
export const ChatHit = ({ chat, keyword }: { chat: ChatInfo; keyword: string }) => (
  <Hit sessionId={chat.sessionId} title={<HighlightText text={titleOf(chat)} keyword={keyword} />} onTap={() => openChat(chat.sessionId)} />
);

/** A conversation in which the word was said: with the message when there is one, else with how many there are. */
export function RecordHit({ record: { sessionId, messages }, keyword }: { record: ChatRecord; keyword: string }) {
  // There is always a first one: findChatRecords makes a record only for a session that a found
  // message belongs to, and keeps them newest first.
  const latest = messages[0]!;
  // A conversation without a title is named after the other person as the message itself has it.
  const name = titleOf(getChatInfo(sessionId)) || otherNameOf(latest);
  if (messages.length === 1) return <Said message={latest} keyword={keyword} title={name} />;
  const open = () =>
    openPage('searchThirdChat', { search_sub_session_id: sessionId, search_sub_keywords: keyword, name, source: 'message' });
  return (
    <Hit sessionId={sessionId} title={name} onTap={open}>
      {lookupMessage('search_chat_related_chats_with_count', { count: messages.length })}
    </Hit>
  );
}

/** One of the messages of a conversation: who said it */
export function MessageHit({ message, keyword }: { message: ChatMessage; keyword: string }) {
  const { sessionId, sender } = message;
  // In a conversation of two the peer's id is the other person's uid, so this is false for one's
  // own messages, which keep the name they were sent with.
  const isOther = sender.id === peerOfSession(sessionId).id;
  // Who has another name since then is called by it.
  const name = (isOther && titleOf(getChatInfo(sessionId))) || sender.name;
  return <Said message={message} keyword={keyword} uid={sender.id} title={name} />;
}

/**
 * The rest in who is title and perhaps uid. RecordHit gives no uid, so the conversation's face is
 * shown; MessageHit gives the sender's.
 */
function Said({ message, keyword, ...who }: Pick<HitProps, 'uid' | 'title'> & { message: ChatMessage; keyword: string }) {
  const { sessionId, serverId, time, payload } = message;
  return (
    <Hit
      {...who}
      sessionId={sessionId}
      time={time}
      onTap={() => openPage('chat', { session: sessionId, server_id: serverId, search_sub_keywords: keyword })}
    >
      <HighlightText text={around(writtenText(payload), keyword)} keyword={keyword} />
    </Hit>
  );
}

const openChat = (session: string) => openPage('chat', { session });
/**
 * In one's own message the sender is oneself, so the other name is the receiver's.
 */
const otherNameOf = ({ sender, receiver }: ChatMessage) => (sender.id === currentUserId.value ? receiver.name : sender.name);

/**
 * Counted in characters. A text is cut only if the word starts after twice as many, so that a cut
 * is worth it.
 */
const BEFORE = 12;
/** A long text from shortly before the word on, so that the word is in sight. */
function around(text: string, keyword: string): string {
  // A word at 30 looks back from 18 for a space; with one at 15 the text starts at 16, at a whole
  // word, after the ellipsis. A word at 24 or earlier leaves the text whole, and so does one that
  // is not found, with place -1.
  const place = text.toLowerCase().indexOf(keyword.toLowerCase());
  return place > BEFORE * 2 ? `…${text.slice(text.lastIndexOf(' ', place - BEFORE) + 1)}` : text;
}

interface HitProps {
  sessionId: string;
  /** Whose face stands there, if not the conversation's */
  uid?: bigint;
  title: ComponentChildren;
  /**
   * Left out for names and for counts of messages. Hit compares with undefined, so a time of 0 is
   * still shown.
   */
  time?: number;
  /**
   * Hit discards the result, so a promise from openPage is not awaited.
   */
  onTap: () => unknown;
  children?: ComponentChildren;
}

function Hit({ sessionId, uid, title, time, onTap, children }: HitProps) {
  const { id, type } = peerOfSession(sessionId);
  return (
    <button
      type="button"
      class="pressable flex min-h-16 w-full items-center gap-3 px-4 py-2 text-start -outline-offset-2 active:bg-fill"
      onClick={() => void onTap()}
    >
      {type === PeerType.GROUP && !uid ? (
        <GroupAvatar group={groups.value.get(id) ?? { groupId: id, avatarKey: '' }} size={48} />
      ) : (
        <OnlineAvatar uid={uid ?? id} size={48} />
      )}
      <span class="flex min-w-0 flex-1 flex-col gap-0.5">
        <span class="flex items-center gap-3">
          <span dir="auto" class="min-w-0 flex-1 truncate font-semibold text-base">
            {title}
          </span>
          {time !== undefined && <time class="shrink-0 text-2xs text-ink-quiet">{chatTimeText(time)}</time>}
        </span>
        {children && (
          <span dir="auto" class="truncate text-ink-quiet text-xs">
            {children}
          </span>
        )}
      </span>
    </button>
  );
}
