import './lottieDocument'; // first: the player looks for a page as it loads
import lottie from 'lottie-web/build/player/lottie_light_canvas';
import type { Composition, DrawnPicture } from './composition';
import { PictureElement, providePictures } from './lottieDocument';

export interface LottieScene {
  port: MessagePort;
  canvas: OffscreenCanvas;
  composition: Composition;
  pictures: ReadonlyMap<string, DrawnPicture>;
  loop: boolean;
  /** The frame that shows until it plays */
  restsAt: number;
}
export type LottieOrder = 'play' | 'pause' | 'destroy';
export type LottieNews = 'ready' | 'end' | 'failed';

/** The player draws each picture with all its pixels; ours have as many as the screen can show. */
function openContext(canvas: OffscreenCanvas) {
  const context = canvas.getContext('2d')!;
  const draw = context.drawImage.bind(context) as (...values: unknown[]) => void;
  context.drawImage = (source: unknown, ...place: number[]) => {
    if (!(source instanceof PictureElement)) draw(source, ...place);
    else if (source.drawn) draw(source.drawn.bitmap, ...place, source.drawn.width, source.drawn.height);
  };
  return context as unknown as CanvasRenderingContext2D;
}

self.onmessage = ({ data: { port, canvas, composition, pictures, loop, restsAt } }: MessageEvent<LottieScene>) => {
  // Pictures are asked for by their address, which here is the id.
  const assets = composition.assets?.map((asset) => (asset.layers ? asset : { ...asset, p: asset.id, u: '', e: 1 }));
  providePictures(pictures);
  const animation = lottie.loadAnimation<'canvas'>({
    container: undefined as unknown as Element, // the context takes its place
    renderer: 'canvas',
    loop,
    autoplay: false,
    rendererSettings: { context: openContext(canvas) },
  });
  const tell = (news: LottieNews) => port.postMessage(news);
  animation.setSubframe(false);
  animation.addEventListener('DOMLoaded', () => {
    if (restsAt) animation.goToAndStop(restsAt, true);
    tell('ready');
  });
  animation.addEventListener('complete', () => tell('end'));
  animation.addEventListener('error', () => tell('failed'));
  port.onmessage = ({ data: order }: MessageEvent<LottieOrder>) => {
    animation[order]();
    if (order === 'destroy') port.close();
  };
  // Only now that somebody listens: what is wrong with a file is told at once, and only once.
  (animation as typeof animation & { setupAnimation(data: object): void }).setupAnimation({ ...composition, assets });
};
