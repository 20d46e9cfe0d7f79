/*
 * Reduces a payload to one line of text by switching on its content case. Some cases give text
 * carried in the payload, others a fixed localized label, and a few a mix of both. Replies and
 * messages with a link call the same function again on the payload inside them. It keeps no state,
 * but the localized parts depend on what `lookupMessage` returns at the time.
 */
import { lookupMessage } from '#l10n';
import { formatIgnoringPound, withoutMarkup } from '#l10n/serverText';
import { CallType, Emoji } from '#proto/messenger/basic_contents_pb';
import type { Payload } from '#proto/messenger/message_pb';
import type { OfficialChatMessage } from '#proto/messenger/notices_pb';
import { orderTexts } from './orderTexts';

/**
 * For types 11 and 12 `detailMessage` wins over the body; when it is empty, they fall through to
 * the body like other types. Only the body has its markup removed, and an empty one gives an empty
 * line.
 */
function officialText({ officialType, body }: OfficialChatMessage, payload: Payload): string {
  const isCall = officialType === 11 || officialType === 12;
  if (isCall && payload.detailMessage) return formatIgnoringPound(payload.detailMessage);
  return body.value ? withoutMarkup(formatIgnoringPound(body.value)) : '';
}

/** What a message says in one line, whoever wrote it. Names stand in it as they do in the message: `parseMentions` finds them. */
export function lastMessageText(payload: Payload): string {
  const { content } = payload;
  switch (content.case) {
    case 'textMessage':
    case 'atMessage':
      return content.value.content;
    case 'imageMessage':
      return lookupMessage('im_chat_list_image');
    case 'audioMessage':
      return lookupMessage('im_chat_list_voice');
    case 'videoMessage':
      return lookupMessage('im_chat_list_video');
    case 'imageText':
      return formatIgnoringPound(content.value.localizableTitle) || content.value.title;
    case 'localizableMessage':
      return formatIgnoringPound(content.value);
    case 'newFollowerMessage':
      return formatIgnoringPound(content.value.localizableContent);
    case 'gameInviteMessage':
      return content.value.gameInviteStr;
    case 'groupGameInviteMessage':
      return `[${lookupMessage('channel_game_invite_im_team_up')}] ${content.value.tabName}`;
    case 'channelShareMessage':
      return content.value.channelName;
    case 'commonShareMessage':
      return content.value.content;
    case 'closeFriendInvitationMessage':
      return lookupMessage('close_friend_im_msg_item');
    case 'question':
      return lookupMessage('im_interaction_message_prefix', { content: ` ${formatIgnoringPound(content.value.message)}` });
    case 'localizableHtmlMessage':
      return formatIgnoringPound(payload.detailMessage) || lookupMessage('im_link');
    case 'powerEmoji':
      return lookupMessage(
        content.value.emojiType === Emoji.EMOJI_LOTTIE_INTIMACY ? 'im_chat_list_emoji_lottie_intimacy' : 'im_chat_list_sticker',
      );
    case 'accompanyOrderSystemMessage':
      // An unset or zero status has no order text to pick, so it gets the general label.
      return content.value.accompanyOrderStatus ? orderTexts(content.value).title : lookupMessage('ladder_play_with_order_message');
    case 'championGameInvite':
      return formatIgnoringPound(content.value.seasonName);
    case 'championTeamApply':
      return formatIgnoringPound(content.value.title) || lookupMessage('championship_application_message_default_content');
    case 'championMatch':
      return lookupMessage('championship_match_message_subtitle');
    case 'replyMessage': {
      // Only plain text and mentions are repeated, so the call goes one level deep: an answer "ok"
      // gives "ok", while a picture or a missing answer gives the unsupported label.
      const answer = content.value.replyPayload;
      const isText = answer?.content.case === 'textMessage' || answer?.content.case === 'atMessage';
      return isText ? lastMessageText(answer) : lookupMessage('im_not_support_message_simple');
    }
    case 'officialChatMessage':
      return officialText(content.value, payload);
    case 'linkContentMessage':
      // The inner payload may be of any kind. A missing one, or one that yields an empty line, is
      // filtered out, so no trailing space follows the label.
      return [lookupMessage('im_link'), content.value.originMsgPayload && lastMessageText(content.value.originMsgPayload)]
        .filter(Boolean)
        .join(' ');
    case 'tapWantedMessage':
      return content.value.separateText;
    case 'imageTextV2':
      return `[${formatIgnoringPound(content.value.localizableContent)}]`;
    case 'gifEmojiMessage':
      return lookupMessage('im_chat_list_gif_emoji');
    case 'gameTagMessage':
      return lookupMessage('im_chat_list_game_card');
    case 'callRecord': {
      // A record without `sender` compares as undefined and so takes the voice title.
      const isVideo = content.value.sender?.callType === CallType.CALL_TYPE_VIDEO;
      return `[${lookupMessage(isVideo ? 'call_video' : 'home_paid_voice_call_entrance_title')}]`;
    }
    case 'ovoChat':
      return formatIgnoringPound(content.value.text);
    // Protobuf leaves the case undefined when no content field it knows was set, as with a kind
    // newer than this schema.
    case undefined:
      return lookupMessage('im_not_support_message_simple');
    // Known kinds without a line of their own, such as `delete` and `updateMessages`, give an
    // empty string rather than the unsupported label.
    default:
      return '';
  }
}
