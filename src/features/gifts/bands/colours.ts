import type { ComboEffectTier } from '#proto/gift/gift_pb';
import { parseColour } from '#ui/parseColour';
import { coloursFor } from '../GiftCountText';

/** The colours behind so many gifts: the gift's own for this number, if it has some, else the usual ones. */
export function bandColours(tiers: readonly ComboEffectTier[], count: number): readonly string[] {
  const reached = tiers
    .filter(({ requiredSendCount }) => requiredSendCount <= count)
    .reduce<ComboEffectTier | undefined>(
      (best, tier) => (best && best.requiredSendCount >= tier.requiredSendCount ? best : tier),
      undefined,
    );
  const own = (reached?.style?.backgroundGradientColors ?? []).flatMap((text) => parseColour(text) ?? []);
  return own.length > 1 ? own : coloursFor(count).band;
}
