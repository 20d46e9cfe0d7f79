import { setTimeout } from 'node:timers/promises';
import { type CDPSession, chromium } from '@playwright/test';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium.ts';
import { signIn } from '../e2e/signIn.ts';
import { frameLengths, longOnes } from './frames.ts';
import type { Report } from './main.ts';

const SLOWER = 4;
const phone = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true };

/** In pixels a second: a finger that reads on without haste. */
const PACE = 700;
const SWIPE = 480;
const READING_MS = 20_000;

/** Reads on with one swipe after the other. */
async function readOn(devtools: CDPSession) {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  for (const end = Date.now() + READING_MS; Date.now() < end; ) {
    await touch('touchStart', { x: 195, y: 700 });
    for (const begin = Date.now(); Date.now() - begin < (SWIPE / PACE) * 1000; await setTimeout(8))
      await touch('touchMove', { x: 195, y: 700 - ((Date.now() - begin) / 1000) * PACE });
    await touch('touchEnd');
    await setTimeout(150);
  }
}

/** Home with 500 rooms on a phone with a fourth of this machine's speed. It needs a build. */
export async function run(report: Report) {
  const service = await startService({ world: 'large', site: 'built' });
  // All of them on the one list that everybody sees first.
  service.database.run('UPDATE room SET tab_id = 101 WHERE tab_id > 105');
  const { uid } = signedInPerson(service);
  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage({ ...phone, baseURL: service.address });
  await signIn(page, service, uid);
  await page.goto('/');
  const rooms = page.locator('ul button');
  await rooms.first().waitFor();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });

  const [frames] = await Promise.all([frameLengths(page, READING_MS), readOn(devtools)]);
  const read = await page.evaluate(() =>
    Math.max(...[...document.querySelectorAll('[data-state=shown] *')].map(({ scrollTop }) => scrollTop)),
  );
  report(`read in ${READING_MS / 1000} s`, read, 'px');
  report('frames a second', frames.length / (READING_MS / 1000), '');
  report('frames over 50 ms', longOnes(frames), '');
  report('longest frame', Math.max(...frames), 'ms');

  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    times.push(
      await page.evaluate(async () => {
        const tiles = [...document.querySelectorAll<HTMLElement>('[data-state=shown] ul .grid > button')];
        const start = performance.now();
        tiles[Math.floor(Math.random() * tiles.length)]!.click();
        while (!document.querySelector('[data-seat]')) await new Promise(requestAnimationFrame);
        return performance.now() - start;
      }),
    );
    await page.goBack();
    await page.locator('[data-seat]').first().waitFor({ state: 'detached' });
    await setTimeout(1100); // a second tap within a second counts as a slip of the finger
  }
  report('from the tap on a room to its first seat, the first time', times[0]!, 'ms');
  report('and after that, in the middle', times.slice(1).sort((a, b) => a - b)[2]!, 'ms');
  await browser.close();
  await service.close();
}
