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

/** Whom of a group a message calls: the person, or everybody. */
export function calledBy(payload: Payload): 'me' | 'all' | undefined {
  const text = atText(payload);
  const mentioned = text ? mentionedPeople(text) : [];
  if (mentioned.includes(currentUserId.peek())) return 'me';
  return mentioned.includes(ALL_MEMBERS_ID) ? 'all' : undefined;
}

export function mentionsMe(message: ChatMessage): boolean {
  const called = calledBy(message.payload);
  return called === 'me' || (called === 'all' && !isMine(message));
}
