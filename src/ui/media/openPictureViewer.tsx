import type { Point, SlideData } from 'photoswipe';
import { type ComponentChildren, render } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { logError } from '#core/log';
import { type OpenPage, openOverlay } from '#core/pages/stack';
import { ServiceError } from '#core/rpc';
import type { Scope } from '#core/scope';
import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { showActionSheet, showRequestError } from '../overlay';
import { Picture } from '../pictures/Picture';
import { savePicture } from './savePicture';

const HELD_MS = 500;
const HELD_STILL_PX = 10;

export interface ViewerOptions {
  /** Which picture comes first */
  start?: number;
  /** The small picture that was tapped: the large one grows out of it. */
  from?: Element;
  /** Listens, until the scope ends, for pictures that come while it is open; they stand at the end. */
  follow?: (add: (address: string) => void, scope: Scope) => void;
  /** Told which picture is held, to offer what can be done with it. Unless told otherwise, it can be saved. */
  onHold?: (index: number, close: () => void) => void;
  /** Offers to take a picture away, and closes when the person does. */
  onRemove?: (index: number) => void;
  /** Something to do with the picture that is shown, at the lower end; closes when the person does it. */
  button?: { label: string; onPress: (index: number) => void } | undefined;
  /** Stands over the lower end of the pictures: whose they are, and what can be done about them. */
  caption?: ((page: OpenPage) => ComponentChildren) | undefined;
}

/**
 * Shows pictures one at a time on the whole screen: swiped, enlarged with two fingers, and closed by pulling them away,
 * or with a tap where nothing stands over them. Completes when it has closed.
 */
export const openPictureViewer = (addresses: readonly string[], options: ViewerOptions = {}): Promise<unknown> =>
  openOverlay('picture_viewer', {
    kind: 'dialog',
    draw: (page) => <PictureViewer page={page} addresses={addresses} options={options} />,
  });

interface PictureViewerProps {
  page: OpenPage;
  addresses: readonly string[];
  options: ViewerOptions;
}

function PictureViewer({ page, addresses, options }: PictureViewerProps) {
  const host = useRef<HTMLDivElement>(null);
  useEffect(() => {
    show(host.current!, page, addresses, options).catch((error) => {
      logError('picture_viewer', 'it can not be shown', error);
      if (error instanceof ServiceError) showRequestError(error); // its code comes with the first picture
      page.close();
    });
  }, []);
  return (
    <div ref={host} dir="ltr" class="isolate grid size-full place-items-center text-white">
      <LoadingMark size={32} class="animate-appear-late" />
    </div>
  );
}

