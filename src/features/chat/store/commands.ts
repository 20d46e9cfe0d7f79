import { MessageStatus as QuoteStatus } from '#proto/messenger/message_pb';
import { type ChatMessage, isCommand, isGroupMessage, MessageStatus } from './message';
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

/** Which message a command takes out of sight, and how its quotes tell of that. */
function deletionBy(command: ChatMessage) {
  const serverId = deletedMessageId(command);
  const groupId = groupOfTarget(command);
  return (
    serverId && {
      serverId,
      sessionId: groupId ? sessionIdOf(groupPeer(groupId)) : command.sessionId,
      status: isWithdrawal(command) ? QuoteStatus.MESSAGE_STATUS_WITHDRAW : QuoteStatus.MESSAGE_STATUS_DELETE,
    }
  );
}

/** What was deleted since the start, and how. What was said of it before, and answers that quote it, may still be on their way. */
const deleted = new Map<string, QuoteStatus>();
const idOf = (sessionId: string, serverId: bigint) => `${sessionId} ${serverId}`;

export function noteDeleted(messages: readonly ChatMessage[]): void {
  for (const message of messages) {
    const { sessionId, serverId, status } = message;
    const deletion = deletionBy(message);
    if (deletion) deleted.set(idOf(deletion.sessionId, deletion.serverId), deletion.status);
    else if (status === MessageStatus.deleted && !deleted.has(idOf(sessionId, serverId)))
      deleted.set(idOf(sessionId, serverId), QuoteStatus.MESSAGE_STATUS_DELETE);
  }
}

/** A message as it may be shown now: what comes late brings nothing back. */
export function asDeleted(message: ChatMessage): ChatMessage {
  const { sessionId, serverId, payload } = message;
  if (isCommand(message)) return message;
  if (deleted.has(idOf(sessionId, serverId))) return { ...message, status: MessageStatus.deleted };
  const quoted = payload.content.case === 'replyMessage' ? payload.content.value.originMessage?.messageId : undefined;
  const status = quoted && deleted.get(idOf(sessionId, quoted));
  return status ? withQuoteGone(message, status) : message;
}

export const forgetDeleted = (): void => deleted.clear();

/** The new states of the stored messages that a command is about. */
export async function obey(command: ChatMessage): Promise<ChatMessage[]> {
  const deletion = deletionBy(command);
  if (deletion) {
    const { sessionId, serverId, status } = deletion;
    const [target, replies] = await Promise.all([loadByServerId(sessionId, serverId), loadReplies(sessionId, serverId)]);
    const gone = target ? [{ ...target, status: MessageStatus.deleted }] : [];
    return [...gone, ...replies.map((reply) => withQuoteGone(reply, status))];
  }
  const { payload, sessionId } = command;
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
