const LARGEST_CLICK = 5;
/** Who pulls less has not decided for the next item. */
const LEAST_PULL = 30;
const SETTLES_MS = 600;

/** What can be moved sideways under the mouse: a row of chips, of people, of banners. Pages beneath tabs keep still: there one marks text. */
function stripAt(target: EventTarget | null): HTMLElement | undefined {
  for (let element = target instanceof Element ? target : null; element instanceof Element; element = element.parentElement) {
    if (element.matches('input, textarea, [contenteditable], :has(> [role="tabpanel"])')) return undefined;
    const { overflowX, touchAction } = getComputedStyle(element);
    if (touchAction === 'none') return undefined; // it follows the finger in a way of its own
    const scrolls = overflowX === 'auto' || overflowX === 'scroll';
    if (!scrolls || !(element instanceof HTMLElement)) continue;
    if (element.scrollHeight > element.clientHeight + 1) return undefined;
    if (element.scrollWidth > element.clientWidth + 1) return element;
  }
  return undefined;
}

/** Strips on their way to a place of rest; until they are there, the browser must not snap them. */
const settling = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>();

/** Brings what is nearest into the place where the strip's items rest, on the side towards which it was pulled. */
function settle(strip: HTMLElement, pulled: number): void {
  const free = () => strip.style.removeProperty('scroll-snap-type');
  const { left, width } = strip.getBoundingClientRect();
  const isCentred = (item: Element) => getComputedStyle(item).scrollSnapAlign.includes('center');
  const away = (item: Element) => {
    const box = item.getBoundingClientRect();
    return isCentred(item) ? box.left + box.width / 2 - left - width / 2 : box.left - left;
  };
  const isMeant = (item: Element) => Math.abs(pulled) < LEAST_PULL || away(item) * pulled <= 0;
  const [next] = Array.from(strip.children)
    .filter(isMeant)
    .sort((one, other) => Math.abs(away(one)) - Math.abs(away(other)));
  if (!next || getComputedStyle(next).scrollSnapAlign === 'none') return void free();
  strip.scrollBy({ left: away(next), behavior: 'smooth' });
  settling.set(strip, setTimeout(free, SETTLES_MS));
}

/** A mouse moves strips as a finger does: it has no other way to what lies beyond their end. */
export function dragStrips(): void {
  let held: { strip: HTMLElement; x: number; scrolled: number } | undefined;
  let pulled = 0;

  addEventListener('pointerdown', ({ pointerType, button, target, clientX: x }) => {
    const strip = pointerType === 'mouse' && button === 0 ? stripAt(target) : undefined;
    held = strip && { strip, x, scrolled: strip.scrollLeft };
    pulled = 0;
  });
  addEventListener('pointermove', ({ clientX, pointerId }) => {
    if (!held || (!pulled && Math.abs(clientX - held.x) <= LARGEST_CLICK)) return;
    const { strip } = held;
    if (!pulled) {
      strip.setPointerCapture(pointerId);
      clearTimeout(settling.get(strip));
      held.scrolled = strip.scrollLeft;
      strip.style.scrollSnapType = 'none';
    }
    pulled = clientX - held.x || pulled;
    strip.scrollTo({ left: held.scrolled - pulled, behavior: 'instant' });
  });
  const end = () => {
    if (held && pulled) settle(held.strip, pulled);
    held = undefined;
    setTimeout(() => {
      pulled = 0; // after the click that still belongs to it
    });
  };
  addEventListener('pointerup', end);
  addEventListener('pointercancel', end);
  addEventListener('blur', end);

  // Neither a picture nor its words come along, and what lies under the mouse at the end wasn't meant.
  const refuse = (event: Event) => held && event.preventDefault();
  addEventListener('dragstart', refuse);
  addEventListener('selectstart', refuse);
  const swallow = (event: Event) => {
    if (!pulled) return;
    event.stopPropagation();
    event.preventDefault();
  };
  addEventListener('click', swallow, { capture: true });
}
