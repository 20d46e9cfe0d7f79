import type { ComponentChildren } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { type OpenPage, openOverlay, type PageLook, topPage } from '#core/pages/stack';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Scrim } from './Scrim';

/** Every sheet has a title, or else a name that only screen readers say. */
export type Named = { title: string; label?: undefined } | { title?: undefined; label: PlainMessageKey | { text: string } };

export type SheetOptions = Named & {
  /** The name in logs and statistics. */
  name?: string;
  /** Something at the end of the title's line. */
  trailing?: ComponentChildren;
  /** Free pixels above the highest sheet. Without it the sheet grows to nine tenths of the screen. */
  topGap?: number;
  /** A fixed height in pixels, for content that scrolls or loads; else the content decides. */
  height?: number;
  /** Whether a tap beside it, a pull and "back" close the sheet; yes, unless told otherwise. */
  dismissible?: boolean;
  /** Dims what lies behind; yes, unless told otherwise. */
  dimmed?: boolean;
  /** Dark, as sheets over a room are by themselves; one that is `bare` has to ask for it. */
  inRoom?: boolean;
  /** Draws the content alone: no panel, no handle. */
  bare?: boolean;
};

type Draw<Result> = (sheet: OpenPage<Result>) => ComponentChildren;

/**
 * Slides a sheet in from the bottom and completes with what it is closed with.
 *
 *     const size = await showSheet<Size>((sheet) => <SizePicker onPick={sheet.close} />, { title: … });
 */
export function showSheet<Result = void>(draw: Draw<Result>, options: SheetOptions): Promise<Result | undefined> {
  return openOverlay<Result>(options.name ?? 'sheet', sheetLook(draw, options));
}

/** The look of a page that comes as a sheet. */
export const sheetLook = <Result,>(draw: Draw<Result>, options: SheetOptions): PageLook => ({
  kind: 'sheet',
  draw: (page) => <Sheet page={page as OpenPage<Result>} draw={draw} options={options} />,
});

interface SheetProps<Result> {
  page: OpenPage<Result>;
  draw: Draw<Result>;
  options: SheetOptions;
}

function Sheet<Result>({ page, draw, options }: SheetProps<Result>) {
  const { title, label, trailing, topGap, height, dismissible = true, dimmed = true, bare } = options;
  const [inRoom] = useState(() => options.inRoom ?? (!bare && topPage.peek()?.look.isDark));
  const panel = useRef<HTMLDivElement>(null);
  page.mayLeave ??= () => dismissible;
  async function dismiss() {
    if (dismissible && (await page.mayLeave?.())) page.close();
    else if (panel.current) panel.current.style.translate = ''; // it may have been pulled down
  }
  const latest = useRef(dismiss);
  latest.current = dismiss;
  // Made once: the sheet may be drawn anew while a finger pulls it.
  const [pull] = useState(() => pullToClose(panel, () => void latest.current()));
  return (
    <div class={`flex size-full flex-col justify-end ${inRoom ? 'in-room' : ''}`}>
      <Scrim dimmed={dimmed} onTap={() => void dismiss()} />
      <div
        ref={panel}
        role="dialog"
        tabIndex={-1}
        aria-modal="true"
        aria-label={title ?? (typeof label === 'string' ? lookupMessage(label) : label?.text)}
        class={`sheet relative flex flex-col outline-none ${bare ? '' : 'overflow-hidden rounded-t-sheet bg-surface pb-[env(safe-area-inset-bottom)]'}`}
        style={{ height, maxHeight: topGap ? `calc(100% - ${topGap}px)` : '90%' }}
      >
        {!bare && (
          <div class="shrink-0 touch-none" {...pull}>
            <div data-handle class="grid h-7 place-items-center">
              <div class="h-1 w-9 rounded-full bg-ink/10" />
            </div>
            {title && (
              <div class="relative flex min-h-11 items-center justify-center px-16 pb-2">
                <h2 class="text-center font-bold text-base">{title}</h2>
                <div class="absolute inset-e-4">{trailing}</div>
              </div>
            )}
          </div>
        )}
        <div class="min-h-0 flex-1 overflow-y-auto overscroll-contain">{draw(page)}</div>
      </div>
    </div>
  );
}

const PULL_TO_CLOSE = 80;
const LARGEST_TAP = 4;

/** Lets the sheet follow a finger that pulls its upper edge down, and closes it when it was pulled far enough, or its handle tapped. */
function pullToClose(panel: { current: HTMLElement | null }, dismiss: () => void) {
  let start: number | undefined;
  let isOnHandle = false;
  const move = (distance: number) => {
    if (panel.current) panel.current.style.translate = distance > 0 ? `0 ${distance}px` : '';
  };
  const end = (event: PointerEvent) => {
    if (start === undefined) return;
    const distance = event.clientY - start;
    start = undefined;
    const isTap = isOnHandle && Math.abs(distance) <= LARGEST_TAP;
    if (event.type === 'pointerup' && (isTap || distance > PULL_TO_CLOSE)) dismiss();
    else move(0);
  };
  return {
    onPointerDown(event: PointerEvent & { currentTarget: HTMLElement }) {
      const target = event.target as Element;
      if (target.closest('button, a, input')) return;
      isOnHandle = target.closest('[data-handle]') !== null;
      start = event.clientY;
      event.currentTarget.setPointerCapture(event.pointerId);
    },
    onPointerMove: (event: PointerEvent) => start !== undefined && move(event.clientY - start),
    onPointerUp: end,
    onPointerCancel: end,
  };
}
