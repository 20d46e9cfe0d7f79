/** A colour as the service writes it: "#RRGGBB", or with opacity in front "#AARRGGBB", "0xAARRGGBB" or as a number. */
export function parseColour(text: string): string | undefined {
  const trimmed = text.trim();
  const isHex = /^(#|0x)[0-9a-f]+$/i.test(trimmed);
  if (!isHex && !/^\d+$/.test(trimmed)) return undefined;
  let digits = isHex ? trimmed.replace(/^(#|0x)/i, '') : Number(trimmed).toString(16);
  if (trimmed.startsWith('#')) {
    if (digits.length === 6) digits = `ff${digits}`;
    if (digits.length !== 8) return undefined;
  }
  digits = digits.padStart(8, '0').slice(-8);
  return `#${digits.slice(2)}${digits.slice(0, 2)}`;
}
