import { wantsStillness } from '../motion';

/** How long an effect that plays once stays when it doesn't move. */
export const STILL_MS = 1500;

/** Takes over the motions that the style sheet gives a drawing. */
export function playDrawing(drawing: Element | null, loop: boolean, onEnd: () => void) {
  const motions = wantsStillness() ? [] : (drawing?.getAnimations({ subtree: true }) ?? []);
  let end: ReturnType<typeof setTimeout> | undefined;
  let stopped = false;
  if (!loop) {
    for (const { effect } of motions) effect?.updateTiming({ iterations: 1, fill: 'both' });
    if (motions.length)
      Promise.all(motions.map((motion) => motion.finished)).then(
        () => stopped || onEnd(),
        () => {},
      );
    else end = setTimeout(onEnd, STILL_MS);
  }
  return {
    setPlaying(playing: boolean) {
      for (const motion of motions) {
        if (!playing) motion.pause();
        else if (motion.playState === 'paused') motion.play();
      }
    },
    stop() {
      stopped = true;
      clearTimeout(end);
    },
  };
}
