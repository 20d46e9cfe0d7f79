import { batch, signal } from '@preact/signals';

export type ChromeMode = 'bar' | 'full' | 'back';
const modes: readonly ChromeMode[] = ['bar', 'full', 'back'];

/** "0xFF1D2D46" and "4280102214" as a colour for styles; nothing when it is neither. */
function colourOf(text: string | null | undefined): string | undefined {
  const number = text?.trim() ? Number(text) : Number.NaN;
  if (!Number.isInteger(number) || number < 0 || number > 0xffffffff) return undefined;
  const [alpha, red, green, blue] = [24, 16, 8, 0].map((shift) => Math.floor(number / 2 ** shift) % 256);
  return `rgb(${red} ${green} ${blue} / ${(alpha! / 255).toFixed(3)})`;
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
    background: colourOf(query.get('backgroundColor')),
    rightButton: signal<{ icon: string; action: string } | undefined>(undefined),
    hasCloseButton: signal(false),
    /** The host of a page that isn't the app's own: nothing that the page says can hide it. */
    host: signal(''),
    /** A game fetches what it needs, and says when it is ready. */
    isGameLoading: signal(query.get('view_type') === 'gameBS'),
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
      chrome.mode.value = modes[mode] ?? 'bar';
    },
    setTitleBar(bar: { title: string; backgroundColor: string; titleTextColor: string; gobackColor: string }) {
      batch(() => {
        if (bar.title) chrome.title.value = bar.title;
        if (bar.backgroundColor) chrome.barColour.value = colourOf(bar.backgroundColor);
        if (bar.titleTextColor) chrome.titleColour.value = colourOf(bar.titleTextColor);
        if (bar.gobackColor) chrome.backColour.value = colourOf(bar.gobackColor);
      });
    },
  };
}

export type WebChrome = ReturnType<typeof createChrome>;
