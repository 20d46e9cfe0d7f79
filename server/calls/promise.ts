import type { MessageInitShape } from '@bufbuild/protobuf';
import type { OrderRewardItemSchema } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { giftOf } from '#server/gifts/giftList';
import { pictureUrl } from '#server/pictures/pictures';
import type { Call } from './call';

/** What somebody gets for talking with whom the service has proposed: a teddy bear. */
export const PROMISED = 7;
export const LONG_ENOUGH_MS = 30_000;

export const promisedGift = (id: number | bigint): MessageInitShape<typeof OrderRewardItemSchema> => ({
  img: pictureUrl(giftOf(id)!.icon),
  amount: 1n,
  giftId: BigInt(id),
});

export const hasEarnedGift = ({ promised, talked_ms }: Call): boolean => promised !== null && Number(talked_ms) >= LONG_ENOUGH_MS;
