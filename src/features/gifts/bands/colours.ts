import type { ComboEffectTier } from '#proto/gift/gift_pb';
import { coloursFor } from '../GiftCountText';

/** A colour as the service writes it: "#RRGGBB", or with opacity in front "#AARRGGBB", "0xAARRGGBB" or as a number. */
export function parseColour(text: string): string | undefined {
  const trimmed = text.trim();
  const isHex = /^(#|0x)[0-9a-f]+$/i.test(trimmed);
  if (!isHex && !/^\d+$/.test(trimmed)) return undefined;
  let digits = isHex ? trimmed.replace(/^(#|0x)/i, '') : Number(trimmed).toString(16);
  if (trimmed.startsWith('#') && digits.length === 6) digits = `ff${digits}`;
  digits = digits.padStart(8, '0').slice(-8);
  return `#${digits.slice(2)}${digits.slice(0, 2)}`;
}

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
