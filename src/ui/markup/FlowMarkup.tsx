/*
 * Turns banner markup into Preact nodes. FlowMarkup hands MarkupView the HTML, the names it may
 * use and a builder made from the settings. The builder looks an element up by name in a table,
 * and the entries that hold others call it again for the elements inside them, so drawing goes
 * down the tree. Attributes are read by small helpers that answer a missing or malformed value
 * with a fallback or undefined, so it changes the look without stopping the drawing.
 */
import type { ComponentChild, ComponentChildren, CSSProperties } from 'preact';
import { useEffect } from 'preact/hooks';
import { NetworkImageView } from '../pictures/NetworkImageView';
import type { PictureName } from '../pictures/names';
import { Picture } from '../pictures/Picture';
import { TapGuard } from '../TapGuard';
import { type ElementBuilder, MarkupView } from './MarkupView';

interface FlowMarkupSettings {
  /** The pictures that the text calls "content1", "content2" and "content3" */
  contents: readonly (string | undefined)[];
  onLinkTap: (address: string) => void;
  /** Told when something to tap has come into view. */
  onLinkShown?: (address: string) => void;
}

/** Banners written by the server: HTML with a few elements of its own for boxes, rows, texts and places to tap. */
export function FlowMarkup({ html, settings, class: className }: { html: string; settings: FlowMarkupSettings; class?: string }) {
  return (
    <MarkupView html={html} vocabulary={vocabulary} build={buildFlowElement(settings)} onLinkTap={settings.onLinkTap} class={className} />
  );
}

/**
 * The flw_ names here are the same as the keys of the table in buildFlowElement and are kept in
 * step by hand; img is only in the table, as HTML has it already.
 */
const vocabulary = {
  tags: ['flw_text', 'flw_box', 'flw_row', 'flw_container', 'flw_column', 'flw_inkwell', 'flw_tapdetector', 'flw_stack'],
  attributes: [
    ...['font-size', 'font-weight', 'color', 'line-height', 'is-expand', 'width', 'height', 'all-radius', 'align', 'url', 'type'],
    ...['main-align', 'cross-align', 'main-size', 'ver-direct'],
    ...['p-top', 'p-bottom', 'p-start', 'p-end', 'm-top', 'm-bottom', 'm-start', 'm-end'],
  ],
};

function buildFlowElement(settings: FlowMarkupSettings): ElementBuilder {
  // An element that the table lacks gives undefined, and childrenOf then drops it with everything
  // inside it.
  const build: ElementBuilder = (element) => elements[element.localName]?.(element);
  // Goes through elements only, so white space and loose text between them are not drawn; text
  // shows only through flw_text.
  const childrenOf = (element: Element) => Array.from(element.children, build).filter((child) => child !== undefined);
  // For elements that hold a single child: the first one that the table knows is kept and later
  // ones are dropped.
  const firstChildOf = (element: Element) => childrenOf(element)[0] ?? null;

  const elements: Record<string, ((element: Element) => ComponentChild) | undefined> = {
    flw_text: (element) => {
      // Only a missing or malformed size becomes 12; a written 0 stays 0. Preact adds "px" to a
      // plain font size but not to a line height, where 12 would mean twelve times the font size,
      // so that one carries its unit.
      const size = number(element, 'font-size') ?? 12;
      const style = {
        fontSize: size,
        fontWeight: fontWeight(element.getAttribute('font-weight')),
        color: flowColor(element.getAttribute('color')),
        lineHeight: `${number(element, 'line-height') ?? 12}px`,
      };
      // With is-expand the text may shrink below its natural width, which is what lets it be cut
      // short in a narrow row; otherwise it keeps its full width.
      return (
        <span class={`truncate ${element.getAttribute('is-expand') === 'true' ? 'min-w-0 flex-initial' : 'shrink-0'}`} style={style}>
          {element.textContent}
        </span>
      );
    },
    flw_box: (element) => <div style={sizeOf(element)}>{firstChildOf(element)}</div>,
    flw_row: (element) => run(element, 'row', childrenOf(element)),
    flw_column: (element) => run(element, 'column', childrenOf(element)),
    flw_container: (element) => {
      // Falls back to 0 because one undefined side would make the whole padding or margin
      // shorthand invalid.
      const side = (name: string) => number(element, name) ?? 0;
      const style = {
        ...sizeOf(element),
        ...place(element, 'top-center'),
        background: flowColor(element.getAttribute('color')),
        borderRadius: side('all-radius'),
        paddingBlock: `${side('p-top')}px ${side('p-bottom')}px`,
        paddingInline: `${side('p-start')}px ${side('p-end')}px`,
        marginBlock: `${side('m-top')}px ${side('m-bottom')}px`,
        marginInline: `${side('m-start')}px ${side('m-end')}px`,
      };
      return (
        <div class="grid" style={style}>
          {firstChildOf(element)}
        </div>
      );
    },
    img: (element) => {
      const source = element.getAttribute('src') ?? '';
      // "content2" gives "2" and so the second entry, contents[1]. Any other source, "content4"
      // included, is taken as an address itself. When the entry is undefined, the span stays empty
      // but keeps its size, so the layout doesn't move.
      const name = /^content([123])$/.exec(source)?.[1];
      const address = name ? settings.contents[Number(name) - 1] : source;
      const style = { width: number(element, 'width') ?? 100, height: number(element, 'height') ?? 100 };
      return (
        <span
          class={`inline-block shrink-0 overflow-hidden ${element.getAttribute('style') === 'circle' ? 'rounded-[50%]' : ''}`}
          style={style}
        >
          {address?.startsWith('assets/') ? (
            <Picture name={address as PictureName} class="size-full" />
          ) : (
            address && <NetworkImageView address={address} class="size-full" />
          )}
        </span>
      );
    },
    flw_inkwell: (element) => (
      <FlowLink address={element.getAttribute('url') ?? ''} settings={settings}>
        {firstChildOf(element)}
      </FlowLink>
    ),
    flw_tapdetector: (element) => elements.flw_inkwell!(element),
    // All children share one grid cell, so later ones lie over earlier ones, and align places them
    // all alike.
    flw_stack: (element) => (
      <div class="grid overflow-hidden *:col-start-1 *:row-start-1" style={place(element, 'center')}>
        {childrenOf(element)}
      </div>
    ),
  };
  return build;
}

