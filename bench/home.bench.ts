import { chromium, type Page } from '@playwright/test';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium.ts';
import { signIn } from '../e2e/signIn.ts';
import type { Report } from './main.ts';

const SLOWER = 4;

/** Reads down to the last room like an eager finger, and gives the milliseconds from each frame to the next. */
const scrollToEnd = (page: Page) =>
  page.evaluate(async () => {
    const list = document.querySelector('[data-state=shown] ul')!;
    let scroller = list.parentElement!;
    while (scroller.scrollHeight <= scroller.clientHeight || getComputedStyle(scroller).overflowY !== 'auto')
      scroller = scroller.parentElement!;
    const frames: number[] = [];
    let last = performance.now();
    let still = 0;
    while (still < 120) {
      const now = await new Promise<number>(requestAnimationFrame);
      frames.push(now - last);
      last = now;
      const before = scroller.scrollTop;
      scroller.scrollTop += 40;
      still = scroller.scrollTop === before ? still + 1 : 0;
    }
    return { frames, height: scroller.scrollHeight };
  });

/** Home with 500 rooms on a phone with a fourth of this machine's speed. It needs a build. */
export async function run(report: Report) {
  const service = await startService({ world: 'large', site: 'built' });
  // All of them on the one list that everybody sees first.
  service.database.run('UPDATE room SET tab_id = 101 WHERE tab_id > 105');
  const { uid } = signedInPerson(service);
  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, baseURL: service.address });
  await signIn(page, service, uid);
  await page.goto('/');
  const rooms = page.locator('ul button');
  await rooms.first().waitFor();
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });

  const { frames, height } = await scrollToEnd(page);
  report('height of the list', height, 'px');
  report('frames', frames.length, '');
  report('frames over 50 ms', frames.filter((ms) => ms > 50).length, '');
  report('longest frame', Math.max(...frames), 'ms');

  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    times.push(
      await page.evaluate(async () => {
        const tiles = [...document.querySelectorAll<HTMLElement>('[data-state=shown] ul button')];
        const start = performance.now();
        tiles[Math.floor(Math.random() * tiles.length)]!.click();
        while (!document.querySelector('[data-seat]')) await new Promise(requestAnimationFrame);
        return performance.now() - start;
      }),
    );
    await page.goBack();
    await page.locator('[data-seat]').first().waitFor({ state: 'detached' });
    await page.waitForTimeout(1100); // a second tap within a second counts as a slip of the finger
  }
  report('from the tap on a room to its first seat, the first time', times[0]!, 'ms');
  report('and after that, in the middle', times.slice(1).sort((a, b) => a - b)[2]!, 'ms');
  await browser.close();
  await service.close();
}
