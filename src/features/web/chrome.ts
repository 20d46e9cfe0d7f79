import { batch, signal } from '@preact/signals';
import type { SetTitleBar } from '#proto/js_api/js_api_pb';

export type ChromeMode = 'bar' | 'full' | 'back';
const modes: readonly ChromeMode[] = ['bar', 'full', 'back'];

/** "0xFF1D2D46" and "4280102214" as alpha, red, green and blue; nothing when it is neither. */
function partsOf(text: string | null | undefined): readonly number[] | undefined {
  const number = text?.trim() ? Number(text) : Number.NaN;
  if (!Number.isInteger(number) || number < 0 || number > 0xffffffff) return undefined;
  return [24, 16, 8, 0].map((shift) => Math.floor(number / 2 ** shift) % 256);
}

function colourOf(text: string | null | undefined): string | undefined {
  const [alpha = 0, ...colour] = partsOf(text) ?? [];
  return colour.length ? `rgb(${colour.join(' ')} / ${(alpha / 255).toFixed(3)})` : undefined;
}

/** What a page asks for later covers what lies behind it, whatever it says; what can't be read is the app's own ink. */
const opaque = (text: string): string => `rgb(${(partsOf(text) ?? [255, 29, 45, 70]).slice(1).join(' ')})`;

/** Games of one kind say when they are ready; those that tell in their own parameters that they are games don't. */
function tellsWhenReady(query: URLSearchParams): boolean {
  if (query.get('view_type') !== 'gameBS') return false;
  try {
    return JSON.parse(decodeURIComponent(query.get('ext_params') ?? '{}'))?.type !== 'game';
  } catch {
    return false; // nobody knows what it is then
  }
}

/** Where the way back stands over a page without a bar, in pixels */
export interface BackFrame {
  top?: number;
  width?: number;
  height?: number;
}

/** What stands around a web page. Its address says how it begins; the page itself may change it. */
export function createChrome(address: string) {
  const query = new URL(address).searchParams;
  const chrome = {
    mode: signal<ChromeMode>(modes[Number(query.get('fullScreen') ?? 0)] ?? 'bar'),
    title: signal(''),
    barColour: signal(colourOf(query.get('actionbarbgcolor'))),
    titleColour: signal(colourOf(query.get('titletextcolor'))),
    backColour: signal(colourOf(query.get('gobackcolor'))),
    backFrame: signal<BackFrame>({}),
    background: colourOf(query.get('backgroundColor')),
    rightButton: signal<{ icon: string; action: string } | undefined>(undefined),
    hasCloseButton: signal(false),
    /** The host of a page that isn't the app's own: nothing that the page says can hide it. */
    host: signal(''),
    /** A game fetches what it needs, and says when it is ready. */
    isGameLoading: signal(tellsWhenReady(query)),
    /** Asks before the person leaves. */
    asksToLeave: signal(query.get('leavedialog') === '1'),
  };
  return {
    ...chrome,
    /** The page belongs to somebody else, and has to look so. */
    showHost() {
      batch(() => {
        chrome.host.value = new URL(address).host;
        chrome.mode.value = 'bar';
        chrome.isGameLoading.value = false; // nobody would hear that it is ready
        for (const colour of [chrome.barColour, chrome.titleColour, chrome.backColour]) colour.value = undefined;
      });
    },
    setFullScreen(mode: number) {
      chrome.mode.value = modes[mode] ?? chrome.mode.peek();
    },
    /** What is empty or nothing stays as it was. */
    setTitleBar(bar: SetTitleBar) {
      const { gobackButtonMarginTop: top, gobackButtonWidth: width, gobackButtonHeight: height } = bar;
      batch(() => {
        if (bar.title) chrome.title.value = bar.title;
        if (bar.backgroundColor) chrome.barColour.value = opaque(bar.backgroundColor);
        if (bar.titleTextColor) chrome.titleColour.value = opaque(bar.titleTextColor);
        if (bar.gobackColor) chrome.backColour.value = colourOf(bar.gobackColor);
        const frame = Object.entries({ top, width, height }).filter(([, pixels]) => pixels > 0);
        if (frame.length) chrome.backFrame.value = { ...chrome.backFrame.peek(), ...Object.fromEntries(frame) };
      });
    },
  };
}

export type WebChrome = ReturnType<typeof createChrome>;
