import { ALL_MEMBERS_ID, mentionedPeople } from '#core/mentions';
import { currentUserId } from '#core/session';
import type { Payload } from '#proto/messenger/message_pb';
import { type ChatMessage, isMine } from './message';

/** The text of a message that can mention people, also when it answers another or came with a link. */
function atText({ content }: Payload): string {
  if (content.case === 'atMessage') return content.value.content;
  const inner = content.case === 'replyMessage' ? content.value.replyPayload : undefined;
  const linked = content.case === 'linkContentMessage' ? content.value.originMsgPayload : undefined;
  const found = (inner ?? linked)?.content;
  return found?.case === 'atMessage' ? found.value.content : '';
}

export function mentionsMe(message: ChatMessage): boolean {
  const text = atText(message.payload);
  if (!text) return false;
  const mentioned = mentionedPeople(text);
  return mentioned.includes(currentUserId.peek()) || (mentioned.includes(ALL_MEMBERS_ID) && !isMine(message));
}
