/*
 * Turns the last state of a chat into the short line shown under its name. previewOf settles
 * drafts and waiting gifts first, then picks words by the kind of message, and leaves whatever has
 * no case of its own to lastMessageText. Invitations to games and groups have helpers, as their
 * words also depend on status, time or membership. The current user and the groups are read from
 * signals, so a computed or component that calls this follows their changes.
 */
import { onThisClock } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { groups } from '#features/groups';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound, withoutMarkup } from '#l10n/serverText';
import {
  type GameInviteMessage,
  GameInviteMessageSource,
  GameInviteMessageStatus,
  type GroupInviteMessage,
  GroupInviteMessageStatus,
} from '#proto/messenger/invitations_pb';
import { GroupSystemMessageGroupMessageType as GroupNotice } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { CommonShareMessageV2ShareType } from '#proto/messenger/shares_pb';
import type { ChatInfo } from '../store/chats';
import { lastMessageText } from '../store/lastMessageText';
import { peerOfSession } from '../store/session';
import { tellsOfRemoval } from '../store/visibility';

/** The line under a chat's name: an icon or a coloured word for what it is, then what it says. */
export interface Preview {
  /**
   * A gift comes with the icon alone; a draft brings its text too.
   */
  readonly icon?: 'draft' | 'gift';
  /**
   * For a game invitation that is open or accepted, the whole sentence stands here and text is
   * left out.
   */
  readonly tag?: string;
  /** Who said it in a group: their name is read its own way. */
  readonly sender?: string;
  /** With names as they stand in messages */
  readonly text?: string;
  /** An order that waits to be read */
  readonly isUrgent?: boolean;
  /** When it will read differently by itself */
  readonly changesAt?: number;
}

const bracketed = (text: string) => `[${text}]`;

/** What has just come in a chat, without what the person has begun to write there and without the gifts before it. */
export const latestOf = (chat: ChatInfo): ChatInfo => ({ ...chat, draft: '', giftMsgServerMsgId: 0n });

/**
 * The order of the checks is the order of precedence: a draft wins over everything, even in a chat
 * without a message, and a waiting gift wins over the newest words. To get the message itself,
 * pass the chat through latestOf first. `now` is in milliseconds.
 */
export function previewOf(chat: ChatInfo, now = Date.now()): Preview {
  if (chat.draft) return { icon: 'draft', text: chat.draft };
  const { payload } = chat;
  const content = payload?.content;
  if (!payload || !content) return {};
  const gift = chat.giftMsgServerMsgId;
  // Ids of 0n are falsy, so the comparison only counts when both a gift and a last read message
  // are known. With gift 4 and last read 3 the gift shows; once 4 is read, the words of the newest
  // message return.
  if (content.case === 'imGiftMessage' || (gift && chat.lastReadMsgId && chat.lastReadMsgId < gift)) return { icon: 'gift' };

  const { type } = peerOfSession(chat.sessionId);
  const isPersonal = type === PeerType.USER;
  // A sender of 0n stands for nobody known, and must not match a current user who is 0n as well.
  const isOwn = chat.senderUid !== 0n && chat.senderUid === currentUserId.value;
  /** In a group it counts who said it. */
  const said = (text: string) => (text && !isOwn && type === PeerType.GROUP ? { sender: chat.senderName, text } : { text });
  const title = { nickname: chat.title };

  switch (content.case) {
    case 'gameInviteMessage':
      return gameInvitation(content.value, title, isOwn, now);
    case 'channelShareMessage':
      if (isPersonal) return { text: lookupMessage(isOwn ? 'im_invite_channel_own_tip' : 'im_invite_channel_other_side_tip', title) };
      return said(lookupMessage('im_invite_channel'));
    case 'groupSystemMessage': {
      // This goes before the list of types below, so a notice of removal shows targetPerspective
      // whatever its type is.
      if (tellsOfRemoval(payload)) return { text: formatIgnoringPound(content.value.targetPerspective) };
      const told = [GroupNotice.MESSAGE_CREATE, GroupNotice.MESSAGE_JOIN, GroupNotice.MESSAGE_INVITE, GroupNotice.MESSAGE_DELETE];
      // Gives false for other types and may give an empty string for these; both end in the
      // general label on the next line.
      const text = told.includes(content.value.groupMessageType) && formatIgnoringPound(content.value.otherMembersPerspective);
      return { text: text || bracketed(lookupMessage('group_system_message')) };
    }
    case 'groupClubMessage':
      return { text: withoutMarkup(formatIgnoringPound(content.value.allPerspective)) || bracketed(lookupMessage('group_system_message')) };
    case 'groupInviteMessage':
      return { text: bracketed(groupInvitation(content.value, isOwn)) };
    case 'accompanyOrderSystemMessage':
      // The mark goes away once the chat has no unread messages.
      return { text: bracketed(lastMessageText(payload)), isUrgent: chat.unreadCount > 0 };
    case 'atMessage':
      if (isPersonal) return { tag: bracketed(lookupMessage('chat_group_remind_tips')) };
      // Outside a private chat the general path after the switch shows the words, with the
      // writer's name in a group.
      break;
    case 'commonShareMessage': {
      const { content: written, actionUrl, data } = content.value;
      // Words written with the share come first, then a phrase naming the creator, then nothing.
      // An actionUrl of another kind leaves the tag alone to speak.
      const writer = data.creatorNickName;
      const post = written || (writer ? lookupMessage('app_post_of_someone_user', { nickname: writer }) : '');
      return {
        tag: lookupMessage('ugc_share_post_im_side_tip', { content: '' }),
        text: actionUrl.startsWith('ombrel://ugcPost') ? post : '',
      };
    }
    case 'commonShareMessageV2': {
      if (content.value.shareType !== CommonShareMessageV2ShareType.ACTIVITY) break;
      // Parts that aren't text vanish here, so parts[0] is the first text, or undefined if there
      // is none.
      const parts = content.value.content.flatMap((part) => (part.content.case === 'text' ? part.content.value.content : []));
      return { tag: lookupMessage('activity_share_im_side_tip', { content: '' }), text: parts[0] };
    }
    case 'championGameInvite':
      return { text: lookupMessage('championship_share_im_content', { content: lastMessageText(payload) }) };
    case 'replyMessage': {
      if (type === PeerType.SYSTEM) break;
      // If the original message or its sender is absent, this is false and the answer goes
      // unmarked.
      const toMe = content.value.originMessage?.sender?.id === currentUserId.value;
      return { tag: toMe ? bracketed(lookupMessage('im_chat_type_reply')) : undefined, ...said(lastMessageText(payload)) };
    }
    case 'relationBindMsg':
      return { text: lookupMessage(isOwn ? 'relationship_invite_im_msg_outside_me' : 'relationship_invite_im_msg_outside_other') };
    case 'coupleMessage':
      return { text: lookupMessage('im_cp_level_up_msg_list_content') };
  }
  const text = lastMessageText(payload);
  // A message without words leaves the words before it.
  return text ? said(text) : { text: chat.lastText };
}

