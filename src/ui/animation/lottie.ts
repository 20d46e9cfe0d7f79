import { logWarn } from '#core/log';
import { type Composition, drawPictures, fillSlots, needsPage, readComposition } from './composition';
import type { LottieNews, LottieOrder, LottieScene } from './lottieWorker';
import { type Fit, fetchBytes, type OpenPlayer, restingPart } from './player';

/** Pixels for each unit of the animation: as many as the screen shows. */
function sharpnessIn(host: HTMLElement, { w, h }: Composition, fit: Fit): number {
  const [across, down] = [host.clientWidth / w, host.clientHeight / h];
  const scale = fit === 'contain' ? Math.min(across, down) : Math.max(across, down);
  return (scale || 1) * Math.min(devicePixelRatio, 2);
}

let worker: Worker | undefined;

/** Animations are drawn beside the page, which would otherwise be laid out and painted anew for each of their frames. */
function startWorker(): Worker {
  const started = new Worker(new URL('./lottieWorker.ts', import.meta.url), { type: 'module', name: 'animations' });
  // One that could not load answers nobody; the next animation tries another.
  started.addEventListener('error', () => {
    worker = undefined;
  });
  return started;
}

export const openPlayer: OpenPlayer = async (host, address, options) => {
  const { scope, loop, fit, slots, onEnd } = options;
  const composition = readComposition(await fetchBytes(address, scope), scope);
  const frames = composition.op - composition.ip;
  if (!(frames > 0 && composition.fr > 0)) throw new Error('the animation has no frames');
  await fillSlots(composition, slots, scope);
  async function playHere() {
    const { playOnPage } = await import('./lottieOnPage');
    scope.signal.throwIfAborted();
    return playOnPage(host, composition, options);
  }
  if (!('transferControlToOffscreen' in HTMLCanvasElement.prototype) || needsPage(composition)) return playHere();
  const sharpness = sharpnessIn(host, composition, fit);
  const pictures = await drawPictures(composition, sharpness);
  scope.signal.throwIfAborted();

  const shown = document.createElement('canvas');
  shown.width = composition.w * sharpness;
  shown.height = composition.h * sharpness;
  shown.style.cssText = `width:100%;height:100%;object-fit:${fit}`;
  host.append(shown);
  const canvas = shown.transferControlToOffscreen();

  const { port1, port2: port } = new MessageChannel();
  const order = (what: LottieOrder) => port1.postMessage(what);
  scope.own(() => {
    order('destroy');
    shown.remove();
  });
  worker ??= startWorker();
  const scene: LottieScene = { port, canvas, composition, pictures, loop, restsAt: Math.floor(frames * restingPart()) };
  worker.postMessage(scene, [port, canvas, ...Array.from(pictures.values(), ({ bitmap }) => bitmap)]);
  const ready = new Promise<void>((resolve, reject) => {
    const fail = (reason: string) => reject(new Error(reason));
    const hear: Record<LottieNews, () => void> = { ready: resolve, end: onEnd, failed: () => fail('the animation can not be drawn') };
    // What is still on its way when the effect is taken away would end the one that follows it.
    port1.onmessage = ({ data }: MessageEvent<LottieNews>) => scope.ended || hear[data]();
    worker?.addEventListener('error', ({ message }) => fail(message || 'no animation can be drawn'), { signal: scope.signal });
  });
  try {
    await ready;
  } catch (error) {
    scope.signal.throwIfAborted();
    logWarn('animation', 'drawn on the page', error);
    shown.remove();
    return playHere();
  }
  return { play: () => order('play'), pause: () => order('pause') };
};
