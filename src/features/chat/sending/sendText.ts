import { mentionPlainText, parseMentions } from '#core/mentions';
import { showSanctions } from '#core/sanctions';
import { lookupMessage } from '#l10n';
import { SendMessageSource } from '#proto/messenger/messenger_pb';
import { showLocalizedToast, showToast } from '#ui/overlay';
import type { Conversation } from '../conversation/conversation';
import { type SendOptions, sendMessage } from './sending';

export const LONGEST_TEXT = 500;
const SHOW_SANCTIONS = '/qrtwmy_kpfvdhlo';
const HIDE_SANCTIONS = '/oqrtwmy_kpfvdhlo';

/** Shows the controls for sanctions to those who look after order. Whether they may use them, the service decides. */
function setSanctionDebug(enabled: boolean) {
  showSanctions(enabled);
  showLocalizedToast(enabled ? 'am_fix_translation_123' : 'am_fix_translation_124');
}

/** Whether a conversation was opened from the posts */
export const isFromPosts = (from: unknown): boolean => /^(discover_|post_)/.test(String(from));

/** What the service wants to know about where a conversation began. */
export function sourceOf(from: unknown): SendMessageSource | undefined {
  if (isFromPosts(from)) return SendMessageSource.UGC_POST;
  return String(from).includes('GAME_ACCOMPANY') ? SendMessageSource.GAME_ACCOMPANY : undefined;
}

/**
 * Sends what was written, as an answer when a message is quoted. Gives nothing when it can't be sent as it is, and the
 * person should keep it; else a promise of whether it has arrived.
 */
export function sendText(chat: Conversation, written: string, options?: SendOptions): Promise<boolean> | undefined {
  const content = written.trim();
  if (!content) return undefined;
  if (mentionPlainText(content).length > LONGEST_TEXT) {
    showToast(lookupMessage('im_message_too_long', { length: LONGEST_TEXT }));
    return undefined;
  }
  if (content === SHOW_SANCTIONS || content === HIDE_SANCTIONS) {
    setSanctionDebug(content === SHOW_SANCTIONS);
    return Promise.resolve(true);
  }

  const hasMention = parseMentions(content).some((piece) => typeof piece !== 'string');
  const text = { content: { case: hasMention ? 'atMessage' : 'textMessage', value: { content } } } as const;
  const originMessage = chat.draft.takeOriginMessage();
  const payload = originMessage ? ({ content: { case: 'replyMessage', value: { originMessage, replyPayload: text } } } as const) : text;
  if (chat.hasNewer.peek()) void chat.jumpToLatest();
  return sendMessage(chat.peer, payload, options);
}
