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

/** Of a colour that can just be read on white */
const DARK_ENOUGH = 0.17;
const toLight = (channel: number) => (channel / 255) ** 2.2;

/** The same colour, as dark as letters on white have to be. */
export function readableOnWhite(colour: string): string {
  const [red, green, blue] = (parseColour(colour)?.match(/\w\w/g) ?? []).map((digits) => Number.parseInt(digits, 16));
  if (red === undefined || green === undefined || blue === undefined) return colour;
  const light = 0.2126 * toLight(red) + 0.7152 * toLight(green) + 0.0722 * toLight(blue);
  if (light <= DARK_ENOUGH) return colour;
  const part = (DARK_ENOUGH / light) ** (1 / 2.2);
  return `rgb(${[red, green, blue].map((channel) => Math.round(channel * part)).join(' ')})`;
}
