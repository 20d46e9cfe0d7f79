import { setTimeout } from 'node:timers/promises';
import { type Browser, chromium } from '@playwright/test';
import type { RunningService } from '#server/base/service';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium.ts';
import { signIn } from '../e2e/signIn.ts';
import type { Report } from './main.ts';
import { middleOf } from './middle';

const SLOWER = 4;
const TRIES = 5;

/** Tells when the button can be hit, and when a tap on it has arrived. */
const watch = `(() => {
  const look = () => {
    const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Continue with phone');
    const box = button?.getBoundingClientRect();
    const [x, y] = box ? [box.x + box.width / 2, box.y + box.height / 2] : [];
    if (!box || !button.contains(document.elementFromPoint(x, y))) return requestAnimationFrame(look);
    addEventListener('pointerdown', () => { tapped = performance.now() }, { once: true, capture: true });
    drawn({ x, y });
  };
  look();
})()`;

/** Tells when the browser has put the name of the first room of home on the screen. */
const watchRooms = `(() => {
  if (window !== top) return;
  new MutationObserver(() => document.querySelector('ul .grid > button bdi')?.setAttribute('elementtiming', 'room'))
    .observe(document, { childList: true, subtree: true });
  new PerformanceObserver((list) => {
    const [{ renderTime, element }] = list.getEntries();
    const { x, y } = element.closest('button').getBoundingClientRect();
    roomDrawn({ time: renderTime, x: x + 50, y: y + 50 });
  }).observe({ type: 'element', buffered: true });
})()`;

/** From opening the app to the first room, for somebody who is signed in: with nothing kept, a second time, and until a tap has led into it. */
async function measureHome(browser: Browser, service: RunningService): Promise<[first: number, again: number, inside: number]> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-US' });
  const times: number[] = [];
  type Room = { time: number; x: number; y: number };
  for (const isFirst of [true, false]) {
    const page = await context.newPage();
    if (isFirst) await signIn(page, service, signedInPerson(service).uid);
    await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
    const drawn = new Promise<Room>((resolve) => page.exposeFunction('roomDrawn', resolve));
    await page.addInitScript(watchRooms);
    await page.goto(service.address, { waitUntil: 'commit' });
    const { time, x, y } = await drawn;
    times.push(time);
    if (isFirst) {
      await setTimeout(5000); // what nobody waits for comes after it, and is kept
    } else {
      await page.mouse.click(x, y);
      await page.locator('[data-page="channel_live"]').waitFor();
      times.push(await page.evaluate(() => performance.now()));
    }
    await page.close();
  }
  await context.close();
  return times as [number, number, number];
}

/** A newcomer's way from the address to a first screen that answers, on a phone with a fourth of this machine's speed. */
export async function run(report: Report) {
  const service = await startService({ site: 'built', world: 'still', delayMs: 150 });
  const browser = await chromium.launch({ executablePath: findChromium() });
  const times: { painted: number; usable: number }[] = [];
  for (let i = 0; i < TRIES; i++) {
    // A new context has nothing kept from before.
    const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
    const drawn = new Promise<{ x: number; y: number }>((resolve) => page.exposeFunction('drawn', resolve));
    await page.addInitScript(watch);
    await page.goto(service.address, { waitUntil: 'commit' });
    const { x, y } = await drawn;
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.waitForFunction(`performance.getEntriesByName('first-contentful-paint').length`);
    times.push(
      await page.evaluate<{ painted: number; usable: number }>(
        `({ painted: performance.getEntriesByName('first-contentful-paint')[0].startTime, usable: tapped })`,
      ),
    );
    await page.context().close();
  }
  const homes: Awaited<ReturnType<typeof measureHome>>[] = [];
  for (let i = 0; i < TRIES; i++) homes.push(await measureHome(browser, service));
  await browser.close();
  await service.close();
  report('first content', middleOf(times.map(({ painted }) => painted)), 'ms');
  report('a tap on the first screen is heard', middleOf(times.map(({ usable }) => usable)), 'ms');
  report('the first room, for who is signed in (at most 1800)', middleOf(homes.map(([first]) => first)), 'ms');
  report('and when they open it again (at most 800)', middleOf(homes.map(([, again]) => again)), 'ms');
  report('a tap on it has led inside', middleOf(homes.map(([, , inside]) => inside)), 'ms');
}
