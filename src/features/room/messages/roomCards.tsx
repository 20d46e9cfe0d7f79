import type { ComponentChildren } from 'preact';
import { mentionTag } from '#core/mentions';
import type { PkSide } from '#core/pkSides';
import { currentUserId } from '#core/session';
import { phraseText } from '#features/people/phrases';
import { identityOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { JoinChannelType } from '#proto/channel/enums_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { formatCharm } from '#ui/tell/compactNumber';
import { openBattlePage } from '../battle/openBattlePage';
import { GameFacts } from '../card/GameFacts';
import { teamName } from '../pk/PkBoard';
import type { CardProps } from './MessageCard';
import { Face, MessageBubble, MessageRow, PersonName, SenderLine } from './MessageRow';
import type { Notice } from './message';
import { MentionText } from './sentCards';

/** Somebody has come in. In rooms for a game it tells how they play. */
export function EnterCard({ room, value }: CardProps<'enter'>) {
  const { uid, username, joinChannelType, followCompanion, gender, tagCollection, commentSummary } = value;
  const identity = tagCollection && identityOfCard(tagCollection);
  const isQuick = joinChannelType === JoinChannelType.JOIN_CHANNEL_TYPE_FLASHORDER;
  const width = room.info.kind.value === 'cinema' ? 'max-w-full' : 'max-w-[calc(100%-72px)]';
  return (
    <MessageBubble class={`flex ${width} flex-wrap items-center gap-1 p-2 text-white/50 text-xs`} of={{ uid, name: username }}>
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
  const text = phraseText(commentId);
  return text ? (
    <span class="rounded-full bg-white/10 px-2 py-0.5 text-white">
      👍 {text} {counter > 1n && String(counter)}
    </span>
  ) : null;
}

export const KickCard = ({ value: { opUserInfo, userInfo } }: CardProps<'kick'>) => (
  <MessageBubble class="max-w-[72%] p-2 text-white text-xs">
    {lookupMessage('channel_msg_user_be_kick_out', {
      opNickname: opUserInfo?.nickname ?? '',
      targetNickname: userInfo?.nickname ?? '',
    })}
  </MessageBubble>
);

function noticeText(notice: Notice): string {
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
      return notice.position ? lookupMessage('channel_msg_draw_result', { n: notice.position }) : lookupMessage('channel_msg_draw_host');
    case 'teammateAbsent':
      return lookupMessage('convene_channel_offline', { username: notice.nickname });
    case 'admin':
      return notice.nickname === undefined
        ? lookupMessage('channel_msg_you_be_set_admin')
        : lookupMessage('channel_msg_user_be_set_admin', { nickname: notice.nickname });
    case 'superAdmin':
      return notice.nickname === undefined
        ? lookupMessage('channel_msg_you_be_set_super_admin')
        : lookupMessage('channel_msg_user_be_set_super_admin', { nickname: notice.nickname });
  }
}

export const NoticeCard = ({ value }: CardProps<'notice'>) => (
  <MessageBubble class="max-w-[72%] px-3 py-2 text-white/54 text-xs">{noticeText(value)}</MessageBubble>
);

/** How the game of the room's tournament team stands */
export const ChampionshipCard = ({ value: { text, hasGuide } }: CardProps<'championship'>) => (
  <MessageBubble class="flex max-w-[72%] flex-col items-start gap-2 p-2 text-gold text-xs">
    {text}
    {hasGuide && (
      <button
        type="button"
        class="pressable touch-target font-semibold text-link"
        onClick={async () => (await import('#features/championship/guide')).showGuide()}
      >
        {lookupMessage('championship_channel_beginner_guide')}
      </button>
    )}
  </MessageBubble>
);

/** Opponents in the tournament want to know how they find the team in the game. */
export const IdWantedCard = ({ room, value: { sender, content } }: CardProps<'idWanted'>) => (
  <div class="flex w-70 max-w-full flex-col gap-1 rounded-card-small border border-[#147C83]/50 bg-linear-to-b from-[#08252E] to-[#104551] p-3 text-white text-xs">
    <span class="flex items-center gap-1">
      <Face uid={sender?.uid ?? 0n} gender={sender?.gender} kind="user" class="shrink-0" />
      <PersonName uid={sender?.uid ?? 0n} name={sender?.nickname ?? ''} />
    </span>
    {formatIgnoringPound(content)}
    <button
      type="button"
      class="pressable touch-target self-end rounded-full bg-accent px-3 py-1 font-semibold text-on-accent"
      onClick={async () => (await import('../gameBar/tellCode')).tellCode(room, 'identity')}
    >
      {lookupMessage('championship_remind_message_button')}
    </button>
  </div>
);

export const SystemCard = ({ value }: CardProps<'system'>) => <p class="text-white/54 text-xs">{value}</p>;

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
  const text = info.welcome.value || lookupMessage('channel_msg_default_welcome');
  const isManager = roles.isManager.value;
  if (!isManager && info.has('greeting') && info.owner.value) {
    const { uid, nickname, gender } = info.owner.value;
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
          class="pressable touch-target text-start text-2xs text-white/54"
          onClick={() => void import('../tools/roomTexts').then(({ editWelcome }) => editWelcome(room))}
        >
          {lookupMessage('channel_click_enter_to_edit_welcome')}
        </button>
      )}
    </MessageBubble>
  );
}

