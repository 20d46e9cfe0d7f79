/*
 * Keeps a floating element in one of two places, the left or the right edge of a layer, at a
 * height stored as a share of the free space. While a finger drags it, `held` overrides that place
 * with pixels; on release the pixels are turned back into side and share, which are saved for the
 * signed-in user. The caller must put `layer` on the surrounding element and spread the events and
 * the style on the dragged one.
 */
import { useSignal } from '@preact/signals';
import type { CSSProperties, TargetedPointerEvent } from 'preact';
import { useRef } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { isRightToLeft } from '#l10n';

/**
 * Pixels a pointer must travel before a press becomes a drag: 5 across and 6 down is about 7.8 and
 * still a tap.
 */
const DRAG_FROM = 8;

const keyOf = (what: 'side' | 'top_ratio') => `channel_live_user_bean_widget_${what}_${currentUserId.peek()}`;

/** Lets something of this size be dragged about in a layer. It goes to the nearer side, and is there again next time. */
export function useDocking(size: { width: number; height: number }) {
  const layer = useRef<HTMLDivElement>(null);
  // True means the left edge, whatever the writing direction. With nothing saved, it is left for
  // right-to-left languages and right for the others.
  const isAtStart = useSignal(preferenceStore.get(keyOf('side'), isRightToLeft.peek()));
  const ratio = useSignal(preferenceStore.get(keyOf('top_ratio'), 1));
  /** Where the finger has it, from the layer's left upper corner */
  const held = useSignal<{ x: number; y: number } | undefined>(undefined);
  const press = useRef<{ x: number; y: number; left: number; top: number } | undefined>(undefined);

  // The furthest left and top offsets at which the element still lies within the layer, measured
  // anew on each call because the layer can change its size.
  const band = () => {
    const { clientWidth, clientHeight } = layer.current!;
    return { right: clientWidth - size.width, height: Math.max(clientHeight - size.height, 0) };
  };
  function begin({ currentTarget, clientX: x, clientY: y, pointerId }: TargetedPointerEvent<HTMLElement>) {
    press.current = { x, y, left: currentTarget.offsetLeft, top: currentTarget.offsetTop };
    currentTarget.setPointerCapture(pointerId);
  }
  function move({ clientX, clientY }: PointerEvent) {
    const from = press.current;
    if (!from) return;
    const [dx, dy] = [clientX - from.x, clientY - from.y];
    // The threshold holds only until the drag has begun; after that, coming back near the starting
    // point still moves the element.
    if (!held.peek() && Math.hypot(dx, dy) < DRAG_FROM) return;
    const { right, height } = band();
    held.value = { x: Math.min(Math.max(from.left + dx, 0), right), y: Math.min(Math.max(from.top + dy, 0), height) };
  }
  function release() {
    press.current = undefined;
    const place = held.peek();
    if (!place) return;
    const { right, height } = band();
    isAtStart.value = place.x <= right / 2;
    // In a layer 600 high, an element of 100 has 500 to move in, so a top of 250 is kept as 0.5.
    // Without free height, 0 avoids a division by zero.
    ratio.value = height ? place.y / height : 0;
    preferenceStore.set(keyOf('side'), isAtStart.peek());
    preferenceStore.set(keyOf('top_ratio'), ratio.peek());
    // Clearing waits for a timer so that `isHeld` still answers true while that click is handled.
    setTimeout(() => (held.value = undefined)); // the click that follows is none
  }

  const place: CSSProperties = held.value
    ? { left: held.value.x, top: held.value.y }
    : { left: isAtStart.value ? 0 : `calc(100% - ${size.width}px)`, top: `calc((100% - ${size.height}px) * ${ratio.value})` };
  return {
    layer,
    isHeld: () => held.peek() !== undefined,
    style: { ...size, ...place },
    events: { onPointerDown: begin, onPointerMove: move, onPointerUp: release, onPointerCancel: release },
  };
}
