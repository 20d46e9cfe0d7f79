import type { MicSpace } from '#proto/channel/mic_space_pb';
import { GiftType, type GivingGift } from '#proto/gift/gift_pb';
import type { ChannelMessage } from '../ground/message';

/** Decorations of this kind mark who is new. */
const NEWCOMERS = 3;

interface Receiver {
  uid: bigint;
  nickname: string;
}

/** The lines that a gift leaves in the chat: one for all who got it, and one for each who got a lucky one in a row. */
export function giftLines(given: GivingGift, seats: readonly MicSpace[]): ChannelMessage[] {
  const receivers = Object.entries(given.receivers).map(([uid, nickname]) => ({ uid: BigInt(uid), nickname }));
  return [...(given.disableChannelIm ? [] : [giftLine(given, receivers, seats)]), ...luckyLines(given, receivers)];
}

/** Whether everybody on a seat got it, but for who gave it. */
export function isToAll({ receivers, senderId }: GivingGift, seats: readonly MicSpace[]): boolean {
  const others = seats.flatMap(({ micUid }) => (micUid && micUid !== senderId ? [`${micUid}`] : []));
  return others.length > 1 && others.length === Object.keys(receivers).length && others.every((uid) => uid in receivers);
}

function giftLine(given: GivingGift, receivers: readonly Receiver[], seats: readonly MicSpace[]): ChannelMessage {
  const { gift, amount: count, senderId, senderNickname } = given;
  const worn = given.senderAwardTags?.decorationList ?? [];
  const medals = worn.filter(({ secondType }) => secondType !== NEWCOMERS);
  const sender = { uid: senderId, nickname: senderNickname, gender: given.gender[`${senderId}`], isNew: medals.length < worn.length };
  const value = { sender, medals, receivers, isToAll: isToAll(given, seats), picture: gift?.imageUri ?? '', count };
  return { content: { case: 'gift', value } };
}

function luckyLines(given: GivingGift, receivers: readonly Receiver[]): ChannelMessage[] {
  const { amount: count, senderId, senderNickname, comboId, multiplier, sendGiftInfo } = given;
  if (sendGiftInfo?.sendGiftType !== GiftType.GIFT_TYPE_BACK_COINS_MYSTERY || !comboId) return [];
  return receivers.map(({ uid, nickname }) => ({
    content: {
      case: 'luckyGift',
      value: {
        batch: comboId,
        sender: { uid: senderId, nickname: senderNickname || 'User' },
        receiver: { uid, nickname: nickname || 'User' },
        gift: { id: sendGiftInfo.giftId, picture: sendGiftInfo.imageUri },
        count,
        rewardTimes: multiplier,
      },
    },
  }));
}
