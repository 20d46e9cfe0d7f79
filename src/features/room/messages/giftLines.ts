import type { MicSpace } from '#proto/channel/mic_space_pb';
import { GiftType, type GivingGift } from '#proto/gift/gift_pb';
import type { ChannelMessage } from './message';

interface Receiver {
  uid: bigint;
  nickname: string;
}

/** The lines that a gift leaves in the chat: one for all who got it, and one for each who got a lucky one in a row. */
export function giftLines(given: GivingGift, seats: readonly MicSpace[]): ChannelMessage[] {
  const receivers = Object.entries(given.receivers).map(([uid, nickname]) => ({ uid: BigInt(uid), nickname }));
  return [...(given.disableChannelIm ? [] : [giftLine(given, receivers, seats)]), ...luckyLines(given, receivers)];
}

function giftLine(given: GivingGift, receivers: readonly Receiver[], seats: readonly MicSpace[]): ChannelMessage {
  const { gift, amount: count, senderId, senderNickname } = given;
  const others = seats.flatMap(({ micUid }) => (micUid && micUid !== senderId ? [micUid] : []));
  const isToAll =
    receivers.length > 1 && others.length === receivers.length && others.every((uid) => receivers.some((receiver) => receiver.uid === uid));
  const sender = { uid: senderId, nickname: senderNickname, gender: given.gender[`${senderId}`] };
  return { content: { case: 'gift', value: { sender, receivers, isToAll, picture: gift?.imageUri ?? '', count } } };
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
