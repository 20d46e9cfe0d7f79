import { create } from '@bufbuild/protobuf';
import { type ReadonlySignal, signal, untracked } from '@preact/signals';
import { defineEvent, postEvent, subscribeEvent } from '#core/events';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { userSettingGetId, userSettingSet } from '#core/store/userSettings';
import { type Message, MessageSchema } from '#proto/messenger/message_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Panel } from '../input/tools';
import { areChatsRead, type ChatInfo, chats, getChatInfo, saveChatInfo } from '../store/chats';
import { type ChatMessage, isMine, MessageStatus } from '../store/message';
import { loadByServerId, messagesChanged } from '../store/messageStore';
import { type ChatPeer, sessionIdOf } from '../store/session';

/** Asks the open input to mention somebody. */
export const MentionRequest = defineEvent<{ uid: bigint; name: string }>('MentionRequest');

const SAVE_AFTER = 300;

/** What is being written in a conversation, and the message that it answers. Both are there again after a restart. */
export function createDraft(peer: ChatPeer, scope: Scope) {
  const sessionId = sessionIdOf(peer);
  const writer = currentUserId.peek();
  const text = signal(getChatInfo(sessionId).draft);
  const quoted = signal<ChatMessage | undefined>(undefined);
  const quotedKey = `referred_message_id_of_${sessionId}`;

  /** The first words to somebody begin a chat as well; a group that was left stays out of the list. */
  function chatToKeepIt(): ChatInfo | undefined {
    if (writer !== currentUserId.peek()) return undefined;
    const now = Date.now();
    const begins = text.peek() && peer.type === PeerType.USER;
    const begun = begins ? { ...getChatInfo(sessionId), title: peer.name ?? '', msgTime: now, operateTime: now } : undefined;
    return chats.peek().get(sessionId) ?? begun;
  }
  function save() {
    if (!areChatsRead.peek()) return;
    const chat = chatToKeepIt();
    if (chat && chat.draft !== text.peek()) void saveChatInfo({ ...chat, draft: text.peek() });
  }
  // A conversation that is opened with the app is there before what was written in it.
  watch(scope, () => {
    if (areChatsRead.value && !text.peek()) text.value = untracked(() => getChatInfo(sessionId).draft);
  });
  watch(scope, () => {
    if (!areChatsRead.value) return undefined;
    text.value;
    return setScopedTimeout(scope, save, SAVE_AFTER);
  });
  scope.own(save);

  // What is taken back or deleted meanwhile is quoted no more.
  subscribeEvent(
    messagesChanged,
    ({ saved = [] }) =>
      saved.some(({ key, status }) => status === MessageStatus.deleted && key === quoted.peek()?.key) && setReferredMessage(),
    scope,
  );

  const before = userSettingGetId(quotedKey);
  if (before) void loadByServerId(sessionId, before).then((message) => (quoted.value ??= message));

  /** Answers a message with the next text, or none any more. */
  function setReferredMessage(message?: ChatMessage, { mention = false } = {}) {
    const { content } = message?.payload ?? {};
    // A link is quoted as it was written, without its preview.
    const written = content?.case === 'linkContentMessage' ? content.value.originMsgPayload : undefined;
    quoted.value = message && written ? { ...message, payload: written, kind: written.content.case ?? 'unknown' } : message;
    if (message && mention && !isMine(message)) postEvent(MentionRequest, { uid: message.sender.id, name: message.sender.name });
    userSettingSet(quotedKey, message?.serverId);
  }

  return {
    text,
    /** What is open below the line for writing */
    panel: signal<Panel | undefined>(undefined),
    quoted: quoted as ReadonlySignal<ChatMessage | undefined>,
    setReferredMessage,
    /** The quoted message as the answer carries it; it is quoted no more. */
    takeOriginMessage(): Message | undefined {
      const message = quoted.peek();
      if (!message) return undefined;
      setReferredMessage();
      const { payload, sender, receiver, serverId } = message;
      return create(MessageSchema, { payload, sender, receiver, messageId: serverId });
    },
  };
}
