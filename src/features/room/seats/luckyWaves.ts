/*
 * Marks the receivers of certain combo gifts for a moment: a push puts them into a set, and a
 * timer for each takes them out after 1.5 seconds. isShownFor reads the set's signal, so whoever
 * asks while drawing is drawn again on both changes.
 */
import { signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import { type Scope, setScopedTimeout } from '#core/scope';
import { GiftType } from '#proto/gift/gift_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';

const SHOWN_MS = 1_500;

/** Who has just got a lucky gift in a row of them: waves go out from their seats. */
export function createLuckyWaves(scope: Scope) {
  const shown = signal<ReadonlySet<bigint>>(new Set());
  const ends = new Map<bigint, () => void>();
  const put = (uid: bigint, isShown: boolean) => {
    const next = new Set(shown.peek());
    if (isShown) next.add(uid);
    else next.delete(uid);
    shown.value = next;
  };

  subscribePush(
    GiftPushMessageSchema,
    ({ event }) => {
      if (event.case !== 'givingGiftResult' || !event.value.comboId) return;
      if (event.value.sendGiftInfo?.sendGiftType !== GiftType.GIFT_TYPE_BACK_COINS_MYSTERY) return;
      // Object keys are strings and the set holds bigints, so without the conversion a lookup
      // would never match.
      for (const uid of Object.keys(event.value.receivers).map(BigInt)) {
        // Each gift starts the time over: with gifts at 0 and 1000 ms the waves last until 2500
        // ms.
        ends.get(uid)?.();
        put(uid, true);
        ends.set(
          uid,
          setScopedTimeout(scope, () => put(uid, false), SHOWN_MS),
        );
      }
    },
    scope,
  );
  return { isShownFor: (uid: bigint) => shown.value.has(uid) };
}
