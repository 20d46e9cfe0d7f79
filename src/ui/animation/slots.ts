import { logWarn } from '#core/log';

export interface TextStyle {
  weight?: number;
  size?: number | undefined;
  /** A CSS colour. */
  colour?: string | undefined;
  align: CanvasTextAlign;
}

/**
 * What stands in a named place of an animation: a person's picture or name, a gift … A round picture is cut to a disc; with a
 * number, it fills its place and has corners of so many pixels.
 */
export type Slot = { image: string; round?: boolean | number } | { text: string; style?: TextStyle | undefined };
export type Slots = Readonly<Record<string, Slot>>;

/** A picture is kept as sharp as it came, up to here, and its edge at least as sharp as screens are. */
const LARGEST_SIDE = 600;
const SHARP = 2;

/** The middle of a picture, as large as its place allows, within a disc or rounded corners. */
function cutRound(image: HTMLImageElement, round: true | number, width: number, height: number): OffscreenCanvas {
  const { naturalWidth, naturalHeight } = image;
  const shorter = Math.min(width, height);
  const [w, h] = round === true ? [shorter, shorter] : [width, height];
  const cover = Math.max(w / naturalWidth, h / naturalHeight);
  const sharpness = Math.min(Math.max(1 / cover, SHARP), Math.max(1, LARGEST_SIDE / Math.max(width, height)));
  const canvas = new OffscreenCanvas(width * sharpness, height * sharpness);
  const context = canvas.getContext('2d')!;
  context.scale(sharpness, sharpness);
  context.roundRect((width - w) / 2, (height - h) / 2, w, h, round === true ? shorter / 2 : round);
  context.clip();
  const [drawnWidth, drawnHeight] = [naturalWidth * cover, naturalHeight * cover];
  context.drawImage(image, (width - drawnWidth) / 2, (height - drawnHeight) / 2, drawnWidth, drawnHeight);
  return canvas;
}

/**
 * Loads or writes what stands in a slot as a picture of the slot's size. Nothing, when it can't be had: the animation then
 * shows what it has there itself.
 */
export async function drawSlot(slot: Slot, width: number, height: number): Promise<CanvasImageSource | undefined> {
  try {
    return 'image' in slot ? await loadPicture(slot, width, height) : write(slot, width, height);
  } catch (error) {
    logWarn('animation', 'a place of an animation stays as it is', error);
    return undefined;
  }
}

async function loadPicture(
  { image: address, round }: Extract<Slot, { image: string }>,
  width: number,
  height: number,
): Promise<CanvasImageSource> {
  const image = new Image();
  image.crossOrigin = 'anonymous';
  image.src = address;
  await image.decode();
  return round ? cutRound(image, round, width, height) : image;
}

function write({ text, style }: Extract<Slot, { text: string }>, width: number, height: number): OffscreenCanvas {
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
