/*
 * Lays a modal dialog over the whole page and draws in it a frame around the given element, with
 * the caller's content below. The frame's huge shadow does the darkening. The element is measured
 * once, so the frame doesn't follow later scrolling or resizing.
 */
import { type ComponentChildren, render } from 'preact';

const MARGIN = 4;

/** Darkens the page but for one thing on it, and says something about that until the person has read it. */
export function showSpotlight(place: Element, content: (close: () => void) => ComponentChildren): Promise<void> {
  const { left, top, width, height, bottom } = place.getBoundingClientRect();
  const layer = document.createElement('dialog');
  layer.className = 'fixed inset-0 m-0 size-full max-h-none max-w-none overflow-hidden bg-transparent backdrop:bg-transparent';
  (document.querySelector('main') ?? document.body).append(layer);
  const hole = { left: left - MARGIN, top: top - MARGIN, width: width + 2 * MARGIN, height: height + 2 * MARGIN };
  render(
    <>
      <div class="pointer-events-none absolute rounded-card shadow-[0_0_0_200vmax_rgb(30_30_30/90%)]" style={hole} />
      <div class="absolute flex flex-col items-center gap-4 text-center text-white" style={{ left, width, top: bottom + 24 }}>
        {content(() => layer.close())}
      </div>
    </>,
    layer,
  );
  layer.showModal();
  return new Promise((resolve) => {
    // Escape closes a modal dialog too, so cleaning up and resolving hang on this event and not on
    // the callback given to the content.
    layer.addEventListener('close', () => {
      render(null, layer);
      layer.remove();
      resolve();
    });
  });
}
