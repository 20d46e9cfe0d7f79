import { chromium } from '@playwright/test';
import { startService } from '#server/start';
import { findChromium } from '../e2e/chromium.ts';
import type { Report } from './main.ts';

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

/** A newcomer's way from the address to a first screen that answers, on a phone with a fourth of this machine's speed. */
export async function run(report: Report) {
  const service = await startService({ site: 'built', world: 'still' });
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
  await browser.close();
  await service.close();
  const middle = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;
  report('first content', middle(times.map(({ painted }) => painted)), 'ms');
  report('a tap on the first screen is heard', middle(times.map(({ usable }) => usable)), 'ms');
}
