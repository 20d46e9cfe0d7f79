/*
 * Works out, from a delete or update command, the new records of the stored messages it touches.
 * It reads them through the message store and returns them without writing anything itself.
 */
import { deletionBy, withQuoteGone } from './deletions';
import { type ChatMessage, MessageStatus } from './message';
import { loadByServerId, loadReplies } from './messageStore';

/** The new states of the stored messages that a command is about. */
export async function obey(command: ChatMessage): Promise<ChatMessage[]> {
  const deletion = deletionBy(command);
  if (deletion) {
    const { sessionId, serverId, status } = deletion;
    const [target, replies] = await Promise.all([loadByServerId(sessionId, serverId), loadReplies(sessionId, serverId)]);
    // The load leaves out rows with status 3, so a target that is already deleted, or was never
    // stored, adds nothing here, while its replies still go through `withQuoteGone`.
    const gone = target ? [{ ...target, status: MessageStatus.deleted }] : [];
    return [...gone, ...replies.map((reply) => withQuoteGone(reply, status))];
  }
  const { payload, sessionId } = command;
  if (payload.content.case !== 'updateMessages') return [];
  const changed = payload.content.value.updates.map(async ({ target, payload: next }) => {
    const { case: kind, value } = target?.target ?? {};
    // An id of 0n counts as none: that update gives an empty list, which `flat` drops.
    const id = kind === 'groupMsg' ? value?.msgId : kind === 'msgId' ? value : undefined;
    const message = id && next ? await loadByServerId(sessionId, id) : undefined;
    return message && next ? [{ ...message, payload: next, kind: next.content.case ?? ('unknown' as const) }] : [];
  });
  return (await Promise.all(changed)).flat();
}