function FlowLink({ address, settings, children }: { address: string; settings: FlowMarkupSettings; children: ComponentChildren }) {
  // Runs when the link is mounted and again when its address changes, not on scrolling. Settings
  // are left out of the dependencies, so a new settings object alone doesn't report the link
  // again.
  useEffect(() => settings.onLinkShown?.(address), [address]);
  return <TapGuard onTap={() => settings.onLinkTap(address)}>{children}</TapGuard>;
}

/**
 * Empty text is sorted out first because Number('') would be 0. "12" gives 12 and "0" gives 0,
 * while "12px" and "Infinity" give undefined.
 */
function number(element: Element, name: string): number | undefined {
  const text = element.getAttribute(name)?.trim();
  return text && Number.isFinite(Number(text)) ? Number(text) : undefined;
}

const sizeOf = (element: Element): CSSProperties => ({ width: number(element, 'width'), height: number(element, 'height') });

/**
 * Takes "bold" and the hundreds from 100 to 900; others, such as "w600" or "650", fall back to
 * 400.
 */
function fontWeight(text: string | null): number {
  if (text === 'bold') return 700;
  return /^[1-9]00$/.test(text ?? '') ? Number(text) : 400;
}

/** Colours are written "#AARRGGBB"; without the first two digits they are see-through. */
function flowColor(text: string | null): string {
  // CSS wants the opacity last, so the first two digits move to the end: "#80FF0000" becomes
  // "#FF000080". Shorter values are filled with zeros in front, which makes the opacity 00.
  const value = /^.([\da-f]{1,8})$/i.exec(text ?? '')?.[1]?.padStart(8, '0');
  return value ? `#${value.slice(2)}${value.slice(0, 2)}` : 'transparent';
}

const edges = { start: 'start', end: 'end', top: 'start', bottom: 'end', center: 'center' } as const;

/** Where a child stands in its box, by names like "top-start" or "center". */
function place(element: Element, usual: string): CSSProperties {
  const known = /^(?:(top|center|bottom)-(start|center|end)|center)$/;
  // "top-start" gives block "top" and inline "start". A missing or unknown name, a lone "top" for
  // example, falls back to the usual one, which must itself match the pattern or the destructuring
  // throws.
  const [name, block = 'center', inline = 'center'] = known.exec(element.getAttribute('align') ?? '') ?? known.exec(usual)!;
  if (name === 'center') return { placeItems: 'center' };
  return { alignItems: edges[block as keyof typeof edges], justifyItems: edges[inline as keyof typeof edges] };
}

/**
 * Lays children out as a flex row or column. Upwards, a column is reversed, and its "flex-start"
 * then means the bottom, where a plain "start" would still mean the top. A row keeps its order and
 * only swaps start and end across it.
 */
function run(element: Element, direction: 'row' | 'column', children: ComponentChildren) {
  const align = (name: string) => {
    const value = element.getAttribute(name);
    // Values other than start and end, "space-between" for example, count as center.
    return value === 'start' || value === 'end' ? value : 'center';
  };
  const upwards = element.getAttribute('ver-direct') === 'up';
  const turned = { start: 'end', end: 'start', center: 'center' } as const;
  const style: CSSProperties = {
    flexDirection: direction === 'column' && upwards ? 'column-reverse' : direction,
    justifyContent: align('main-align') === 'center' ? 'center' : `flex-${align('main-align')}`,
    alignItems: direction === 'row' && upwards ? turned[align('cross-align')] : align('cross-align'),
    [direction === 'row' ? 'width' : 'height']: element.getAttribute('main-size') === 'max' ? '100%' : 'fit-content',
  };
  return (
    <div class="flex max-w-full" style={style}>
      {children}
    </div>
  );
}
