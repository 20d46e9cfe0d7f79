import { MessageStatus as QuoteStatus } from '#proto/messenger/message_pb';
import { type ChatMessage, isGroupMessage, MessageStatus } from './message';
import { loadByServerId, loadReplies, wasDeleted } from './messageStore';
import { groupPeer, sessionIdOf } from './session';

/** The message that a command takes out of sight, if it is such a command. */
export function deletedMessageId({ payload: { content } }: ChatMessage): bigint | undefined {
  const target = content.case === 'delete' ? content.value.target?.target : undefined;
  if (target?.case === 'msgId') return target.value || undefined;
  return target?.case === 'groupMsg' ? target.value.msgId || undefined : undefined;
}

/** Somebody has taken a message of a group back. Who deletes one for themselves tells their own devices alone. */
const isWithdrawal = (command: ChatMessage) => groupOfTarget(command) !== undefined && isGroupMessage(command);

function groupOfTarget({ payload: { content } }: ChatMessage): bigint | undefined {
  const target = content.case === 'delete' ? content.value.target?.target : undefined;
  return target?.case === 'groupMsg' ? target.value.groupId : undefined;
}

/** The new states of the stored messages that a command is about. */
export async function obey(command: ChatMessage): Promise<ChatMessage[]> {
  const { payload } = command;
  const groupId = groupOfTarget(command);
  const sessionId = groupId ? sessionIdOf(groupPeer(groupId)) : command.sessionId;
  const deleted = deletedMessageId(command);
  if (deleted) {
    const status = isWithdrawal(command) ? QuoteStatus.MESSAGE_STATUS_WITHDRAW : QuoteStatus.MESSAGE_STATUS_DELETE;
    const [target, replies] = await Promise.all([loadByServerId(sessionId, deleted), loadReplies(sessionId, deleted)]);
    const gone = target ? [{ ...target, status: MessageStatus.deleted }] : [];
    return [...gone, ...replies.map((reply) => withQuoteGone(reply, status))];
  }
  if (payload.content.case !== 'updateMessages') return [];
  const changed = payload.content.value.updates.map(async ({ target, payload: next }) => {
    const { case: kind, value } = target?.target ?? {};
    const id = kind === 'groupMsg' ? value?.msgId : kind === 'msgId' ? value : undefined;
    const message = id && next ? await loadByServerId(sessionId, id) : undefined;
    return message && next ? [{ ...message, payload: next, kind: next.content.case ?? ('unknown' as const) }] : [];
  });
  return (await Promise.all(changed)).flat();
}

/** An answer doesn't bring back what this person has deleted before it came. */
export async function hideDeletedQuote(message: ChatMessage): Promise<ChatMessage> {
  const { content } = message.payload;
  const quoted = content.case === 'replyMessage' ? content.value.originMessage?.messageId : undefined;
  const isGone = quoted && (await wasDeleted(message.sessionId, quoted));
  return isGone ? withQuoteGone(message, QuoteStatus.MESSAGE_STATUS_DELETE) : message;
}

/** An answer keeps a copy of what it answers; when that is taken back, the copy goes too. */
function withQuoteGone(reply: ChatMessage, messageStatus: QuoteStatus): ChatMessage {
  const { content } = reply.payload;
  if (content.case !== 'replyMessage' || !content.value.originMessage || content.value.originMessage.messageStatus) return reply;
  const originMessage = { ...content.value.originMessage, payload: undefined, messageStatus };
  const quoting = { case: 'replyMessage', value: { ...content.value, originMessage } } as const;
  return { ...reply, payload: { ...reply.payload, content: quoting } };
}
