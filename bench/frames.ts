import { setTimeout } from 'node:timers/promises';
import type { CDPSession, Page } from '@playwright/test';
import type { Report } from './main.ts';

/** The milliseconds from each frame to the next while the page is watched for so long. */
export const frameLengths = (page: Page, ms: number): Promise<number[]> =>
  page.evaluate(async (ms) => {
    const lengths: number[] = [];
    const end = performance.now() + ms;
    for (let last = performance.now(); last < end; ) {
      const now = await new Promise<number>(requestAnimationFrame);
      lengths.push(now - last);
      last = now;
    }
    return lengths;
  }, ms);

/** Three beats of a screen with sixty a second are 50 ms, give or take how a clock counts. */
export const longOnes = (lengths: readonly number[]): number => lengths.filter((ms) => ms > 51).length;

const SLOWER = 4;
export const phone = { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true };

/** In pixels a second: a finger that reads on without haste. */
const PACE = 700;
const SWIPE = 480;

/** Reads on with one swipe after the other. */
async function readOn(devtools: CDPSession, ms: number) {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  for (const end = Date.now() + ms; Date.now() < end; ) {
    await touch('touchStart', { x: 195, y: 700 });
    for (const begin = Date.now(); Date.now() - begin < (SWIPE / PACE) * 1000; await setTimeout(8))
      await touch('touchMove', { x: 195, y: 700 - ((Date.now() - begin) / 1000) * PACE });
    await touch('touchEnd');
    await setTimeout(150);
  }
}

/** Reads on through the list of a page, on a phone with a fourth of this machine's speed, and tells how smoothly that goes. */
export async function reportReading(page: Page, ms: number, report: Report): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  const [frames] = await Promise.all([frameLengths(page, ms), readOn(devtools, ms)]);
  const read = await page.evaluate(() =>
    Math.max(...[...document.querySelectorAll('[data-state=shown] *')].map(({ scrollTop }) => scrollTop)),
  );
  report(`read in ${ms / 1000} s`, read, 'px');
  report('frames a second', frames.length / (ms / 1000), '');
  report('frames over 50 ms', longOnes(frames), '');
  report('longest frame', Math.max(...frames), 'ms');
}