const greetings = [
  'new_user_welcome_channel_at_msg_1',
  'new_user_welcome_channel_at_msg_2',
  'new_user_welcome_channel_at_msg_3',
  'new_user_welcome_channel_at_msg_4',
] as const;

/** Somebody is in a room for the first time: everybody can greet them once. */
export function NewcomerCard({ room, value: { uid, nickname } }: CardProps<'newcomer'>) {
  const isGreeted = room.chat.greeted.value.has(uid);
  const greet = () => {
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

const teamColours: Record<PkSide, string> = { left: 'text-team-blue', right: 'text-team-red' };

/** How a PK has ended; a tap shows more. */
const ResultCard = ({ onTap, children }: { onTap: () => unknown; children: ComponentChildren }) => (
  <button
    type="button"
    class="pressable relative flex min-h-20.5 w-72 items-center overflow-hidden rounded-card-small p-2 text-start text-white/80 text-xs"
    onClick={() => void onTap()}
  >
    <Picture name="assets/channel/in_channel_pk_result_msg_bg.webp" fit="cover" class="absolute inset-0 size-full" />
    <span class="relative min-w-0 flex-1">
      <b class="block font-semibold text-sm">{lookupMessage('in_channel_pk_result_screen_msg_title')}</b>
      {children}
    </span>
    <Picture name="assets/channel/in_channel_pk_result_msg_ic.png" class="relative size-16 shrink-0" />
  </button>
);

export function PkResultCard({ room, value: { id, winner } }: CardProps<'pkResult'>) {
  const name = winner && teamName(winner);
  const [before, after] = name ? lookupMessage('in_channel_pk_result_screen_msg_content_has_winner', { teamName: name }).split(name) : [];
  return (
    <ResultCard onTap={() => import('../pk/PkResult').then(({ showPkResult }) => showPkResult(room, id))}>
      {winner ? (
        <>
          {before}
          <b class={`font-semibold ${teamColours[winner]}`}>{name}</b>
          {after}
        </>
      ) : (
        lookupMessage('in_channel_pk_result_screen_msg_content_draw')
      )}
    </ResultCard>
  );
}

/** How the room has done against another one. */
export function BattleResultCard({ room, value: { fromChannel, toChannel } }: CardProps<'battleResult'>) {
  const [own, other] = fromChannel?.channelId === room.id ? [fromChannel, toChannel] : [toChannel, fromChannel];
  const lead = (own?.score ?? 0n) - (other?.score ?? 0n);
  const outcome = lead > 0n ? 'cross_room_pk_victory' : lead < 0n ? 'cross_room_pk_fail' : 'cross_room_pk_draw';
  return (
    <ResultCard onTap={openBattlePage}>
      <b class="block font-semibold">{lookupMessage(outcome)}</b>
      {/* Each apart, so that the other room's points stand beside its name in every direction */}
      <span class="flex gap-1 whitespace-nowrap">
        <bdi>{formatCharm(own?.score ?? 0n)}</bdi>:<bdi>{formatCharm(other?.score ?? 0n)}</bdi>
        <bdi class="truncate">{other?.channelName}</bdi>
      </span>
    </ResultCard>
  );
}

/** Somebody has chosen a song. */
export const SingerCard = ({ room, value }: CardProps<'singer'>) =>
  value.uid === currentUserId.value ? (
    <p class="text-white/54 text-xs">{lookupMessage('channel_ktv_msg_me_add_song')}</p>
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
