import { useRef } from 'preact/hooks';

const LONG_PRESS_MS = 500;

/**
 * Handlers for an element that does something when it is held: a finger that stays, the right mouse button, or the
 * menu key. What lies in it is not pressed too. `onTap` is told when the person tapped.
 */
export function useLongPress(onLongPress: ((element: HTMLElement) => void) | undefined, onTap?: (tappedAt: number) => void) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const wasLong = useRef(false);
  const heldSince = useRef(Number.POSITIVE_INFINITY);
  function stop() {
    clearTimeout(timer.current);
    heldSince.current = Number.POSITIVE_INFINITY;
  }

  function fire(element: HTMLElement) {
    stop();
    if (wasLong.current) return;
    wasLong.current = true;
    onLongPress?.(element);
  }
  return {
    onPointerDown({ currentTarget, timeStamp }: Event & { currentTarget: HTMLElement }) {
      wasLong.current = false;
      stop();
      if (!onLongPress) return;
      heldSince.current = timeStamp;
      timer.current = setTimeout(() => fire(currentTarget), LONG_PRESS_MS);
    },
    onKeyDown() {
      wasLong.current = false;
    },
    /** A busy phone may hear of the finger only when it has gone. */
    onPointerUp({ currentTarget, timeStamp }: Event & { currentTarget: HTMLElement }) {
      if (timeStamp - heldSince.current >= LONG_PRESS_MS) fire(currentTarget);
      else stop();
    },
    onPointerCancel: stop,
    onPointerLeave: stop,
    onContextMenu(event: Event & { currentTarget: HTMLElement }) {
      if (!onLongPress) return;
      event.preventDefault();
      fire(event.currentTarget);
    },
    onClickCapture(event: Event) {
      if (wasLong.current) {
        event.preventDefault();
        event.stopPropagation();
      }
      wasLong.current = false;
    },
    onClick(event: Event) {
      if (!onTap) return;
      event.stopPropagation();
      onTap(event.timeStamp);
    },
  };
}
