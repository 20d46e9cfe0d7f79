/*
 * Photographs places of the app in one or more looks and lays the pictures of each look out on an
 * HTML page and on large sheets. One browser serves several lanes, each with a service of its own,
 * and the lanes take names from a shared list until it is empty. For each look the old pictures
 * are removed, the places seen signed out come first, then those seen signed in, and at last
 * `layOut` gathers the pictures. A place that fails is reported on the console and doesn't stop
 * the run.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { parseArgs } from 'node:util';
import { type Browser, type BrowserContextOptions, chromium, type Page } from '@playwright/test';
import { startService } from '#server/start';
import { findChromium } from './chromium';
import { prepareEmily } from './emily';
import { type Place, placesOf } from './places';
import { signIn } from './signIn';

const phone: BrowserContextOptions = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true };
/**
 * A browser context's options plus two of our own, which `open` takes out before it creates the
 * context.
 */
interface Look extends BrowserContextOptions {
  textSize?: string;
  /** So long after a page has come to rest, for what moves or comes by itself */
  after?: number;
}
/**
 * The keys are what `--looks` accepts, and they name the folders and sheets. What stands after
 * `...phone` overrides it. Each look needs a viewport, since `layOut` reads its width.
 */
const looks: Readonly<Record<string, Look>> = {
  phone,
  small: { ...phone, viewport: { width: 320, height: 640 } },
  sideways: { ...phone, viewport: { width: 844, height: 340 } },
  tablet: { viewport: { width: 768, height: 1024 } },
  desktop: { viewport: { width: 1440, height: 900 } },
  arabic: { ...phone, locale: 'ar-EG' },
  russian: { ...phone, viewport: { width: 360, height: 616 }, locale: 'ru-RU' },
  egypt: { ...phone, viewport: { width: 360, height: 616 }, locale: 'ar-EG' },
  large: { ...phone, textSize: '150%' },
  dark: { ...phone, colorScheme: 'dark' },
  moving: { ...phone, reducedMotion: 'no-preference', after: 5000 },
};
/** So many pages are photographed at a time. */
const LANES = Number(process.env.LANES) || Math.max(3, Math.floor(availableParallelism() * 0.75));

const { values: wanted } = parseArgs({
  options: {
    only: { type: 'string', default: '' },
    looks: { type: 'string', default: 'phone' },
    every: { type: 'boolean', default: false },
    out: { type: 'string', default: 'screens' },
  },
});
/**
 * Without `--only` the pattern is empty and matches every name.
 */
const only = new RegExp(wanted.only, 'i');
const out = resolve(wanted.out);

/** Waits until the page has rested for a moment: nothing loads, and all pictures in sight are there. */
async function settle(page: Page): Promise<void> {
  // This function runs inside the page, so it can't use anything from outside its own body.
  const isResting = () => {
    const isSeen = (element: Element) => {
      const { top, bottom, left, right } = element.getBoundingClientRect();
      return bottom > 0 && top < innerHeight && right > 0 && left < innerWidth && element.checkVisibility({ visibilityProperty: true });
    };
    // Marks up to 18 pixels wide don't count as waiting, nor do those outside the window.
    const isWaiting = [...document.querySelectorAll('svg:has(.animate-voice), [aria-busy="true"]')].some(
      (mark) => mark.clientWidth > 18 && isSeen(mark),
    );
    // A picture out of sight may load only when somebody scrolls to it, so waiting for it could
    // take forever.
    const isWhole = [...document.images].every((image) => image.complete || !isSeen(image));
    return !document.getElementById('start') && !isWaiting && isWhole && document.fonts.status === 'loaded';
  };
  const ends = Date.now() + 30_000;
  // Six good looks in a row, 150 ms apart, make at least 900 ms of rest, and a single bad one
  // starts the count again. A look that fails, as in the middle of a navigation, counts as bad.
  // After 30 seconds it gives up without an error, and the picture is taken as things are.
  for (let rested = 0; rested < 6 && Date.now() < ends; await page.waitForTimeout(150)) {
    rested = (await page.evaluate(isResting).catch(() => false)) ? rested + 1 : 0;
  }
}

const tell = (place: string, error: unknown) =>
  console.log(`  ${place}: ${error instanceof Error ? error.message.split('\n', 2).join(' ') : error}`);

async function photograph(page: Page, { name, over, at, act }: Place, look: string): Promise<void> {
  try {
    // A tab that was in a room a moment ago goes back there by itself.
    await page.evaluate(() => sessionStorage.clear()).catch(() => {});
    // The addresses differ only after the #, and going from one to another would keep the running
    // app. The blank page between makes the app start afresh for each place. Within a place that
    // is wanted: `at` opens on top of `over`, in the same app.
    await page.goto('about:blank');
    for (const address of over ? [over, at] : [at]) {
      await page.goto(`/#/${address}`);
      await settle(page);
    }
    if (act) await act(page).then(() => settle(page));
    await page.waitForTimeout(looks[look]!.after ?? 0);
  } catch (error) {
    tell(`${look}/${name}`, error);
  }
  // This stands outside the try, so a place that failed still leaves a picture of how far it came.
  await page.screenshot({ path: `${out}/${look}/${name}.png` }).catch((error) => tell(`${look}/${name}`, error));
}

