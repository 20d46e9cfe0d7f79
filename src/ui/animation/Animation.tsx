import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { logError } from '#core/log';
import { createScope } from '#core/scope';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { wantsStillness } from '../motion';
import { playDrawing, STILL_MS } from './drawn';
import type { Fit, OpenPlayer } from './player';
import type { Slots } from './slots';
import { useMotion } from './useMotion';

interface AnimationProps {
  /** One that comes with the app … */
  name?: PictureName;
  /** … or the address of a Lottie (".json"), SVGA (".svga") or video animation (".mp4", ".vap"), or of one in an archive (".zip"). */
  address?: string;
  /** Once or again and again. Another `key` starts it anew. */
  loop?: boolean;
  fit?: Fit;
  /** Pictures and texts that the animation leaves room for. */
  slots?: Slots;
  /** After the last frame, also when motion is switched off; never for one that repeats. */
  onComplete?: () => void;
  onFailed?: (error: unknown) => void;
  /** Its first frame is there: what stood in its place can go. */
  onReady?: () => void;
  class?: string;
}

const players: Record<string, () => Promise<{ openPlayer: OpenPlayer }>> = {
  mp4: () => import('./video'),
  vap: () => import('./video'),
  zip: () => import('./packed'),
  svga: () => import('./svga'),
};
/** An ending says the kind; what has no known one is a Lottie file. */
const playerFor = (address: string) => players[/\.(\w+)(?:$|[?#])/.exec(address)?.[1]?.toLowerCase() ?? ''] ?? (() => import('./lottie'));

const noSlots: Slots = {};

/** Plays an effect. It rests while it can't be seen, and stands still for those who asked their device for less motion. */
export function Animation(props: AnimationProps) {
  return props.name ? <DrawnAnimation {...props} name={props.name} /> : <FileAnimation {...props} />;
}

function DrawnAnimation({ name, loop = true, fit, class: className, ...events }: AnimationProps & { name: PictureName }) {
  const drawn = useRef<Element>(null);
  const latest = useRef(events);
  latest.current = events;
  const moves = useMotion(drawn);
  const player = useRef<ReturnType<typeof playDrawing>>(undefined);

  useLayoutEffect(() => {
    player.current = playDrawing(drawn.current, loop, () => latest.current.onComplete?.());
    return player.current.stop;
  }, [name, loop]);
  useLayoutEffect(() => player.current?.setPlaying(moves), [moves, name, loop]);

  return <Picture name={name} fit={fit} class={className} drawn={drawn} />;
}

function FileAnimation({ address = '', loop = true, fit = 'contain', slots = noSlots, class: className, ...events }: AnimationProps) {
  const host = useRef<HTMLDivElement>(null);
  const latest = useRef({ slots, ...events });
  latest.current = { slots, ...events };
  const content = JSON.stringify(slots);
  const [player, setPlayer] = useState<Awaited<ReturnType<OpenPlayer>>>();
  const moves = useMotion(host);

  useEffect(() => {
    if (!address || !host.current) return undefined;
    const scope = createScope(`animation ${address}`);
    const element = host.current;
    const options = {
      loop,
      fit,
      slots: latest.current.slots,
      scope,
      onEnd: () => latest.current.onComplete?.(),
    };
    playerFor(address)()
      .then(({ openPlayer }) => openPlayer(element, address, options))
      .then((opened) => {
        if (scope.ended) return;
        setPlayer(opened);
        latest.current.onReady?.();
      })
      .catch((error) => {
        if (scope.ended) return;
        logError('animation', `${address} can not be played`, error);
        scope.end();
        latest.current.onFailed?.(error);
      });
    return () => {
      setPlayer(undefined);
      scope.end();
    };
  }, [address, loop, fit, content]);

  useEffect(() => {
    if (moves) player?.play();
    else player?.pause();
    if (!player || loop || !wantsStillness()) return undefined;
    const end = setTimeout(() => latest.current.onComplete?.(), STILL_MS);
    return () => clearTimeout(end);
  }, [player, moves, loop]);

  return <div ref={host} aria-hidden="true" class={className} />;
}
