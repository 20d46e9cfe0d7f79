import type { MicSpace } from '#proto/channel/mic_space_pb';
import { GiftType, type GivingGift } from '#proto/gift/gift_pb';
import type { ChannelMessage } from './message';

/** The lines that a gift leaves in the chat: one for all who got it, and one for each who got a lucky one. */
export function giftLines(given: GivingGift, seats: readonly MicSpace[]): ChannelMessage[] {
  const { gift, amount: count, senderId, senderNickname, comboId, multiplier, sendGiftInfo } = given;
  const receivers = Object.entries(given.receivers).map(([uid, nickname]) => ({ uid: BigInt(uid), nickname }));
  if (sendGiftInfo?.sendGiftType === GiftType.GIFT_TYPE_BACK_COINS_MYSTERY && comboId) {
    return receivers.map((receiver) => ({
      content: {
        case: 'luckyGift',
        value: {
          batch: comboId,
          sender: { uid: senderId, nickname: senderNickname || 'User' },
          receiver: { ...receiver, nickname: receiver.nickname || 'User' },
          gift: { id: sendGiftInfo.giftId, picture: sendGiftInfo.imageUri },
          count,
          rewardTimes: multiplier,
        },
      },
    }));
  }
  if (given.disableChannelIm) return [];
  const others = seats.flatMap(({ micUid }) => (micUid && micUid !== senderId ? [micUid] : []));
  const isToAll =
    receivers.length > 1 && others.length === receivers.length && others.every((uid) => receivers.some((receiver) => receiver.uid === uid));
  const sender = { uid: senderId, nickname: senderNickname, gender: given.gender[`${senderId}`] };
  return [{ content: { case: 'gift', value: { sender, receivers, isToAll, picture: gift?.imageUri ?? '', count } } }];
}
