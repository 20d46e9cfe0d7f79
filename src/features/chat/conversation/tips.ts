import { postEvent, subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import { errorCodeText, ServiceError } from '#core/rpc';
import type { Scope } from '#core/scope';
import { checkRelation, isFollowing } from '#features/contacts';
import { unblocked } from '#features/contacts/blocking';
import { Relation } from '#features/contacts/contacts';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { ChoiceValueVal as Choice, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { nextClientId } from '../sending/clientIds';
import { sendFailed } from '../sending/sending';
import { kinds } from '../store/kinds';
import { type ChatMessage, isMine, newLocalMessage } from '../store/message';
import { deleteLocalMessage, messagesChanged, saveMessage } from '../store/messageStore';
import { type ChatPeer, peerOfSession } from '../store/session';

/** What a tip is about, as it is kept: who has blocked whom, who can't answer, and who doesn't take messages */
export const Tip = { hasBlocked: 4, isBlocked: 5, cantAnswer: 6, isPrivate: 7 } as const;

/** What the service's refusals mean. A lasting one is still told when the conversation is opened again. */
const refusals: Readonly<Record<string, { kind: Tip; text: () => string; lasts?: boolean }>> = {
  BLOCK: { kind: Tip.hasBlocked, text: () => '' }, // its card has the words, and a way to the people one has blocked
  BLOCKED: { kind: Tip.isBlocked, text: () => lookupMessage('im_message_error_blocked_message') },
  FRIENDS_PRIVACY_LIMIT: { kind: Tip.isPrivate, text: () => lookupMessage('privacy_app_im_error_friend'), lasts: true },
  FOLLOWING_PRIVACY_LIMIT: { kind: Tip.isPrivate, text: () => lookupMessage('privacy_app_im_error_follow'), lasts: true },
};
type Tip = (typeof Tip)[keyof typeof Tip];

/** Why somebody can't answer: one has said oneself whose messages one takes. */
async function closedToAnswers({ id }: ChatPeer): Promise<PlainMessageKey | undefined> {
  const { isPrivacyKnown, loadPrivacy, privacyChoice } = await import('#features/profile/settings/privacy');
  if (!isPrivacyKnown()) await loadPrivacy();
  const choice = privacyChoice(PrivacyTypeTyp.IM);
  const contact = await checkRelation(id, 'chat');
  if (!contact || contact.relation === Relation.FRIEND) return undefined;
  if (choice === Choice.IM_ALLOW_FRIENDS_TO_CHAT) return 'privacy_app_im_tips_content_friend';
  const isClosed = choice === Choice.IM_ALLOW_FOLLOWING_TO_CHAT && !isFollowing(contact.relation);
  return isClosed ? 'privacy_app_im_tips_content_follow' : undefined;
}

/** A tip keeps its kind where other messages have their sender's name. */
export const tipKindOf = ({ sender }: ChatMessage): number => Number(sender.name);
export const tipTextOf = ({ payload: { content } }: ChatMessage): string => (content.case === 'textMessage' ? content.value.content : '');

/** On their way; a conversation can be open twice, one page over another. */
const coming = new Set<string>();

/** Says below a message why it could not be sent, once for each reason, until one gets through. */
export function keepTips(sessionId: string, shown: () => readonly ChatMessage[], scope: Scope): void {
  const peer = peerOfSession(sessionId);
  const tips = () => shown().filter(({ kind }) => kind === 'tip');

  async function add(message: ChatMessage, kind: Tip, content: string, lasts?: boolean) {
    const key = `${sessionId} ${kind}`;
    if (coming.has(key) || tips().some((tip) => tipKindOf(tip) === kind)) return;
    coming.add(key);
    const tip = newLocalMessage(
      peer,
      { notice: 'tip', payload: { content: { case: 'textMessage', value: { content } } } },
      { sender: { id: 0n, type: 0, name: String(kind) }, serverId: message.serverId, clientId: await nextClientId() },
    );
    if (lasts) await saveMessage(tip);
    else postEvent(messagesChanged, { sessionId, saved: [tip] });
    coming.delete(key);
  }

  async function explain(message: ChatMessage, error: unknown) {
    const refusal = error instanceof ServiceError ? refusals[errorCodeText(error)] : undefined;
    if (message.sessionId === sessionId && refusal) await add(message, refusal.kind, refusal.text(), refusal.lasts);
  }

  async function warnOfSilence(message: ChatMessage) {
    const text = await closedToAnswers(peer);
    if (text) await add(message, Tip.cantAnswer, lookupMessage(text), true);
  }

  const remove = (isWanted: (kind: number) => boolean) => {
    for (const tip of tips()) if (isWanted(tipKindOf(tip))) void deleteLocalMessage(tip);
  };
  subscribeEvent(unblocked, (uid) => uid === peer.id && remove((kind) => kind === Tip.hasBlocked), scope);
  subscribeEvent(sendFailed, ({ message, error }) => void explain(message, error), scope);
  subscribeEvent(
    messagesChanged,
    ({ sessionId: changed, saved = [] }) => {
      if (changed !== sessionId) return;
      // Whoever writes again has blocked nobody any more.
      const said = saved.findLast((message) => !isMine(message) && !message.isLocal && kinds[message.kind].isSaid);
      for (const tip of tips()) if (said && said.serverId > tip.serverId && tipKindOf(tip) === Tip.isBlocked) void deleteLocalMessage(tip);
      const arrived = saved.findLast((message) => isMine(message) && !message.isLocal && !message.status);
      if (!arrived) return;
      remove((kind) => kind !== Tip.cantAnswer);
      if (peer.type === PeerType.USER)
        warnOfSilence(arrived).catch((error) => logWarn('im_privacy', 'the own settings are not known', error));
    },
    scope,
  );
}
