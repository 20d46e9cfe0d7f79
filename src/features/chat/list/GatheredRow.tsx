/*
 * Turns the two kinds of collecting chats into entrances that open a page of their own instead of
 * a conversation. The fields of such a chat describe the latest thing that came in, and the row
 * shows that as its preview.
 */
import { mentionPlainText } from '#core/mentions';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { CountBadge, RedDot } from '#ui/tell/badges';
import { type ChatInfo, ChattingType } from '../store/chats';
import { lastMessageText } from '../store/lastMessageText';
import { SaidBy } from './ChatPreview';
import { Entrance } from './Entrance';

/**
 * To be asked before GatheredRow is used: that one tests for the greeting box alone and would draw
 * any other chat as applications.
 */
export const isGathered = ({ chattingType }: ChatInfo): boolean =>
  chattingType === ChattingType.greetingBox || chattingType === ChattingType.groupApplications;

/** One entry of the list that stands for many: all greetings, or all who ask to join the person's groups. */
export const GatheredRow = ({ chat }: { chat: ChatInfo }) =>
  chat.chattingType === ChattingType.greetingBox ? <Greetings latest={chat} /> : <Applications latest={chat} />;

/**
 * The name is left out if the latest greeting is the person's own. Without a payload the text
 * stays empty, and at zero unread the badge is false, which draws nothing.
 */
const Greetings = ({ latest: { title, senderUid, payload, msgTime, unreadCount } }: { latest: ChatInfo }) => (
  <Entrance
    icon="assets/ugc/ico_im_follow.webp"
    title={lookupMessage('im_organized_msg_banner_playmate')}
    time={msgTime}
    badge={unreadCount > 0 && <CountBadge count={unreadCount} class="shrink-0" />}
    onTap={() => void openPage('multi_conversation', { tab_index: 0 })}
  >
    {senderUid !== currentUserId.value && <SaidBy name={title} />}
    <bdi class="truncate">{payload && mentionPlainText(lastMessageText(payload))}</bdi>
  </Entrance>
);

/**
 * Here title is the name of the group and senderName whoever asks. Unread applications give a dot,
 * not a number.
 */
const Applications = ({ latest: { title, senderName, msgTime, unreadCount } }: { latest: ChatInfo }) => (
  <Entrance
    icon="assets/im/img_group_prompt.webp"
    title={lookupMessage('im_organized_msg_banner_group_notification')}
    time={msgTime}
    badge={unreadCount > 0 && <RedDot size={10} class="shrink-0" />}
    onTap={() => void openPage('group_applications_page', { groupId: 0n })}
  >
    <SaidBy name={senderName} />
    <span class="truncate">{lookupMessage('im_message_group_notification', { Group_Name: title })}</span>
  </Entrance>
);
