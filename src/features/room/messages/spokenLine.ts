/*
 * Turns lines of the chat into plain words for those who hear it. spokenLine first asks said for a
 * person's own words and puts the name before them, then goes through the lines that the room
 * makes. Undefined means that there is nothing to say. NoticeCard takes its text from noticeText
 * too, so both ways of reading a notice agree.
 */
import { mentionPlainText } from '#core/mentions';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound, withoutMarkup } from '#l10n/serverText';
import type { ChatLine, Notice } from '../ground/message';

/**
 * There is no default on purpose of the type: with strict checks, a new kind of notice without a
 * case here fails to compile, as the function must return a string.
 */
export function noticeText(notice: Notice): string {
  switch (notice.about) {
    case 'chatClosed':
      return lookupMessage('channel_msg_forbid_chat');
    case 'chatOpened':
      return lookupMessage('channel_msg_open_chat');
    case 'silenced':
      return lookupMessage('group_notice_muted');
    case 'unsilenced':
      return lookupMessage('group_notice_unmuted');
    case 'picturesForbidden':
      return lookupMessage('channel_msg_can_not_send_image');
    case 'picturesAllowed':
      return lookupMessage('channel_msg_can_send_image');
    case 'publishingStopped':
      return lookupMessage('channel_publish_channel_screen_msg');
    case 'drawStarted':
      return lookupMessage('channel_msg_draw_start');
    case 'drawResult':
      // A position of zero or none at all takes the sentence for the host, and 3 takes the one
      // with the number.
      return notice.position ? lookupMessage('channel_msg_draw_result', { n: notice.position }) : lookupMessage('channel_msg_draw_host');
    case 'teammateAbsent':
      return lookupMessage('convene_channel_offline', { username: notice.nickname });
    case 'admin':
      // No nickname means that the reader is the one concerned. The test is for undefined alone,
      // so an empty nickname still gets the sentence about somebody else.
      return notice.nickname === undefined
        ? lookupMessage('channel_msg_you_be_set_admin')
        : lookupMessage('channel_msg_user_be_set_admin', { nickname: notice.nickname });
    case 'superAdmin':
      return notice.nickname === undefined
        ? lookupMessage('channel_msg_you_be_set_super_admin')
        : lookupMessage('channel_msg_user_be_set_super_admin', { nickname: notice.nickname });
  }
}

/**
 * Covers just the lines whose words belong to a sender. Undefined sends spokenLine on to its
 * second switch, so a kind handled here needs no case there.
 */
function said({ content }: ChatLine): string | undefined {
  switch (content.case) {
    case 'text':
    case 'atText':
      return mentionPlainText(content.value.message);
    case 'image':
      return lookupMessage('im_chat_list_image');
    case 'powerEmoji':
      return lookupMessage('im_chat_list_sticker');
    case 'gifEmoji':
      return lookupMessage('im_chat_list_gif_emoji');
    case 'localizableString':
      return formatIgnoringPound(content.value);
    case 'officialConveneText':
      return content.value.text;
    default:
      return undefined;
  }
}

/** What a new line says to who hears the chat: who it comes from, without what they wear, and the words. Some lines only invite to a tap. */
export function spokenLine(line: ChatLine): string | undefined {
  const { content, sender, state } = line;
  if (state) return undefined; // an own line is told when it has arrived
  const words = said(line);
  // A text "hi" from Ana becomes "Ana: hi", and without a nickname the words stand alone. Empty
  // words go on to the switch.
  if (words) return sender?.nickname ? `${sender.nickname}: ${words}` : words;
  switch (content.case) {
    case 'enter':
      return `${content.value.username} ${lookupMessage('channel_msg_list_enter_room')}`;
    case 'gift': {
      // This sender comes from the gift's value and hides the line's own sender within the case.
      const { sender, receivers, isToAll, count } = content.value;
      // Receivers Ben and Carl give "Ben, Carl", unless the gift went to all, when one phrase
      // replaces the names as in GiftCard.
      const to = isToAll ? lookupMessage('all_on_mic') : receivers.map(({ nickname }) => nickname).join(', ');
      return `${sender.nickname} ${lookupMessage('present_giving')} ${to} ${lookupMessage('present_tab_gift')} x${count}`;
    }
    case 'notice':
      return noticeText(content.value);
    case 'topic':
    case 'system':
      return content.value;
    case 'localizableHtmlString':
      return withoutMarkup(formatIgnoringPound(content.value));
    // Kinds without a case, such as the welcome, a newcomer or a lucky gift, stay silent.
    default:
      return undefined;
  }
}
