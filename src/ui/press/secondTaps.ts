/** So long after the first half of a double tap comes the second one, at most, and so near to it. */
const DOUBLE_TAP_MS = 400;
const NEAR = 24;

const isThere = (element: Element): boolean => element.isConnected && !element.closest('[inert], .layer:not([data-state="shown"])');

/**
 * Takes the second half of a double tap where the first one has uncovered something else: a call's panel that went, a
 * page that closed. It was not meant for what lies there now. A mouse is exact, and its clicks all count.
 */
export function takeSecondTaps(): void {
  let last: { pressed: Element; at: number; x: number; y: number } | undefined;
  addEventListener(
    'click',
    (event) => {
      const { target, timeStamp: at, clientX: x, clientY: y, pointerType } = event as PointerEvent;
      if (pointerType !== 'touch' || !(target instanceof Element)) return;
      const isSecond = last && at - last.at < DOUBLE_TAP_MS && Math.hypot(x - last.x, y - last.y) < NEAR;
      if (isSecond && !isThere(last!.pressed)) {
        event.preventDefault();
        event.stopImmediatePropagation();
        return;
      }
      // What draws itself anew when it is pressed is still the same control.
      last = { pressed: target.closest('button, a, [role], label') ?? target, at, x, y };
    },
    true,
  );
}