async function show(host: HTMLElement, page: OpenPage, addresses: readonly string[], options: ViewerOptions) {
  const { start = 0, from, follow, onRemove, button, caption, onHold = (index) => offerToSave(addresses[index]!) } = options;
  const [{ default: PhotoSwipe }] = await Promise.all([import('photoswipe'), import('photoswipe/style.css')]);
  if (page.scope.ended) return;
  const small = from?.querySelector('img');
  const pictures: SlideData[] = addresses.map((src, index) =>
    index === start && small
      ? { src, element: small, msrc: small.currentSrc, width: small.naturalWidth, height: small.naturalHeight }
      : { src },
  );
  // What stands over a picture goes with a tap, and comes back with the next one.
  const onTap = caption ? 'toggle-controls' : 'close';
  const viewer = new PhotoSwipe({
    dataSource: pictures,
    index: start,
    appendToEl: host,
    getViewportSizeFn: () => ({ x: host.clientWidth, y: host.clientHeight }),
    bgOpacity: 1,
    loop: false,
    zoom: false,
    trapFocus: false, // the app's layers see to it
    tapAction: onTap,
    imageClickAction: onTap,
    bgClickAction: 'close',
    initialZoomLevel: wholeScreen,
    secondaryZoomLevel: (zoom) => 2.5 * wholeScreen(zoom),
    maxZoomLevel: (zoom) => 5 * wholeScreen(zoom),
    wheelToZoom: true,
    errorMsg: lookupMessage('control_load_failed'),
    closeTitle: lookupMessage('cancel'),
  });

  // The size of most pictures is known only when they are here.
  viewer.on('loadComplete', ({ content, slide }) => {
    const { element, data } = content;
    if (!(element instanceof HTMLImageElement) || !element.naturalWidth) return;
    if (data.width && Math.abs(Number(data.width) / Number(data.height) - element.naturalWidth / element.naturalHeight) < 0.01) return;
    data.width = element.naturalWidth;
    data.height = element.naturalHeight;
    viewer.refreshSlideContent(slide.index);
  });
  viewer.addFilter('thumbBounds', (bounds) => {
    const { left, top } = host.getBoundingClientRect();
    return bounds ? { ...bounds, x: bounds.x - left, y: bounds.y - top } : bounds!;
  });
  if (onRemove) {
    viewer.on('uiRegister', () =>
      viewer.ui?.registerElement({
        name: 'remove',
        order: 9, // before the button that closes
        isButton: true,
        title: lookupMessage('control_remove'),
        ariaLabel: lookupMessage('control_remove'),
        html: '',
        onInit: (button) => render(<Picture name="assets/ugc/ico_nav_delete.webp" class="m-auto size-6" />, button),
        onClick: () => {
          onRemove(viewer.currIndex);
          viewer.close();
        },
      }),
    );
  }
  if (button) {
    viewer.on('uiRegister', () =>
      viewer.ui?.registerElement({
        name: 'button',
        appendTo: 'root',
        html: '',
        onInit: (place) => {
          place.className = 'absolute inset-x-0 bottom-[max(24px,env(safe-area-inset-bottom))] z-10 grid place-items-center';
          const press = () => {
            viewer.close();
            button.onPress(viewer.currIndex);
          };
          render(<ViewerButton label={button.label} onPress={press} />, place);
        },
      }),
    );
  }
  if (caption) {
    let shown = start;
    viewer.on('change', () => {
      if (viewer.currIndex !== shown) viewer.element?.classList.remove('pswp--ui-visible');
      shown = viewer.currIndex;
    });
    viewer.on('uiRegister', () =>
      viewer.ui?.registerElement({
        name: 'caption',
        appendTo: 'root',
        html: '',
        onInit: (place) => {
          place.dir = document.documentElement.dir;
          place.className =
            'in-room absolute inset-x-0 bottom-0 z-10 bg-linear-to-t from-black/80 to-transparent px-4 pt-10 pb-[max(8px,env(safe-area-inset-bottom))]';
          place.addEventListener('pointerdown', (event) => event.stopPropagation()); // to hold a button isn't to hold the picture
          render(caption(page), place);
          page.scope.own(() => render(null, place));
        },
      }),
    );
  }
  viewer.on('keydown', (event) => !page.isOnTop.peek() && event.preventDefault()); // somebody writes above it
  viewer.on('destroy', () => page.close());
  page.scope.own(() => viewer.close());
  const wasHeld = watchHolding(host, () => onHold(viewer.currIndex, page.close));
  for (const event of ['tapAction', 'imageClickAction', 'bgClickAction'] as const) {
    viewer.on(event, (tap) => wasHeld() && tap.preventDefault());
  }
  viewer.init();
  follow?.((src) => {
    pictures.push({ src });
    viewer.refreshSlideContent(pictures.length - 1);
    viewer.dispatch('change'); // the counter and the arrows
  }, page.scope);
}

const ViewerButton = ({ label, onPress }: { label: string; onPress: () => void }) => (
  <button type="button" class="pressable min-h-11 rounded-full border-2 border-white/10 bg-black/40 px-9 font-semibold" onClick={onPress}>
    {label}
  </button>
);

/** As large as the screen allows, also where only the size of a small picture is known. */
const wholeScreen = ({ panAreaSize, elementSize }: { panAreaSize: Point | null; elementSize: Point | null }): number =>
  panAreaSize && elementSize ? Math.min(panAreaSize.x / elementSize.x, panAreaSize.y / elementSize.y) : 1;

/** What comes from this device is there already. */
function offerToSave(address: string) {
  if (!address.startsWith('blob:'))
    void showActionSheet([{ label: lookupMessage('save_image'), action: () => savePicture(address) }], { label: 'my_photo' });
}

/** Runs `onHold` when a finger stays where it is, or at the right mouse button. Tells whether the last touch was such. */
function watchHolding(element: HTMLElement, onHold: () => void): () => boolean {
  let held = false;
  let timer: ReturnType<typeof setTimeout>;
  let from = { x: 0, y: 0 };
  const stop = () => clearTimeout(timer);
  function hold() {
    stop();
    if (!held) onHold();
    held = true;
  }
  element.addEventListener('pointerdown', ({ clientX: x, clientY: y, isPrimary }) => {
    stop();
    held = false;
    from = { x, y };
    if (isPrimary) timer = setTimeout(hold, HELD_MS);
  });
  element.addEventListener('pointermove', ({ clientX, clientY }) => {
    if (Math.hypot(clientX - from.x, clientY - from.y) > HELD_STILL_PX) stop();
  });
  element.addEventListener('pointerup', stop);
  element.addEventListener('pointercancel', stop);
  element.addEventListener('contextmenu', (event) => {
    event.preventDefault();
    hold();
  });
  return () => held;
}
