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
