import type { Signal } from '@preact/signals';
import type { PkSide } from '#core/pkSides';
import type { ChampionSendGameIDRemind, ChannelGameCard } from '#proto/channel/activities_pb';
import type { ChannelImMessage } from '#proto/channel/chat_pb';
import type { ChannelOnlineEvent_Enter, ChannelOnlineEvent_Kick } from '#proto/channel/presence_pb';
import type { ChannelImMessageNotify } from '#proto/channel/room_events_pb';
import type { Sender } from '#proto/channel/sender_pb';
import { ChannelAdminRole, type Gender } from '#proto/core/enums_pb';
import type { DecorationInfo } from '#proto/decoration/decoration_pb';
import type { PkInfo } from '#proto/topic_channel/pk_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';

export interface BotPerson {
  uid: bigint;
  nickname: string;
}

/** What the bot says: that there is a place in the team, where else one is, whom the person could follow, or which friends could come. */
export type BotAdvice =
  | { about: 'join' }
  | { about: 'teams'; teams: readonly TopicChannelItem[] }
  | { about: 'follow'; people: readonly BotPerson[] }
  | { about: 'invite'; people: readonly BotPerson[]; invited: Signal<ReadonlySet<bigint>> };

/** What the service announces about the room itself. */
export type Notice =
  | { about: 'chatClosed' | 'chatOpened' | 'picturesForbidden' | 'picturesAllowed' | 'drawStarted' | 'publishingStopped' }
  | { about: 'silenced' | 'unsilenced' }
  | { about: 'admin' | 'superAdmin'; nickname?: string }
  | { about: 'drawResult'; position: number }
  | { about: 'teammateAbsent'; nickname: string };

/** Gifts from one person to others, each of whom gets so many. */
interface GiftsGiven {
  sender: { uid: bigint; nickname: string; gender?: Gender; isNew?: boolean };
  /** What the sender wears beside their name */
  medals: readonly DecorationInfo[];
  receivers: readonly { uid: bigint; nickname: string }[];
  /** Everybody else on a seat got some. */
  isToAll: boolean;
  picture: string;
  count: number;
}

/** One lucky gift to one person. Its repetitions within a batch are counted on the same line. */
export interface LuckyGift {
  batch: string;
  sender: { uid: bigint; nickname: string };
  receiver: { uid: bigint; nickname: string };
  gift: { id: bigint; picture: string };
  count: number;
  rewardTimes: number;
}

/** What stands in a line: something that a person sent, or that the app itself puts there. */
export type MessageContent =
  | Exclude<ChannelImMessage['content'], { case: 'flyText' | 'localizableHtmlStringV2' | undefined }>
  | { case: 'enter'; value: ChannelOnlineEvent_Enter }
  | { case: 'kick'; value: ChannelOnlineEvent_Kick }
  | { case: 'notice'; value: Notice }
  | { case: 'system'; value: string }
  | { case: 'topic'; value: string }
  | { case: 'gift'; value: GiftsGiven }
  | { case: 'luckyGift'; value: LuckyGift }
  | { case: 'pkResult'; value: { id: bigint; winner?: PkSide } }
  | { case: 'battleResult'; value: PkInfo }
  | { case: 'singer'; value: { uid: bigint; nickname: string } }
  | { case: 'singLike'; value: { sender: string; receiver: string } }
  | { case: 'newcomer'; value: { uid: bigint; nickname: string } }
  | { case: 'bot'; value: BotAdvice }
  | { case: 'championship'; value: { text: string; hasGuide: boolean } }
  | { case: 'idWanted'; value: ChampionSendGameIDRemind }
  | { case: 'gameCard'; value: ChannelGameCard }
  | { case: 'welcome' | 'vipNotice' | 'customerSeat' | 'praise' | 'publish' | 'tutorial' | 'strength' | 'unknown'; value?: undefined };

export interface ChannelMessage {
  readonly content: MessageContent;
  readonly sender?: Sender;
  /** Its number in the room, by which it can be deleted. What the app itself puts there has none. */
  readonly seq?: bigint;
  /** The sender's role when they wrote it. */
  readonly role?: ChannelAdminRole;
  /** Given by the sending app, which recognises its own message by them when the service sends it to everybody. */
  readonly clientId?: bigint;
  readonly checksum?: Uint8Array;
  /** Only for own messages that the service has not confirmed. */
  readonly state?: 'sending' | 'failed';
}

/** A line of the chat as the list keeps it: the key stays when its content changes. */
export interface ChatLine extends ChannelMessage {
  readonly key: number;
}

/** These have no card in the chat. */
const cardless: readonly MessageContent['case'][] = ['micSticker', 'micEmoji', 'conveneText', 'genericMicEmoji'];

function contentOf(content: ChannelImMessage['content']): MessageContent {
  if (content.case === 'flyText') return { case: 'text', value: content.value };
  if (content.case === 'topicContent') return { case: 'topic', value: content.value.topicContent };
  if (content.case === 'localizableHtmlStringV2') return { case: 'localizableHtmlString', value: content.value };
  return content.case === undefined || cardless.includes(content.case) ? { case: 'unknown' } : content;
}

export function convertImMessage(
  { sender, message, seq }: ChannelImMessageNotify,
  roleOf: (uid: bigint) => ChannelAdminRole = () => ChannelAdminRole.NONE,
): ChannelMessage {
  const content = contentOf(message?.content ?? { case: undefined });
  if (content.case === 'unknown') return { content, seq };
  return { content, sender, seq, role: roleOf(sender?.uid ?? 0n), clientId: message?.cliMsgId, checksum: message?.msgChecksum };
}
