/*
 * Draws the lines that the room itself puts in the chat: who came in or was removed, notices, the
 * topic, the welcome, newcomers and singers. Each card gets its value from the chat line and,
 * where needed, the room, whose state it reads while drawing. WelcomeCard and NewcomerCard also
 * act on the room, one by loading the editor for the welcome, the other by sending a greeting
 * through room.chat. Texts of the room's people are set with dir="auto" or bdi, so a name or topic
 * in another script doesn't turn the sentence around it.
 */
import { mentionTag } from '#core/mentions';
import { currentUserId } from '#core/session';
import { phraseText } from '#features/people/phrases';
import { identityOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { JoinChannelType } from '#proto/channel/enums_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { GameFacts } from '../card/GameFacts';
import type { CardProps } from './MessageCard';
import { MessageBubble, MessageRow, PersonName, SenderLine } from './MessageRow';
import { MentionText } from './sentCards';
import { noticeText } from './spokenLine';

/** Somebody has come in. In rooms for a game it tells how they play. */
export function EnterCard({ room, value }: CardProps<'enter'>) {
  // The ways of coming in are ranked: a flash order wins over a followed companion, and the plain
  // sentence is left for the rest. With both set, the companion isn't named.
  const { uid, username, joinChannelType, followCompanion, gender, tagCollection, commentSummary } = value;
  // The tag collection may be missing, and then no identity is looked up and its row is left out.
  const identity = tagCollection && identityOfCard(tagCollection);
  const isQuick = joinChannelType === JoinChannelType.JOIN_CHANNEL_TYPE_FLASHORDER;
  // Outside the cinema kind, 72 pixels of the row's width stay free beside the bubble.
  const width = room.info.kind.value === 'cinema' ? 'max-w-full' : 'max-w-[calc(100%-72px)]';
  return (
    <MessageBubble class={`flex ${width} flex-wrap items-center gap-1 p-2 text-white/80 text-xs`} of={{ uid, name: username }}>
      {isQuick ? (
        <SenderLine room={room} sender={{ uid, nickname: username, gender }} class="font-semibold text-accent-bright text-xs" />
      ) : (
        <PersonName uid={uid} name={username} />
      )}
      {isQuick ? (
        <span class="font-semibold text-white">{lookupMessage('channel_enter_msg_from_flash_order')}</span>
      ) : followCompanion ? (
        <>
          {lookupMessage('channel_msg_item_follow_enter_follow')}
          <PersonName uid={followCompanion.followUid} name={followCompanion.nickname} />
          {lookupMessage('channel_msg_item_follow_enter_enter_room')}
        </>
      ) : (
        lookupMessage('channel_msg_list_enter_room')
      )}
      <GameFacts game={tagCollection} class="basis-full" />
      {identity?.textInput?.value && (
        <span dir="auto" data-copy class="basis-full truncate text-white">
          {identity.localizedName}: {identity.textInput.value}
        </span>
      )}
      {commentSummary?.summary[0] && <LikedFor {...commentSummary.summary[0]} />}
    </MessageBubble>
  );
}

/** What others have said of somebody most often. */
function LikedFor({ commentId, counter }: { commentId: string; counter: bigint }) {
  // The phrase is looked up by its id, and an id without a text draws no chip, so a bare thumb
  // with a number can't appear.
  const text = phraseText(commentId);
  // The counter is a bigint, hence 1n and String. A counter of 1n gives false, which draws
  // nothing, and 5n puts a 5 after the phrase.
  return text ? (
    <span class="rounded-full bg-white/10 px-2 py-0.5 text-white">
      👍 {text} {counter > 1n && String(counter)}
    </span>
  ) : null;
}

/**
 * Either person may be missing from the message. Their name is then left blank, and the sentence
 * is still shown.
 */
export const KickCard = ({ value: { opUserInfo, userInfo } }: CardProps<'kick'>) => (
  <MessageBubble class="max-w-[72%] p-2 text-white text-xs">
    {lookupMessage('channel_msg_user_be_kick_out', {
      opNickname: opUserInfo?.nickname ?? '',
      targetNickname: userInfo?.nickname ?? '',
    })}
  </MessageBubble>
);

/**
 * The words come from noticeText, which spokenLine uses too, so what is seen and what is read
 * aloud stay the same.
 */
export const NoticeCard = ({ value }: CardProps<'notice'>) => (
  <MessageBubble class="max-w-[72%] px-3 py-2 text-white/80 text-xs">{noticeText(value)}</MessageBubble>
);

export const SystemCard = ({ value }: CardProps<'system'>) => <p class="text-white/80 text-xs">{value}</p>;

export const TopicCard = ({ value }: CardProps<'topic'>) => (
  <MessageBubble class="flex max-w-[72%] flex-col gap-1 p-2 text-gold text-xs">
    <span>{lookupMessage('channel_topic_notice_title')}</span>
    <span dir="auto" class="w-fit whitespace-pre-wrap break-words">
      {value}
    </span>
  </MessageBubble>
);

/** The room's welcome: those who look after it can change it, guests are greeted by the owner. */
export function WelcomeCard({ room }: CardProps<'welcome'>) {
  const { info, roles } = room;
  // An empty welcome counts as none, so the default text stands in for it.
  const text = info.welcome.value || lookupMessage('channel_msg_default_welcome');
  const isManager = roles.isManager.value;
  // All three conditions are needed for the owner's greeting: the reader doesn't manage the room,
  // the room has greetings, and its owner is known. Otherwise the plain bubble below is drawn,
  // with the button for editing only for managers.
  if (!isManager && info.has('greeting') && info.owner.value) {
    const { uid, nickname, gender } = info.owner.value;
    // Drawn like a message from the owner, although it is put together here. The tag for the
    // reader's own name goes in front of the text, and MentionText turns it into a name that can
    // be tapped.
    return (
      <MessageRow room={room} sender={{ uid, nickname, gender }} role={ChannelAdminRole.OWNER}>
        <MentionText text={`${mentionTag(currentUserId.value, room.chat.myName)} ${text}`} />
      </MessageRow>
    );
  }
  return (
    <MessageBubble class="flex max-w-[72%] flex-col gap-1 p-3 text-xs">
      <span dir="auto" class="w-fit whitespace-pre-wrap wrap-anywhere text-gold">
        {text}
      </span>
      {isManager && (
        <button
          type="button"
          class="pressable touch-target text-start text-2xs text-white/80"
          onClick={() => void import('../tools/roomTexts').then(({ editWelcome }) => editWelcome(room))}
        >
          {lookupMessage('channel_click_enter_to_edit_welcome')}
        </button>
      )}
    </MessageBubble>
  );
}

/**
 * Kept as literal keys so that lookupMessage can check them. A key may be added or removed freely,
 * as NewcomerCard goes by the length, but the list must not become empty.
 */
const greetings = [
  'new_user_welcome_channel_at_msg_1',
  'new_user_welcome_channel_at_msg_2',
  'new_user_welcome_channel_at_msg_3',
  'new_user_welcome_channel_at_msg_4',
] as const;

/** Somebody is in a room for the first time: everybody can greet them once. */
export function NewcomerCard({ room, value: { uid, nickname } }: CardProps<'newcomer'>) {
  // Who has been greeted is kept in the room's chat and not in this card, so the button stays
  // disabled when the card is drawn anew, and on any other card for the same uid.
  const isGreeted = room.chat.greeted.value.has(uid);
  const greet = () => {
    // Math.random stays below 1, so the index stays inside the list: 0.74 times 4 is 2.96, which
    // gives index 2, the third greeting. That is why the result can't be undefined.
    const greeting = greetings[Math.floor(Math.random() * greetings.length)]!;
    room.chat.greet(uid, nickname, lookupMessage(greeting)).catch(showRequestError);
  };
  return (
    <div class="max-w-[72%] rounded-card-small bg-linear-to-r from-[#C062F44D] to-[#474FF64D] p-3 rtl:bg-linear-to-l">
      <SenderLine room={room} sender={{ uid, nickname }} class="font-semibold text-accent-bright text-xs" />
      <div class="mt-1 flex items-center gap-2">
        <p class="line-clamp-6 flex-1 text-white text-xs">{lookupMessage('new_user_welcome_channel_msg_content')}</p>
        <button
          type="button"
          disabled={isGreeted}
          class="pressable touch-target min-h-8.5 w-19.5 shrink-0 rounded-full bg-festive px-1 font-semibold text-white text-xs"
          onClick={greet}
        >
          {lookupMessage('new_user_welcome_channel_msg_button')}
        </button>
      </div>
    </div>
  );
}

/** Somebody has chosen a song. */
export const SingerCard = ({ room, value }: CardProps<'singer'>) =>
  value.uid === currentUserId.value ? (
    <p class="text-white/80 text-xs">{lookupMessage('channel_ktv_msg_me_add_song')}</p>
  ) : (
    <MessageBubble class="max-w-[72%] p-2 text-white text-xs">
      <SenderLine room={room} sender={value} class="text-accent-bright" />
      {lookupMessage('channel_ktv_msg_other_add_song')}
    </MessageBubble>
  );

/** Somebody likes how another sings. */
export const SingLikeCard = ({ value: { sender, receiver } }: CardProps<'singLike'>) => (
  <MessageBubble class="max-w-[72%] p-2 text-white text-xs">
    <bdi class="text-accent-bright">{sender}</bdi> {lookupMessage('channel_msg_sing_like')} <bdi class="text-accent-bright">{receiver}</bdi>{' '}
    <Picture name="assets/channel/img_18_like.webp" class="inline-block size-4.5 align-middle" />
  </MessageBubble>
);
