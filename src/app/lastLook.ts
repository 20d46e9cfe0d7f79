/** Where the page itself finds what home looked like last: it shows it before any of the app's code is there. */
export const LAST_LOOK = 'last_look';

/** What home looked like, with what it was drawn for: another width, or other styles, would show it broken. */
export interface LastLook {
  readonly html: string;
  readonly dir: string;
  readonly width: number;
  readonly styles: string;
}

/** The app's styles, by the name that they have in this version */
export const stylesOfPage = (): string => document.querySelector<HTMLLinkElement>('link[href*="/assets/index-"]')?.href ?? '';

/** The page's own script keeps here what was tapped before the app could hear it. */
interface Place extends HTMLElement {
  tapped?: Element;
}

const LONGEST_MS = 3000;
const CONTROLS = 'button, a, [role="tab"]';

/** What makes a control the same one as before, though the numbers in it may have changed. Some have only a picture that says what they are. */
function nameOf(control: Element): string {
  const picture = control.querySelector('[aria-label], [alt]:not([alt=""])');
  const words = `${control.getAttribute('aria-label') ?? ''}${control.textContent}`.replace(/\d+/g, '');
  return words || picture?.getAttribute('aria-label') || picture?.getAttribute('alt') || '';
}

/** The last look lies over the app until home has its rooms there. What was tapped on it is done then. */
export function leaveLastLook(): void {
  const place = document.getElementById('lastLook') as Place;
  const begin = performance.now();
  const look = () => {
    const room = document.querySelector('[data-page="main"] ul .grid > button');
    if (!room?.checkVisibility({ visibilityProperty: true }) && performance.now() - begin < LONGEST_MS)
      return void requestAnimationFrame(look);
    place.remove();
    tapAgain(place.tapped?.closest(CONTROLS));
  };
  look();
}

function tapAgain(tapped: Element | null | undefined) {
  const home = document.querySelectorAll<HTMLElement>(`[data-page="main"] :is(${CONTROLS})`);
  const name = tapped && nameOf(tapped);
  if (name) [...home].find((control) => nameOf(control) === name)?.click();
}