/** From here on an invitation only says what it was; it waits for no answer. */
const patient = [
  GameInviteMessageSource.SOURCE_FROM_CHANNEL_RECENT,
  GameInviteMessageSource.SOURCE_FROM_CHANNEL_FRIEND,
  GameInviteMessageSource.SOURCE_FROM_IM_V2,
  GameInviteMessageSource.SOURCE_FROM_GAME_CARD,
];

function gameInvitation(invitation: GameInviteMessage, { nickname }: { nickname: string }, isOwn: boolean, now: number): Preview {
  const names = { nickname, game_name: invitation.tabName };
  const text = lookupMessage(isOwn ? 'im_invite_game_own_tip' : 'im_invite_game_other_side_tip', names);
  // These leave before the status is looked at, so even an accepted or refused one shows the plain
  // sentence.
  if (patient.includes(invitation.source) || !invitation.expireTime) return { text };
  // Both parts are seconds: created at 900 with 200 to live gives 1,100,000 ms. createTime is a
  // bigint and must become a number before the sum, or the addition would throw.
  const endsAt = onThisClock((Number(invitation.createTime) + invitation.expireTime) * 1000);
  const isOpen = [GameInviteMessageStatus.STATUS_UNDEFINED, GameInviteMessageStatus.STATUS_NORMAL].includes(invitation.status);
  if (isOpen && now < endsAt) {
    const tag = lookupMessage(isOwn ? 'im_invite_waiting_own_tip' : 'im_invite_waiting_other_side_tip');
    // At this moment `now < endsAt` turns false, and the same invitation reads as expired. Whoever
    // shows the line has to ask again then.
    return { tag: `${bracketed(tag)} ${text}`, changesAt: endsAt };
  }
  // An accepted or refused invitation keeps its answer however late it is. One whose status is
  // still open gets here only after its end, and falls to the default.
  switch (invitation.status) {
    case GameInviteMessageStatus.STATUS_ACCEPT:
      return { tag: `${bracketed(lookupMessage(isOwn ? 'im_invite_accept_own_tip' : 'im_invite_accept_other_side_tip'))} ${text}` };
    case GameInviteMessageStatus.STATUS_REFUSE:
      return { text: `${bracketed(lookupMessage(isOwn ? 'im_invite_refuse_own_tip' : 'im_invite_refuse_other_side_tip'))} ${text}` };
    default:
      return { text: `${bracketed(lookupMessage('im_invite_expired_tip'))} ${text}` };
  }
}

function groupInvitation({ status, groupId, groupName }: GroupInviteMessage, isOwn: boolean): string {
  // Whoever was invited may have joined by another way, so being in the group counts as well as
  // the status. For one's own invitation only the status counts: the sender's own membership says
  // nothing about the other person.
  const hasJoined = status === GroupInviteMessageStatus.STATUS_JOINED || (!isOwn && groups.value.has(groupId));
  if (status === GroupInviteMessageStatus.STATUS_NORMAL && !hasJoined)
    return isOwn ? lookupMessage('group_you_start_invitation') : `${lookupMessage('group_you_are_invited')} ${groupName}`;
  if (hasJoined) return `${lookupMessage(isOwn ? 'group_agree_join' : 'group_you_join')} ${groupName}`;
  return lookupMessage('group_invite_message');
}
