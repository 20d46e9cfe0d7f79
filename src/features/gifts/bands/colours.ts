import type { ComboEffectTier } from '#proto/gift/gift_pb';
import { parseColour } from '#ui/tell/parseColour';
import { coloursFor } from '../GiftCountText';

const ownNames = { band: 'backgroundGradientColors', text: 'textGradientColors' } as const;

/** The colours behind so many gifts, or of their number: the gift's own for it, if it has some, else the usual ones. */
export function bandColours(tiers: readonly ComboEffectTier[], count: number, of: 'band' | 'text' = 'band'): readonly string[] {
  const reached = tiers
    .filter(({ requiredSendCount }) => requiredSendCount <= count)
    .reduce<ComboEffectTier | undefined>(
      (best, tier) => (best && best.requiredSendCount >= tier.requiredSendCount ? best : tier),
      undefined,
    );
  const own = (reached?.style?.[ownNames[of]] ?? []).flatMap((text) => parseColour(text) ?? []);
  return own.length > 1 ? own : coloursFor(count)[of];
}
