import { mentionPlainText } from '#core/mentions';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CountBadge, RedDot } from '#ui/tell/badges';
import { chatTimeText } from '../conversation/messageTime';
import { type ChatInfo, ChattingType } from '../store/chats';
import { lastMessageText } from '../store/lastMessageText';
import { SaidBy } from './ChatPreview';

export const isGathered = ({ chattingType }: ChatInfo): boolean =>
  chattingType === ChattingType.greetingBox || chattingType === ChattingType.groupApplications;

/** One entry of the list that stands for many: all greetings, or all who ask to join the person's groups. */
export function GatheredRow({ chat }: { chat: ChatInfo }) {
  const { title, senderName, senderUid, payload, unreadCount } = chat;
  const wish = lookupMessage('im_message_group_notification', { Group_Name: title });
  const isGreeting = chat.chattingType === ChattingType.greetingBox;
  const open = () =>
    void (isGreeting ? openPage('multi_conversation', { tab_index: 0 }) : openPage('group_applications_page', { groupId: 0n }));
  return (
    <button
      type="button"
      class="pressable flex h-18 w-full select-none items-center gap-3 px-4 py-2 text-start -outline-offset-2 active:bg-fill"
      onClick={open}
    >
      <Picture name={isGreeting ? 'assets/ugc/ico_im_follow.webp' : 'assets/im/img_group_prompt.webp'} class="size-13.5 shrink-0" />
      <span class="flex min-w-0 flex-1 flex-col gap-1">
        <span class="flex items-center gap-3">
          <span class="min-w-0 flex-1 truncate font-semibold text-base">
            {lookupMessage(isGreeting ? 'im_organized_msg_banner_playmate' : 'im_organized_msg_banner_group_notification')}
          </span>
          <time class="shrink-0 text-2xs text-ink-quiet">{chatTimeText(chat.msgTime)}</time>
        </span>
        <span class="flex min-h-4.5 items-center gap-1">
          {(!isGreeting || senderUid !== currentUserId.value) && <SaidBy name={isGreeting ? title : senderName} />}
          <span dir="auto" class="min-w-0 flex-1 truncate text-ink-quiet text-xs">
            {isGreeting ? payload && mentionPlainText(lastMessageText(payload)) : wish}
          </span>
          {unreadCount > 0 && (isGreeting ? <CountBadge count={unreadCount} class="shrink-0" /> : <RedDot size={10} class="shrink-0" />)}
        </span>
      </span>
    </button>
  );
}
