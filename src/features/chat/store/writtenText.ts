import { mentionPlainText } from '#core/mentions';
import type { Payload } from '#proto/messenger/message_pb';

/** The text that somebody wrote in a message, in an answer, or beside a link. */
export function writtenText(payload: Payload | undefined): string {
  const { content } = payload ?? {};
  if (content?.case === 'textMessage' || content?.case === 'atMessage') return mentionPlainText(content.value.content);
  if (content?.case === 'replyMessage') return writtenText(content.value.replyPayload);
  return content?.case === 'linkContentMessage' ? writtenText(content.value.originMsgPayload) : '';
}
