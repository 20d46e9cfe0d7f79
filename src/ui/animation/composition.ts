import { unzipSync } from 'fflate';
import { logWarn } from '#core/log';
import type { Scope } from '#core/scope';
import { drawSlot, type Slots } from './slots';

export interface Composition {
  /** First and last frame, frames per second. */
  ip: number;
  op: number;
  fr: number;
  w: number;
  h: number;
  layers: Layer[];
  assets?: Asset[];
}
interface Asset {
  id: string;
  p?: string;
  u?: string;
  e?: number;
  w?: number;
  h?: number;
  layers?: Layer[];
}
interface Layer {
  /** 5 is a text. */
  ty: number;
  t?: { d?: { k?: { s: { t: string } }[] } };
  /** Another layer cuts it out: by how opaque that is, or, from 3 on, how bright. */
  tt?: number;
  /** The asset that it shows, and in `s` how large, in percent */
  refId?: string;
  ks?: { s?: { a: number; k: readonly (number | { s?: number[] })[] } };
}

const layersOf = ({ layers, assets = [] }: Composition) => [layers, ...assets.map((asset) => asset.layers ?? [])].flat();

/** Letters and cuts by brightness need what only a page has. */
export const needsPage = (composition: Composition): boolean => layersOf(composition).some(({ ty, tt = 0 }) => ty === 5 || tt >= 3);

function addressOf(picture: Blob, scope: Scope): string {
  const address = URL.createObjectURL(picture);
  scope.own(() => URL.revokeObjectURL(address));
  return address;
}

/** Reads the file, which may be packed together with its pictures. */
export function readComposition(bytes: Uint8Array<ArrayBuffer>, scope: Scope): Composition {
  const isPacked = bytes[0] === 0x50 && bytes[1] === 0x4b;
  if (!isPacked) return JSON.parse(new TextDecoder().decode(bytes));
  const files = Object.entries(unzipSync(bytes));
  const main = files.find(([name]) => name.endsWith('.json') && !name.includes('__MACOSX'));
  if (!main) throw new Error('the archive holds no animation');
  const composition: Composition = JSON.parse(new TextDecoder().decode(main[1]));
  for (const asset of composition.assets ?? []) {
    const picture = asset.p && files.find(([name]) => name.endsWith(`/${asset.p}`) || name === asset.p)?.[1];
    if (picture) Object.assign(asset, { u: '', e: 1, p: addressOf(new Blob([picture.slice()]), scope) });
  }
  return composition;
}

/**
 * Puts pictures in by the id or file name of an asset, and texts in by the text that stands there. A text may also take
 * the place of a picture: then it is written as its language wants it, not letter by letter.
 */
export async function fillSlots(composition: Composition, slots: Slots, scope: Scope) {
  for (const layer of layersOf(composition)) {
    for (const { s } of (layer.ty === 5 && layer.t?.d?.k) || []) {
      const slot = slots[s.t];
      if (slot && 'text' in slot && slot.text) s.t = slot.text;
    }
  }
  for (const asset of composition.assets ?? []) {
    const slot = slots[asset.id] ?? Object.entries(slots).find(([name]) => asset.p?.includes(name))?.[1];
    if (!slot) continue;
    const isPlain = 'image' in slot && !slot.round;
    const drawn = !isPlain && asset.w && asset.h && (await drawSlot(slot, asset.w, asset.h));
    const p = isPlain ? slot.image : drawn instanceof OffscreenCanvas && addressOf(await drawn.convertToBlob(), scope);
    if (p) Object.assign(asset, { p, u: '', e: 1 });
  }
}

/** A picture as it is drawn: a worker can't read all kinds that a page can. */
export interface DrawnPicture {
  bitmap: ImageBitmap;
  /** In the animation's own units */
  width: number;
  height: number;
}

/** How much larger than itself a picture gets. */
function largestScale(composition: Composition, id: string): number {
  const percents = layersOf(composition).flatMap(({ refId, ks }) => {
    const steps = refId === id ? (ks?.s?.k ?? []) : [];
    return steps.flatMap((step) => (typeof step === 'object' ? (step.s ?? []) : step));
  });
  return Math.max(10, ...percents.map(Math.abs)) / 100;
}

/** Draws all pictures once, as large as they will be seen. One that can't be had is left out. */
export async function drawPictures(composition: Composition, sharpness: number): Promise<Map<string, DrawnPicture>> {
  const pictures = new Map<string, DrawnPicture>();
  const largest = Math.max(composition.w, composition.h);
  async function draw({ id, p, u = '', w: width = 0, h: height = 0 }: Asset) {
    const image = new Image();
    image.crossOrigin = 'anonymous';
    image.src = `${u}${p}`;
    await image.decode();
    const scale = Math.min(largestScale(composition, id), largest / Math.max(width, height)) * sharpness;
    const size = { resizeWidth: Math.ceil(width * scale), resizeHeight: Math.ceil(height * scale) };
    pictures.set(id, { bitmap: await createImageBitmap(image, size), width, height });
  }
  const assets = (composition.assets ?? []).filter(({ p, w, h }) => p && w && h);
  await Promise.all(assets.map((asset) => draw(asset).catch((error) => logWarn('animation', 'a picture is missing', error))));
  return pictures;
}
