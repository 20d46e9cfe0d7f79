import { postEvent, subscribeEvent } from '#core/events';
import { errorCodeText, ServiceError } from '#core/rpc';
import type { Scope } from '#core/scope';
import { lookupMessage } from '#l10n';
import { nextClientId } from '../sending/clientIds';
import { sendFailed } from '../sending/sending';
import { type ChatMessage, isMine, newLocalMessage } from '../store/message';
import { deleteLocalMessage, messagesChanged, saveMessage } from '../store/messageStore';
import { peerOfSession } from '../store/session';

/** What the service's refusals mean. A lasting one is still told when the conversation is opened again. */
const refusals: Readonly<Record<string, { kind: TipKind; text: () => string; lasts?: boolean }>> = {
  BLOCK: { kind: 4, text: () => '' }, // its card has the words, and a way to the people one has blocked
  BLOCKED: { kind: 5, text: () => lookupMessage('im_message_error_blocked_message') },
  FRIENDS_PRIVACY_LIMIT: { kind: 7, text: () => lookupMessage('privacy_app_im_error_friend'), lasts: true },
  FOLLOWING_PRIVACY_LIMIT: { kind: 7, text: () => lookupMessage('privacy_app_im_error_follow'), lasts: true },
};
type TipKind = 4 | 5 | 7;

/** A tip keeps its kind where other messages have their sender's name. */
export const tipKindOf = ({ sender }: ChatMessage): number => Number(sender.name);
export const tipTextOf = ({ payload: { content } }: ChatMessage): string => (content.case === 'textMessage' ? content.value.content : '');

/** Says below a message why it could not be sent, once for each reason, until one gets through. */
export function keepTips(sessionId: string, shown: () => readonly ChatMessage[], scope: Scope): void {
  const tips = () => shown().filter(({ kind }) => kind === 'tip');

  async function explain(message: ChatMessage, error: unknown) {
    const refusal = error instanceof ServiceError ? refusals[errorCodeText(error)] : undefined;
    if (message.sessionId !== sessionId || !refusal || tips().some((tip) => tipKindOf(tip) === refusal.kind)) return;
    const tip = newLocalMessage(
      peerOfSession(sessionId),
      { notice: 'tip', payload: { content: { case: 'textMessage', value: { content: refusal.text() } } } },
      { sender: { id: 0n, type: 0, name: String(refusal.kind) }, serverId: message.serverId, clientId: await nextClientId() },
    );
    if (refusal.lasts) await saveMessage(tip);
    else postEvent(messagesChanged, { sessionId, saved: [tip] });
  }

  subscribeEvent(sendFailed, ({ message, error }) => void explain(message, error), scope);
  subscribeEvent(
    messagesChanged,
    ({ sessionId: changed, saved = [] }) => {
      const hasArrived = changed === sessionId && saved.some((message) => isMine(message) && !message.isLocal);
      if (hasArrived) for (const tip of tips()) void deleteLocalMessage(tip);
    },
    scope,
  );
}
