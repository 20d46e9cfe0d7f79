import { useSignal } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { isRightToLeft } from '#l10n';
import type { Film } from './useFilm';

const MS_PER_PIXEL = 1000;
/** Pixels from where the finger began: less is a tap. */
const DRAG_FROM = 8;

interface DragOptions {
  time: Film['time'];
  isAllowed: () => boolean;
  onEnd: (target: number) => void;
}

/** A finger drawn across the film looks for another moment: a second for each pixel. */
export function useDrag({ time, isAllowed, onEnd }: DragOptions) {
  const target = useSignal<number | undefined>(undefined);
  const start = useRef<{ x: number; position: number }>(undefined);
  const hasMoved = useRef(false);
  const end = (isDone: boolean) => () => {
    const found = target.peek();
    start.current = undefined;
    target.value = undefined;
    if (isDone && found !== undefined) onEnd(found);
  };
  return {
    target,
    from: () => start.current?.position ?? 0,
    /** The click that ends a drag is no tap. */
    hasMoved: () => hasMoved.current,
    events: {
      onPointerDown({ clientX: x, isPrimary, currentTarget, pointerId }: PointerEvent) {
        hasMoved.current = false;
        if (!isPrimary || !isAllowed() || !time.peek().length) return;
        start.current = { x, position: time.peek().position };
        (currentTarget as HTMLElement).setPointerCapture(pointerId);
      },
      onPointerMove({ clientX }: PointerEvent) {
        if (!start.current) return;
        const way = (clientX - start.current.x) * (isRightToLeft.peek() ? -1 : 1);
        if (target.peek() === undefined && Math.abs(way) < DRAG_FROM) return;
        hasMoved.current = true;
        target.value = Math.min(Math.max(0, start.current.position + way * MS_PER_PIXEL), time.peek().length);
      },
      onPointerUp: end(true),
      onPointerCancel: end(false),
    },
  };
}
