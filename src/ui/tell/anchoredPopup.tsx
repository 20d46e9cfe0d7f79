import { type ComponentChildren, render } from 'preact';
import { openPages } from '#core/pages/stack';
import { BubbleBox } from './BubbleBox';

/** So long after the first half of a double tap comes the second one, at most. */
const DOUBLE_TAP_MS = 300;

interface AnchoredPopupOptions {
  /** Above the anchor, or below it; where the room doesn't do, it takes the other side. */
  side?: 'top' | 'bottom';
  /** Pixels between the anchor and the arrow's tip */
  distance?: number;
  /** Closes it by itself after so many milliseconds. */
  duration?: number;
  /** It opens under a finger that still holds the anchor: letting go doesn't close it. */
  held?: boolean;
  /** The ground of the bubble, see `BubbleBox` */
  class?: string;
  onClose?: () => void;
}

/**
 * Shows a hint or a small menu in a bubble beside a control. A tap anywhere, Escape or the phone's back gesture
 * closes it; so does whatever opens or closes beneath it, and the function that it returns.
 */
export function showAnchoredPopup(anchor: Element, content: ComponentChildren, options: AnchoredPopupOptions = {}): () => void {
  const { side = 'top', distance = 4, duration, held, class: className, onClose } = options;
  // A hint may come late, when something else has opened over what it speaks of.
  if (anchor.closest('[inert], [data-state="covered"]')) {
    onClose?.();
    return () => {};
  }
  const layer = document.createElement('div');
  layer.popover = held ? 'manual' : 'auto';
  // The top layer lies outside the room's panel, whose colours the bubble shares.
  layer.className = `fixed inset-auto m-0 max-w-[min(320px,100vw-16px)] overflow-visible bg-transparent outline-none ${anchor.closest('.in-room') ? 'in-room' : ''}`;
  (document.querySelector('main') ?? document.body).append(layer);

  const target = anchor.getBoundingClientRect();
  const draw = (arrow: 'top' | 'bottom', arrowAt?: number) =>
    render(
      <BubbleBox arrow={arrow} arrowAt={arrowAt} class={className}>
        {content}
      </BubbleBox>,
      layer,
    );
  draw('bottom');
  layer.showPopover();

  const { width, height } = layer.getBoundingClientRect();
  const centre = target.left + target.width / 2;
  // On a wide window the app is a column in its middle.
  const app = (anchor.closest('#app') ?? document.body).getBoundingClientRect();
  const left = Math.min(Math.max(centre - width / 2, app.left + 8), app.right - width - 8);
  const fitsAbove = target.top - height - distance >= 0;
  const fitsBelow = target.bottom + height + distance <= innerHeight;
  const above = side === 'top' ? fitsAbove || !fitsBelow : !fitsBelow && fitsAbove;
  layer.style.left = `${left}px`;
  layer.style.top = `${above ? target.top - height - distance : target.bottom + distance}px`;
  draw(above ? 'bottom' : 'top', centre - left);

  // Whoever opened it with a key goes on in it, and comes back.
  if (held && anchor === document.activeElement) layer.querySelector('button')?.focus({ preventScroll: true });
  const close = () => {
    if (held && layer.contains(document.activeElement)) (anchor as HTMLElement).focus({ preventScroll: true });
    layer.hidePopover();
  };
  const untilClosed = new AbortController();
  if (held) {
    const options = { capture: true, signal: untilClosed.signal };
    document.addEventListener('pointerdown', ({ target }) => layer.contains(target as Node) || close(), options);
    document.addEventListener('keydown', ({ key }) => key === 'Escape' && close(), options);
  }
  const pages = openPages.peek();
  const stopWatching = openPages.subscribe((open) => open !== pages && close());
  const timer = duration === undefined ? undefined : setTimeout(close, duration);
  // It is gone at once, but its place stays for a moment: else the second half of a double tap falls on what lies beneath.
  layer.addEventListener('click', () => {
    const { width, height } = layer.getBoundingClientRect();
    Object.assign(layer.style, { width: `${width}px`, height: `${height}px` });
    // The anchor gets the focus back only from in here.
    if (layer.contains(document.activeElement)) {
      layer.tabIndex = -1;
      layer.focus({ preventScroll: true });
    }
    render(null, layer);
    setTimeout(close, DOUBLE_TAP_MS);
  });
  layer.addEventListener('toggle', (event) => {
    if ((event as ToggleEvent).newState === 'open') return;
    clearTimeout(timer);
    untilClosed.abort();
    stopWatching();
    render(null, layer);
    layer.remove();
    onClose?.();
  });
  return () => {
    if (layer.isConnected) close();
  };
}
