import { create } from '@bufbuild/protobuf';
import { type ReadonlySignal, signal } from '@preact/signals';
import { defineEvent, postEvent } from '#core/events';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { userSettingGetId, userSettingSet } from '#core/store/userSettings';
import { type Message, MessageSchema } from '#proto/messenger/message_pb';
import { chats, getChatInfo, saveChatInfo } from '../store/chats';
import { type ChatMessage, isMine } from '../store/message';
import { loadByServerId } from '../store/messageStore';

/** Asks the open input to mention somebody. */
export const MentionRequest = defineEvent<{ uid: bigint; name: string }>('MentionRequest');

const SAVE_AFTER = 300;

/** What is being written in a conversation, and the message that it answers. Both are there again after a restart. */
export function createDraft(sessionId: string, scope: Scope) {
  const text = signal(getChatInfo(sessionId).draft);
  const quoted = signal<ChatMessage | undefined>(undefined);
  const quotedKey = `referred_message_id_of_${sessionId}`;

  function save() {
    const chat = chats.peek().get(sessionId);
    if (chat && chat.draft !== text.peek()) void saveChatInfo({ ...chat, draft: text.peek() });
  }
  watch(scope, () => {
    text.value;
    return setScopedTimeout(scope, save, SAVE_AFTER);
  });
  scope.own(save);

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
