import { subscribePush } from '#core/push';
import { GiftType } from '#proto/gift/gift_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import type { Ground } from '../../ground/ground';
import { createShows } from './shows';

const SHOWN_MS = 1_500;

/** Who has just got a lucky gift in a row of them: waves go out from their seats. */
export function createLuckyWaves({ scope }: Pick<Ground, 'scope'>) {
  const waves = createShows<true>(scope);
  subscribePush(
    GiftPushMessageSchema,
    ({ event }) => {
      if (event.case !== 'givingGiftResult' || !event.value.comboId) return;
      if (event.value.sendGiftInfo?.sendGiftType !== GiftType.GIFT_TYPE_BACK_COINS_MYSTERY) return;
      for (const uid of Object.keys(event.value.receivers)) waves.show(BigInt(uid), true, SHOWN_MS);
    },
    scope,
  );
  return { isShownFor: (uid: bigint) => waves.all.value.has(uid) };
}
