/*
 * Draws the chat messages by which people get together for a game: links, codes, ids, answers to a
 * booking, comments and calls for players. The cards get the room, the message line or the decoded
 * value as they need, and keep no state of their own; what can change is read from signals of the
 * room and the session. Cards that speak for a sender sit in a MessageRow, while booking answers
 * and comments share PersonalNote, which puts a face beside the sentence. Taps lead out to pages,
 * the clipboard, the calendar or a seat, and requests that fail there are mostly handed to
 * showRequestError.
 */
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { phraseText } from '#features/people/phrases';
import { openLink } from '#features/web';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { GameType } from '#proto/channel/joining_pb';
import type { Gender } from '#proto/core/enums_pb';
import { showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { isInCalendar, keepInCalendar, roundName } from '../booking/calendar';
import { timeOf } from '../booking/times';
import { BotName } from '../bot/BotCard';
import { isFoundByName } from '../gameBar/outsideGame';
import { recommendBall } from '../guides/ball';
import { holdMic } from '../seats/holdMic';
import { personMark } from './gestures';
import type { CardProps } from './MessageCard';
import { MessageBubble, MessageRow, ringOf } from './MessageRow';

// What people tell each other to find together in a game outside the app.

/** Leads into a game outside the app, to the sender's team. */
export function TeamLinkCard({ room, line, value }: CardProps<'teamLink'>) {
  // The link is looked at when the button is tapped, not when the card is drawn: with an empty
  // link the card still appears, but the tap opens nothing.
  const { teamLink, imageUrl } = value;
  return (
    <MessageRow room={room} sender={line.sender} role={line.role}>
      <div
        class="mt-1.5 flex max-w-47 flex-col items-start gap-1 rounded-chip border bg-center bg-cover px-3 py-2 text-white"
        style={frameOf(value, '#FFC800CC')}
      >
        <NetworkImageView address={imageUrl} class="h-12 w-full" />
        <p class="font-semibold text-xs">{lookupMessage('channel_msg_team_link_desc')}</p>
        <button
          type="button"
          class="pressable touch-target mt-1 flex min-h-6 w-full items-center justify-center gap-0.5 rounded-full bg-[#FCBB02] font-semibold text-on-accent text-xs"
          onClick={() => teamLink && void openPage('web3rd', { url: teamLink })}
        >
          {lookupMessage('join_group')}
          <Picture name="assets/channel/general_arrows_right_1.webp" class="size-4" />
        </button>
      </div>
    </MessageRow>
  );
}

/** The code of a team, to be typed into its game. */
export function TeamCodeCard({ room, line, value }: CardProps<'teamCode'>) {
  // One game speaks of a room code, the others of a team code. The flag picks the label and also
  // the message after copying; for the other games `copied` is passed as undefined, so that the
  // default of TextToCopy takes over.
  const isRoomCode = room.info.game.value === GameType.GAME_STUMBLE_GUYS;
  return (
    <MessageRow room={room} sender={line.sender} role={line.role}>
      <div
        class="mt-1.5 flex h-14 w-fit max-w-56 items-center gap-2 rounded-chip border bg-center bg-cover p-2 text-white"
        style={frameOf(value, '#FFB700')}
      >
        <NetworkImageView address={value.imageUrl} class="size-9 shrink-0 rounded-chip" />
        <div class="flex min-w-0 flex-col gap-1">
          <b class="truncate font-semibold text-xs">
            {lookupMessage(isRoomCode ? 'room_code_for_msg' : 'team_game_team_code_title_for_msg')}
          </b>
          <TextToCopy text={value.copyString} copied={isRoomCode ? 'room_id_copy_success' : undefined} class="max-w-22 text-2xs" />
        </div>
      </div>
    </MessageRow>
  );
}

/** What the sender is called in the room's game. */
export const GameIdCard = ({ room, line, value: { copyString } }: CardProps<'gameId'>) => (
  <MessageRow room={room} sender={line.sender} role={line.role}>
    <div class="mt-1.5 flex max-w-47 flex-wrap items-center gap-0.5 text-white text-xs">
      {lookupMessage(isFoundByName(room.info.game.value) ? 'team_game_game_nike_name_show_for_msg' : 'team_game_game_id_show_for_msg')}
      <TextToCopy
        text={copyString}
        class="font-semibold text-accent-bright"
        onCopied={() => line.sender?.uid !== currentUserId.peek() && recommendBall(room)}
      />
    </div>
  </MessageRow>
);

/**
 * What a piece of copyable text needs. The code card and the id card both use it, each with its
 * own look and its own message.
 */
interface TextToCopyProps {
  /**
   * Both shown and copied. The button may cut it short with an ellipsis, but the clipboard gets
   * the whole string.
   */
  text: string;
  /**
   * Key of the message that goes to copyToClipboard together with the text. Left out or undefined,
   * it becomes the one about a game id.
   */
  copied?: PlainMessageKey;
  /**
   * Runs after the promise of copyToClipboard is fulfilled, and not if it rejects. GameIdCard uses
   * it to recommend the ball, except when the person copies the id from their own message.
   */
  onCopied?: () => unknown;
  class?: string;
}

/**
 * The text and its icon form one button, so a tap on either copies. `class` is a reserved word and
 * can't be a variable, hence the renaming to `className`; its empty default keeps "undefined" out
 * of the class attribute.
 */
const TextToCopy = ({ text, copied = 'team_game_game_id_copy_success', onCopied, class: className = '' }: TextToCopyProps) => (
  <button
    type="button"
    class={`pressable touch-target flex min-w-0 items-center gap-0.5 ${className}`}
    onClick={() => void copyToClipboard(text, copied).then(onCopied)}
  >
    <span class="truncate">{text}</span>
    <Picture name="assets/channel/ic_16_copy_primary_color.webp" class="size-4 shrink-0" />
  </button>
);

/**
 * Who says something and what they say, for PersonalNote.
 */
interface SaidBy {
  /**
   * Just the three fields that the note draws, so that both the answer to a booking and the sender
   * of a message line fit without conversion. The gender decides the ring around the face.
   */
  person: { uid: bigint; nickname: string; gender: Gender };
  /**
   * The sentence itself, and below it whatever belongs to it, such as the calendar button of a
   * booking.
   */
  children: ComponentChildren;
}

/** A sentence about playing together, with the face of whom it comes from. */
const PersonalNote = ({ person: { uid, nickname, gender }, children }: SaidBy) => (
  <MessageBubble class="flex max-w-71 gap-1 p-2 text-gold text-xs">
    <button type="button" aria-label={nickname} class="pressable flex shrink-0 self-start" {...personMark(uid, nickname)}>
      <AvatarImage uid={uid} size={24} class={`rounded-full border ${ringOf(gender)}`} />
    </button>
    <span dir="auto" class="mt-0.75 min-w-0 break-words">
      {children}
    </span>
  </MessageBubble>
);

/** Whether somebody comes to play at the time that was proposed. Who proposed it can put it into their calendar. */
export function BookingCard({ room, value }: CardProps<'gangupBooking'>) {
  // `step` holds one of several cases with its own value, and `senderUid` is compared with the
  // current user further down: the calendar button appears only to that user, and only after an
  // "accept".
  const { step, senderUid } = value;
  // Other steps, and a step that isn't set, draw nothing. The check also narrows the type: below
  // it `step.value` is known to be a person, and the message key can only end in "accept" or
  // "reject".
  if (step.case !== 'accept' && step.case !== 'reject') return null;
  // The name of whoever answered, which is the same person whose face PersonalNote shows.
  const { nickname } = step.value;
  // Worked out once, so that the check for the calendar, the entry that the tap makes and the name
  // on the button all speak of the same time.
  const time = timeOf(value);
  return (
    <PersonalNote person={step.value}>
      {lookupMessage(`channel_msg_gang_up_booking_${step.case}`, { nickname })}
      {step.case === 'accept' && senderUid === currentUserId.value && (
        <button
          type="button"
          disabled={isInCalendar(time)}
          class="pressable touch-target mt-1.5 flex items-center gap-1 rounded-full bg-gold/15 px-2.5 py-1 font-semibold"
          onClick={() => keepInCalendar(time, room.id)}
        >
          <Picture
            name={isInCalendar(time) ? 'assets/channel/invite_has_done.webp' : 'assets/channel/ic_channel_gang_up_booking_alarm.webp'}
            class="size-4"
          />
          {roundName(time)}
        </button>
      )}
    </PersonalNote>
  );
}

/** What somebody says of those they played with. */
export const CommentCard = ({ line, value: { message } }: CardProps<'playmateComment'>) =>
  line.sender ? <PersonalNote person={line.sender}>{message.replace(/#(\w+)/g, (_, id) => phraseText(id) ?? id)}</PersonalNote> : null;

/** Asks the person to praise those they have played with. */
export const PraiseCard = ({ room }: CardProps<'praise'>) => (
  <button
    type="button"
    class="pressable flex max-w-[calc(100%-60px)] items-center gap-2 rounded-lg bg-linear-to-r from-[#3A89FF] to-[#54C1FF] py-1 ps-1 pe-3 text-start font-semibold text-white text-xs rtl:bg-linear-to-l"
    onClick={() => room.praise.open().catch(showRequestError)}
  >
    <Picture name="assets/channel/img_like.webp" class="size-12 shrink-0" />
    <span class="min-w-0 flex-1">{lookupMessage('comment_channel_message_button')}</span>
    <span class="grid h-7 shrink-0 place-items-center rounded-full bg-[#E9FE6B] px-4 text-deep">
      {lookupMessage('comment_channel_message_button_text')}
    </span>
  </button>
);

/** The room looks for players: who only listens can take a seat with a tap. */
export const PlayerCallCard = ({ room, line, value: { text } }: CardProps<'officialConveneText'>) => (
  <MessageRow room={room} sender={line.sender} role={line.role}>
    <p dir="auto" class="text-white text-xs">
      {text}
    </p>
    {!room.seats.mine.value && (
      <button
        type="button"
        class="pressable touch-target mt-1.5 rounded-full bg-accent-bright px-3 py-1.25 font-bold text-on-accent text-xs"
        onClick={() => holdMic(room).catch(showRequestError)}
      >
        {lookupMessage('join_group')}
      </button>
    )}
  </MessageRow>
);

/** What the service proposes to teams once a week. */
export const WeeklyCard = ({ value: { localizableString, link } }: CardProps<'gangupWeekly'>) => (
  <MessageBubble class="flex max-w-61 flex-col items-start gap-1 p-2 text-xs">
    <BotName />
    <span class="text-gold">{formatIgnoringPound(localizableString)}</span>
    <button
      type="button"
      class="pressable touch-target mt-1 rounded-full bg-accent-bright px-3 py-1.25 font-bold text-on-accent"
      onClick={() => openLink(link).catch(showRequestError)}
    >
      {lookupMessage('join_group')}
    </button>
  </MessageBubble>
);

/** The background and the border that the service wishes for a card. */
const frameOf = ({ bgBorderColor, bgImageUrl }: { bgBorderColor: string; bgImageUrl: string }, otherwise: string) => ({
  borderColor: cssColour(bgBorderColor) || otherwise,
  backgroundImage: bgImageUrl && `url(${CSS.escape(bgImageUrl)})`,
});

/** From "#AARRGGBB", as the service writes colours. */
function cssColour(text: string): string {
  // CSS wants the alpha at the end, the service puts it first: "#CCFFC800" splits into alpha "CC"
  // and rest "FFC800", and becomes "#FFC800CC". When nothing matches, `?? []` lets both parts fall
  // back to empty strings instead of failing on null.
  const [, alpha = '', rest = ''] = /^#([\da-f]{2})([\da-f]{6})$/i.exec(text) ?? [];
  // Anything but eight hex digits after the "#" gives an empty string: "#FFC800" has only six and
  // doesn't match. frameOf relies on that, since its `||` then takes the colour that the card
  // itself brings.
  return rest && `#${rest}${alpha}`;
}