/** A browser page at a service of its own, since nobody is in two rooms at a time. */
async function openLane(browser: Browser) {
  const service = await startService({ site: 'built', world: 'living' });
  const emily = prepareEmily(service);
  // The places are made from this lane's own Emily. That's why lanes share names and not places:
  // each looks a name up among its own.
  const places = placesOf(emily).filter(({ name }) => only.test(name));

  async function open(look: string, isOut: boolean): Promise<Page> {
    const { textSize = '', after: _, ...options } = looks[look]!;
    // The look's options come last and win over the defaults, so 'moving' gets its motion and
    // 'arabic' its language.
    const context = await browser.newContext({
      baseURL: service.address,
      locale: 'en-US',
      reducedMotion: 'reduce',
      permissions: ['microphone'],
      ...options,
    });
    const page = await context.newPage();
    page.on('pageerror', (error) => console.log(`  ${look}: ${error.message}`));
    await page.addInitScript((size) => {
      addEventListener('DOMContentLoaded', () => document.documentElement.style.setProperty('font-size', size));
    }, textSize);
    // Compiled functions call it, also those that run in the page.
    await page.addInitScript('window.__name = (named) => named');
    // Signing in prepares what happens when the app opens, so it has to come before the first
    // address.
    if (!isOut) await signIn(page, service, emily.me);
    return page;
  }

  return {
    places,
    /** Takes one after the other from the names, until none are left. */
    async photograph(look: string, isOut: boolean, names: string[]) {
      const page = await open(look, isOut);
      // All lanes shift from the same array. Nothing can come between taking a name and removing
      // it, so no place is photographed twice, and a slow place doesn't hold up the other lanes.
      // The caller's array is empty afterwards.
      for (let name = names.shift(); name; name = names.shift()) {
        await photograph(page, places.find((place) => place.name === name)!, look);
      }
      await page.context().close();
    },
  };
}

/** All pictures of a look on one page, and that page as a few large pictures. */
async function layOut(browser: Browser, look: string, names: readonly string[]): Promise<void> {
  const [columns, each] = looks[look]!.viewport!.width > 1000 ? [2, 6] : [5, 10];
  const figure = (name: string) => `<figure><img src="${look}/${name}.png"><figcaption>${name}</figcaption></figure>`;
  // With ten to a sheet, 23 names make sheets of 10, 10 and 3.
  const sheets = Array.from({ length: Math.ceil(names.length / each) }, (_, index) => names.slice(index * each, (index + 1) * each));
  const style = `
    body { margin: 0; background: #888; font: 20px sans-serif }
    section { display: grid; grid-template-columns: repeat(${columns}, 1fr); gap: 16px; padding: 16px }
    figure { margin: 0 } img { width: 100% }`;
  const sections = sheets.map((sheet) => `<section>${sheet.map(figure).join('')}</section>`);
  // The page lies beside the look's folder, so the relative paths of its pictures hold.
  await writeFile(`${out}/${look}.html`, `<!doctype html><meta charset="utf-8"><style>${style}</style>${sections.join('')}`);
  const page = await browser.newPage({ viewport: { width: 2000, height: 1000 } });
  await page.goto(pathToFileURL(`${out}/${look}.html`).href);
  for (const [index, section] of (await page.locator('section').all()).entries()) {
    await section.screenshot({ path: `${out}/${look}-${index + 1}.png` });
  }
  await page.close();
}

const browser = await chromium.launch({
  executablePath: findChromium(),
  args: [
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    '--autoplay-policy=no-user-gesture-required',
    '--force-device-scale-factor=2', // frames of other pages don't take it from the page around them
  ],
});
const lanes = await Promise.all(Array.from({ length: LANES }, () => openLane(browser)));
for (const look of wanted.looks === 'all' ? Object.keys(looks) : wanted.looks.split(',')) {
  await rm(`${out}/${look}`, { recursive: true, force: true });
  await mkdir(`${out}/${look}`, { recursive: true });
  // The first lane's places serve as the list for all. The phone look shows each of them, other
  // looks just the main ones unless `--every` is given.
  const places = lanes[0]!.places.filter(({ main }) => look === 'phone' || wanted.every || main);
  for (const isOut of [true, false]) {
    const names = places.flatMap(({ name, out = false }) => (out === isOut ? name : []));
    // No more lanes start than there are names, so three names open three pages and none opens no
    // page.
    await Promise.all(lanes.slice(0, names.length).map((lane) => lane.photograph(look, isOut, names)));
  }
  // The lists above were emptied by the lanes, so the names are gathered again.
  const names = places.map(({ name }) => name);
  await layOut(browser, look, names);
  console.log(`${out}/${look}.html: ${names.length} pictures`);
}
// The browser and the services are still running and would keep the process alive.
process.exit(0);
