import { computed } from '@preact/signals';
import { currentUserId } from '#core/session';
import { contactOf, hasDeletedAccount, isFollowing, presenceOf } from '#features/contacts';
import { groups, hasNewApplications, isNotificationOff, latestApplication } from '#features/groups';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { GroupStatus } from '#proto/group/group_info_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { missionPeers } from '../spark/missions';
import { type ChatInfo, ChattingType, chats, getChatInfo } from '../store/chats';
import { peerOfSession } from '../store/session';

export const kindOf = ({ sessionId }: ChatInfo): PeerType => peerOfSession(sessionId).type;
export const peerIdOf = ({ sessionId }: ChatInfo): bigint => peerOfSession(sessionId).id;

/** Accounts of the app itself, in the order in which they stand above all others. The last two stand where their news put them. */
const officialNames: readonly (readonly [bigint, PlainMessageKey])[] = [
  [10000n, 'im_official_system'],
  [50000n, 'im_game_system_conversion_name'],
  [70000n, 'im_vip_system_conversion_name'],
  [70001n, 'im_system_conversion_name_2'],
  [70002n, 'im_system_conversion_name_3'],
  [40000n, 'im_spark_system_conversion_name'],
  [20000n, 'im_official_system_championship'],
  [30000n, 'im_official_system_premium'],
];
const onTop = officialNames.slice(0, 6).map(([id]) => id);
/** Where an account of the app stands above all others, or -1. */
const placeOnTop = (chat: ChatInfo): number => (kindOf(chat) === PeerType.SYSTEM ? onTop.indexOf(peerIdOf(chat)) : -1);
/** Those that stand on top anyway can't be pinned. */
export const mayBePinned = (chat: ChatInfo): boolean => placeOnTop(chat) < 0;

export function titleOf(chat: ChatInfo): string {
  const id = peerIdOf(chat);
  if (kindOf(chat) === PeerType.SYSTEM)
    return lookupMessage(officialNames.find(([official]) => official === id)?.[1] ?? 'im_official_system');
  if (kindOf(chat) === PeerType.USER && hasDeletedAccount(id)) return lookupMessage('account_deleted_name');
  // Who has another name since the last message is called by it.
  return (kindOf(chat) === PeerType.GROUP ? groups.value.get(id)?.name : presenceOf(id).value?.nickName) || chat.title;
}

const isEmpty = ({ msgCount, draft }: ChatInfo) => !msgCount && !draft;

function compareChats(a: ChatInfo, b: ChatInfo): number {
  const place = (chat: ChatInfo) => (mayBePinned(chat) ? onTop.length : placeOnTop(chat));
  const latest = ({ operateTime, pinnedAt }: ChatInfo) => Math.max(operateTime, pinnedAt);
  return place(a) - place(b) || Number(b.isPinned) - Number(a.isPinned) || latest(b) - latest(a);
}

/** Conversations in which something was said or is being written, in the order of the list */
export const filledChats = computed(() => [...chats.value.values()].filter((chat) => !isEmpty(chat)).sort(compareChats));

/** First words between people who don't know each other wait in a box of their own. */
export const isGreeting = (chat: ChatInfo): boolean =>
  chat.chattingType === ChattingType.greeting && !isFollowing(contactOf(peerIdOf(chat)).value?.relation ?? 0);
const isFromMe = ({ senderUid }: ChatInfo): boolean => senderUid === currentUserId.value;
const greetings = computed(() => filledChats.value.filter(isGreeting));
export const receivedGreetings = computed(() => greetings.value.filter((chat) => !isFromMe(chat)));
export const sentGreetings = computed(() => greetings.value.filter(isFromMe));

/** The box of greetings as one entry of the list, with the latest of them. */
const greetingBox = computed((): ChatInfo[] => {
  const [latest] = greetings.value;
  if (!latest) return [];
  const unreadCount = receivedGreetings.value.reduce((sum, chat) => sum + chat.unreadCount, 0);
  const { greetingBox: chattingType } = ChattingType;
  return [{ ...latest, sessionId: `1002_10000_${latest.sessionId}`, chattingType, unreadCount, draft: '', isPinned: false, pinnedAt: 0 }];
});

/** Who asks to join the person's groups, as one entry of the list, with the latest of them. */
const groupApplications = computed((): ChatInfo[] => {
  const { groupName, nickname, applyAt } = latestApplication.value ?? {};
  if (!applyAt) return [];
  const [msgTime, { groupApplications: chattingType }] = [Number(applyAt) * 1000, ChattingType];
  const entry = { title: groupName!, senderName: nickname!, msgTime, operateTime: msgTime, chattingType };
  return [{ ...getChatInfo('1001_10000'), ...entry, unreadCount: Number(hasNewApplications.value) }];
});

/** Everything in the list of chats, in its order. */
export const allChats = computed(() =>
  [...filledChats.value.filter((chat) => !greetings.value.includes(chat)), ...greetingBox.value, ...groupApplications.value].sort(
    compareChats,
  ),
);
/** Only the conversations with one person. */
export const privateChats = computed(() =>
  allChats.value.filter((chat) => kindOf(chat) === PeerType.USER && chat.chattingType !== ChattingType.greetingBox),
);

/** Those in which a host has missions, first words included. */
export const missionChats = computed(() =>
  filledChats.value.filter((chat) => kindOf(chat) !== PeerType.GROUP && missionPeers.value?.includes(peerIdOf(chat))),
);

export const isMuted = (chat: ChatInfo): boolean => kindOf(chat) === PeerType.GROUP && isNotificationOff(peerIdOf(chat));

/** Whether the unread messages of a chat call for the person; those of a silenced or a left group don't. */
function countsAsUnread(chat: ChatInfo): boolean {
  if (!chat.unreadCount || isMuted(chat)) return false;
  return kindOf(chat) !== PeerType.GROUP || groups.value.get(peerIdOf(chat))?.groupStatus === GroupStatus.GROUP_STATUS_NORMAL;
}

export const unreadTotal = computed(() => allChats.value.reduce((sum, chat) => sum + (countsAsUnread(chat) ? chat.unreadCount : 0), 0));
