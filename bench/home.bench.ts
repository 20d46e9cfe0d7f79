import { setTimeout } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium.ts';
import { signIn } from '../e2e/signIn.ts';
import { phone, reportReading } from './frames.ts';
import type { Report } from './main.ts';
import { middleOf } from './middle';

const READING_MS = 20_000;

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
  await reportReading(page, READING_MS, report);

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
  report('and after that, in the middle', middleOf(times.slice(1)), 'ms');
  await browser.close();
  await service.close();
}
