/*
 * Folds one message into what the list knows of a chat and gives back a new object; storing it is
 * left to the caller. Counters and the kind of chat are worked out first, since even a message
 * older than the latest one changes them. Only a message at least as new as the latest goes on to
 * replace the title, preview, sender and times. Several messages can be folded one after another,
 * each result being the chat for the next.
 */
import { MessageScene } from '#proto/messenger/message_pb';
import { OfficialChatMessageOfficialType as Official } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { type ChatInfo, ChattingType } from './chats';
import { lastMessageText } from './lastMessageText';
import { mentionsMe } from './mentions';
import { type ChatMessage, isGroupMessage, isMine } from './message';
import { countsAsUnread } from './visibility';

/** Where a companion's customer comes from */
const companionTags: Readonly<Record<number, string>> = {
  [MessageScene.MESSAGE_SCENE_FROM_ACCOMPANY]: 'im_accompany_msg_tag',
  [MessageScene.MESSAGE_SCENE_REPLY_COMPANION_TAP_WANTED_SILENCE]: 'im_accompany_msg_tag_from_tap_want',
  [MessageScene.MESSAGE_SCENE_REPLY_COMPANION_CLOSE_FRIEND]: 'im_accompany_msg_tag_from_close_friend',
};

const isFirstWord = ({ sender, receiver, kind, payload }: ChatMessage): boolean =>
  sender.type === PeerType.USER && receiver.type === PeerType.USER && kind === 'textMessage' && !payload.messageScene;

/** Who writes to somebody for the first time greets them, until the other answers. */
function chattingTypeAfter({ msgCount, chattingType, senderUid }: ChatInfo, message: ChatMessage): ChattingType {
  if (!msgCount && !isMine(message)) return isFirstWord(message) ? ChattingType.greeting : ChattingType.ordinary;
  // `senderUid` is still the sender of the latest message before this one. Two greetings in a row
  // from user 7 stay a greeting; a reply from anyone else makes the chat ordinary.
  const isAnswer = msgCount > 0 && message.sender.id !== senderUid;
  return isAnswer ? ChattingType.ordinary : chattingType;
}

function newcomerAwardAfter({ newcomerAward }: ChatInfo, { payload: { content } }: ChatMessage): string | undefined {
  if (content.case !== 'officialChatMessage') return newcomerAward;
  const { officialType, extension } = content.value;
  if (officialType === Official.TYPE_CLOSE_FRIEND_NEW_USER_IM_HIDE_MARK) return undefined;
  if (officialType !== Official.TYPE_CLOSE_FRIEND_NEW_USER_IM_SHOW_MARK) return newcomerAward;
  // A mark without award text gives `undefined`, which clears an earlier award.
  return extension.value?.imListAwardHtml?.value;
}

/** The chat after a message: it may be the latest one now, and unread. */
export function updateFromMessage(chat: ChatInfo, message: ChatMessage): ChatInfo {
  const { serverId, kind, sender, receiver } = message;
  // The same message again is not new: with 9 as the latest and 2 unread, 9 leaves 2, while an
  // unread 10 makes 3.
  const isNew = chat.serverMsgId < serverId;
  const isUnread = countsAsUnread(message) && serverId > chat.lastReadMsgId;
  const unreadCount = chat.unreadCount + Number(isNew && isUnread);
  const counted = {
    ...chat,
    unreadCount,
    atUnreadCount: unreadCount ? chat.atUnreadCount : 0,
    msgCount: chat.msgCount + 1,
    chattingType: chattingTypeAfter(chat, message),
  };
  // Equal ids must pass: `refreshChat` sets `serverMsgId` to the message's own id before calling,
  // and needs the preview rebuilt.
  if (serverId < chat.serverMsgId) return counted;

  const isMention = isNew && unreadCount > 0 && isGroupMessage(message) && mentionsMe(message);
  // In a group the receiver gives the title, not the member who wrote.
  const otherSide = isGroupMessage(message) || isMine(message) ? receiver : sender;
  return {
    ...counted,
    title: otherSide.name || chat.title,
    atUnreadCount: counted.atUnreadCount + Number(isMention),
    serverMsgId: serverId,
    payload: message.payload,
    companionTag: (isUnread && companionTags[message.payload.messageScene]) || chat.companionTag,
    lastText: lastMessageText(message.payload) || chat.lastText,
    newcomerAward: newcomerAwardAfter(chat, message),
    status: message.status,
    senderUid: sender.id,
    senderName: sender.name,
    msgTime: message.time,
    operateTime: message.time,
    // Nobody has to read their own.
    giftMsgServerMsgId: kind === 'imGiftMessage' && !isMine(message) ? serverId : chat.giftMsgServerMsgId,
  };
}
