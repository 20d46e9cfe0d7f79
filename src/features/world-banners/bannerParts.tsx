/*
 * Turns the elements that rich banners are written in into Preact nodes. Each entry of the
 * vocabulary gets an element and, where it holds others, its children already drawn, and reads its
 * attributes through the small helpers above it. The helpers give a fallback for missing or
 * unknown words, so that a badly written attribute changes the look but doesn't stop the banner.
 */
import type { CSSProperties, VNode } from 'preact';
import type { Vocabulary } from '#ui/markup/MarkupView';
import { hasPicture } from '#ui/pictures/drawings';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { parseColour } from '#ui/tell/parseColour';

/**
 * Split at single spaces: a double one would put an empty name into the list.
 */
const attributes =
  'url type is-expand color font-size font-weight line-height main-align cross-align main-size ver-direct all-radius align p-top p-bottom p-start p-end m-top m-bottom m-start m-end'.split(
    ' ',
  );

const wordOf = (element: Element, name: string) => element.getAttribute(name)?.trim() ?? '';
/** What is no plain number, such as "12px", counts as left out. */
function numberOf(element: Element, name: string): number | undefined {
  // The text is tested first because Number('') is 0, which would turn a missing attribute into a
  // real zero. A written "0" stays 0.
  const text = wordOf(element, name);
  return text && Number.isFinite(Number(text)) ? Number(text) : undefined;
}
const sizeOf = (element: Element) => ({ width: numberOf(element, 'width'), height: numberOf(element, 'height') });
/**
 * The order is that of CSS, clockwise from the top, and whoever takes the four apart must keep to
 * it. A missing side is 0.
 */
const sidesOf = (element: Element, kind: 'm' | 'p') =>
  ['top', 'end', 'bottom', 'start'].map((side) => numberOf(element, `${kind}-${side}`) ?? 0) as [number, number, number, number];

const alongRun = (element: Element, name: string) => {
  const place = wordOf(element, name);
  return place === 'start' || place === 'end' ? place : 'center';
};
/** "bottom-start" and the like; "center" is the middle of both. */
function placeOf(element: Element, otherwise: string): CSSProperties {
  // "bottom-end" gives end and end. "center" has no second half, so the horizontal one falls back
  // to center too. Anything unknown, such as "left", is replaced as a whole by `otherwise`.
  const known = /^(?:(?:top|center|bottom)-(?:start|center|end)|center)$/;
  const asked = wordOf(element, 'align');
  const [vertical, horizontal = 'center'] = (known.test(asked) ? asked : otherwise).split('-');
  return { alignItems: { top: 'start', bottom: 'end' }[vertical!] ?? 'center', justifyItems: horizontal };
}

function weightOf(element: Element): number {
  // Takes "bold" and the full hundreds from 100 to 900; "650" or nothing becomes 400.
  const weight = wordOf(element, 'font-weight');
  return weight === 'bold' ? 700 : /^[1-9]00$/.test(weight) ? Number(weight) : 400;
}

function run(element: Element, children: VNode[], isRow: boolean): VNode {
  const direction = isRow ? 'row' : wordOf(element, 'ver-direct') === 'up' ? 'column-reverse' : 'column';
  // "max" fills the direction of the run, the width of a row or the height of a column. Otherwise
  // this is false, and spreading false adds nothing.
  const fills = wordOf(element, 'main-size') === 'max' && { [isRow ? 'width' : 'height']: '100%' };
  const places = { justifyContent: alongRun(element, 'main-align'), alignItems: alongRun(element, 'cross-align') };
  return (
    <span class="inline-flex max-w-full" style={{ flexDirection: direction, ...places, ...fills }}>
      {children}
    </span>
  );
}

/** A box with a link of its own: the banner takes the tap, and follows it. */
const tapped = (element: Element, [child]: VNode[]) => (
  <span class="inline-grid min-w-0" data-link={wordOf(element, 'url') || undefined}>
    {child}
  </span>
);

/**
 * Of what the service puts rich banners together, besides HTML. `pictures` are those of the banner's kind, which it
 * names "content1" to "content3".
 */
export const bannerParts = (pictures: readonly string[]): Vocabulary => ({
  attributes,
  parts: {
    flw_text(element) {
      // The line height is given in pixels but set as a ratio, so that it grows along with the
      // text: 18 over a size of 12 becomes 1.5. A size of 0 is divided as 12, which keeps the
      // ratio finite.
      const size = numberOf(element, 'font-size') ?? 12;
      const style = {
        color: parseColour(wordOf(element, 'color')),
        fontSize: `${size / 16}rem`, // grows with the reader's own text size
        fontWeight: weightOf(element),
        lineHeight: (numberOf(element, 'line-height') ?? 12) / (size || 12),
      };
      return (
        <span dir="auto" class={`line-clamp-2 ${wordOf(element, 'is-expand') === 'true' ? 'min-w-0' : 'shrink-0'}`} style={style}>
          {element.textContent}
        </span>
      );
    },
    // Draws its first child only, and cuts off what is larger than the given size. A side that
    // isn't given is left to the content.
    flw_box: (element, [child]) => (
      <span class="block shrink-0 overflow-hidden" style={sizeOf(element)}>
        {child}
      </span>
    ),
    flw_row: (element, children) => run(element, children, true),
    flw_column: (element, children) => run(element, children, false),
    flw_container(element, [child]) {
      const [paddingTop, paddingInlineEnd, paddingBottom, paddingInlineStart] = sidesOf(element, 'p');
      const [marginTop, marginInlineEnd, marginBottom, marginInlineStart] = sidesOf(element, 'm');
      const colour = wordOf(element, 'color');
      const style = {
        ...sizeOf(element),
        ...placeOf(element, 'top-center'),
        ...{ paddingTop, paddingInlineEnd, paddingBottom, paddingInlineStart, marginTop, marginInlineEnd, marginBottom, marginInlineStart },
        borderRadius: numberOf(element, 'all-radius'),
        background: colour.length > 7 ? parseColour(colour) : undefined, // without its opacity a ground isn't seen
      };
      return (
        <span class="grid shrink-0" style={style}>
          {child}
        </span>
      );
    },
    // All children share one grid cell, so they lie on top of each other, the later ones above the
    // earlier.
    flw_stack: (element, children) => (
      <span class="inline-grid overflow-hidden *:[grid-area:1/1]" style={placeOf(element, 'center')}>
        {children}
      </span>
    ),
    flw_inkwell: tapped,
    flw_tapdetector: tapped,
    img(element) {
      const { width = 100, height = 100 } = sizeOf(element);
      const source = wordOf(element, 'src');
      const own = /^content([1-3])$/.exec(source);
      // "content2" takes the second picture, at index 1. If the kind has none there, the address
      // is empty; any other source is used as it is.
      const address = own ? (pictures[Number(own[1]) - 1] ?? '') : source;
      const look = `shrink-0 overflow-hidden ${wordOf(element, 'style') === 'circle' ? 'rounded-full' : ''}`;
      // A name among the app's own drawings is drawn from there, and everything else is loaded as
      // an address.
      if (hasPicture(address)) return <Picture name={address} fit="cover" class={look} style={{ width, height }} />;
      return (
        <span class={look} style={{ width, height }}>
          <NetworkImageView address={address} shown={{ width, height }} class="size-full" />
        </span>
      );
    },
  },
});
