import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import { type Gift, GiftType } from '#proto/gift/gift_pb';
import type { Shop } from '../shop';

const offerMark = createNewMark('new_user_gift_offered');

/** To whom a new person could give a first gift: the first one on a seat. Nobody once it was offered. */
export function firstReceiver(isNew: boolean, seats: readonly MicSpace[]): bigint | undefined {
  if (!isNew || !offerMark.isDue()) return undefined;
  return seats.find(({ micUid }) => micUid > 0n && micUid !== currentUserId.peek())?.micUid;
}

/** One of the gifts that everybody starts with. It is offered only once. */
export async function takeFirstGift({ refreshBackpack, backpack }: Pick<Shop, 'refreshBackpack' | 'backpack'>): Promise<Gift | undefined> {
  offerMark.clear();
  await refreshBackpack();
  return backpack.peek().find(({ gift, count = 0 }) => count > 0 && gift.giftType !== GiftType.GIFT_TYPE_SELF_OPEN)?.gift;
}
