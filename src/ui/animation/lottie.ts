import { unzipSync } from 'fflate';
import lottie from 'lottie-web/build/player/lottie_light';
import type { Scope } from '#core/scope';
import { fetchBytes, type OpenPlayer, restingPart } from './player';
import { drawSlot, type Slots } from './slots';

interface Composition {
  /** First and last frame, frames per second. */
  ip: number;
  op: number;
  fr: number;
  layers: Layer[];
  assets?: { id: string; p?: string; u?: string; e?: number; w?: number; h?: number; layers?: Layer[] }[];
}
interface Layer {
  /** 5 is a text. */
  ty: number;
  t?: { d?: { k?: { s: { t: string } }[] } };
}

function addressOf(picture: Blob, scope: Scope): string {
  const address = URL.createObjectURL(picture);
  scope.own(() => URL.revokeObjectURL(address));
  return address;
}

/** Reads the file, which may be packed together with its pictures. */
function readComposition(bytes: Uint8Array<ArrayBuffer>, scope: Scope): Composition {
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
async function fillSlots({ layers, assets = [] }: Composition, slots: Slots, scope: Scope) {
  for (const layer of [layers, ...assets.map((asset) => asset.layers ?? [])].flat()) {
    for (const { s } of (layer.ty === 5 && layer.t?.d?.k) || []) {
      const slot = slots[s.t];
      if (slot && 'text' in slot && slot.text) s.t = slot.text;
    }
  }
  for (const asset of assets) {
    const slot = slots[asset.id] ?? Object.entries(slots).find(([name]) => asset.p?.includes(name))?.[1];
    if (!slot) continue;
    const isPlain = 'image' in slot && !slot.round;
    const drawn = !isPlain && asset.w && asset.h && (await drawSlot(slot, asset.w, asset.h));
    const p = isPlain ? slot.image : drawn instanceof OffscreenCanvas && addressOf(await drawn.convertToBlob(), scope);
    if (p) Object.assign(asset, { p, u: '', e: 1 });
  }
}

const aspects = { contain: 'xMidYMid meet', cover: 'xMidYMid slice', fill: 'none' };

export const openPlayer: OpenPlayer = async (host, address, { scope, loop, fit, slots, onEnd }) => {
  const composition = readComposition(await fetchBytes(address, scope), scope);
  const frames = composition.op - composition.ip;
  if (!(frames > 0 && composition.fr > 0)) throw new Error('the animation has no frames');
  await fillSlots(composition, slots, scope);
  const animation = lottie.loadAnimation({
    container: host,
    renderer: 'svg',
    animationData: composition,
    loop,
    autoplay: false,
    rendererSettings: { preserveAspectRatio: aspects[fit] },
  });
  animation.setSubframe(false);
  if (restingPart()) animation.goToAndStop(Math.floor(frames * restingPart()), true);
  scope.own(() => {
    animation.destroy();
    for (const { p } of composition.assets ?? []) if (p?.startsWith('blob:')) URL.revokeObjectURL(p);
  });
  animation.addEventListener('complete', onEnd);
  return { play: () => animation.play(), pause: () => animation.pause() };
};
