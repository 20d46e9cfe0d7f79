/*
 * Plays a Lottie composition as SVG inside the host, starting only on `play` and destroyed when
 * its scope ends.
 */
import lottie from 'lottie-web/build/player/lottie_light';
import type { Composition } from './composition';
import { type Player, type PlayerOptions, restingPart } from './player';

const aspects = { contain: 'xMidYMid meet', cover: 'xMidYMid slice', fill: 'none' };

/** Draws what a worker can't. */
export function playOnPage(host: HTMLElement, composition: Composition, { scope, loop, fit, onEnd }: PlayerOptions): Player {
  const animation = lottie.loadAnimation({
    container: host,
    renderer: 'svg',
    animationData: composition,
    loop,
    autoplay: false,
    rendererSettings: { preserveAspectRatio: aspects[fit] },
  });
  scope.own(() => animation.destroy());
  animation.setSubframe(false);
  // `true` makes the number a frame, not milliseconds: of 100 frames, stillness rests at 45.
  // Otherwise the part is 0 and nothing is moved.
  if (restingPart()) animation.goToAndStop(Math.floor((composition.op - composition.ip) * restingPart()), true);
  animation.addEventListener('complete', onEnd);
  return { play: () => animation.play(), pause: () => animation.pause() };
}
