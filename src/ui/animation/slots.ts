import { logWarn } from '#core/log';
import { avatarUrl } from '#ui/pictures/addresses';
import { pictureAddress } from '#ui/pictures/drawings';

export interface TextStyle {
  weight?: number;
  size?: number;
  /** A CSS colour. */
  colour?: string;
  align: CanvasTextAlign;
}

/** What stands in a named place of an animation: a person's picture or name, a gift … */
export type Slot = { image: string } | { text: string; style?: TextStyle };
export type Slots = Readonly<Record<string, Slot>>;

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null && !Array.isArray(value);

function readSlot({ type, content }: Record<string, unknown>): Slot | undefined {
  if (typeof content !== 'string' || !content) return undefined;
  switch (type) {
    case 'txt':
    case 'CONTENTIOUSNESS_TXT':
      return { text: content };
    case 'img':
    case 'CONTENTIOUSNESS_IMG':
      return { image: content };
    case 'asset':
      return { image: pictureAddress(content) };
    case 'uid':
      return Number.isFinite(Number(content)) ? { image: avatarUrl('user', BigInt(Math.trunc(Number(content))), '') } : undefined;
    default:
      return undefined;
  }
}

/** The slots that the server describes for an effect, by name. What can't be read is left out. */
export function readSlots(description: string, styles: Readonly<Record<string, TextStyle>> = {}): Slots {
  const slots: Record<string, Slot> = {};
  for (const [name, value] of Object.entries(parse(description))) {
    const slot = isRecord(value) ? readSlot(value) : undefined;
    if (slot) slots[name] = 'text' in slot && styles[name] ? { ...slot, style: styles[name] } : slot;
  }
  return slots;
}

/** How the texts of an effect are written, by slot, from its style file. */
export function readTextStyles(file: string): Record<string, TextStyle> {
  const { style } = parse(file);
  const styles: Record<string, TextStyle> = {};
  for (const entry of Array.isArray(style) ? style : []) {
    if (!isRecord(entry) || entry.type !== 'txt' || typeof entry.tag !== 'string') continue;
    styles[entry.tag] = {
      weight: readWeight(entry.fontWeight),
      size: typeof entry.fontSize === 'number' ? entry.fontSize : undefined,
      colour: readColour(entry.color),
      align: aligns.find((align) => align === entry.textAlign) ?? 'center',
    };
  }
  return styles;
}

const aligns = ['left', 'right', 'center', 'start', 'end'] as const;

function parse(text: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : {};
  } catch (error) {
    logWarn('animation', 'a description can not be read', error);
    return {};
  }
}

function readWeight(value: unknown): number | undefined {
  const text = typeof value === 'string' ? value.trim().toLowerCase() : '';
  if (text === 'normal') return 400;
  if (text === 'bold') return 700;
  return /^w[1-9]00$/.test(text) ? Number(text.slice(1)) : undefined;
}

/** "#80FF0000" is red at half its strength: opacity comes first, unlike in CSS. */
function readColour(value: unknown): string | undefined {
  const digits = typeof value === 'string' ? value.trim().replace(/^(#|0x)/i, '') : '';
  if (/^[0-9a-f]{6}$/i.test(digits)) return `#${digits}`;
  return /^[0-9a-f]{8}$/i.test(digits) ? `#${digits.slice(2)}${digits.slice(0, 2)}` : undefined;
}

/** Loads or writes what stands in a slot as a picture of the slot's size. */
export async function drawSlot(slot: Slot, width: number, height: number): Promise<CanvasImageSource> {
  if ('image' in slot) {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.src = slot.image;
    await image.decode();
    return image;
  }
  const { text, style } = slot;
  const canvas = new OffscreenCanvas(Math.max(width, 1), Math.max(height, 1));
  const context = canvas.getContext('2d')!;
  const align = style?.align ?? 'center';
  // Half a picture's pixels: effects are made for screens of double density.
  const size = style?.size ? style.size * 2 : Math.min(height * 0.7, 48);
  context.font = `${style?.weight ?? 600} ${size}px Poppins, system-ui, sans-serif`;
  context.fillStyle = style?.colour ?? '#ffffff';
  context.textAlign = align;
  context.textBaseline = 'middle';
  let shown = text;
  while (shown.length > 1 && context.measureText(shown).width > width) shown = `${[...shown].slice(0, -2).join('')}…`;
  context.fillText(shown, align === 'center' ? width / 2 : align === 'right' || align === 'end' ? width : 0, height / 2);
  return canvas;
}
