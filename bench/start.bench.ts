import { chromium } from '@playwright/test';
import { startService } from '#server/service';
import { findChromium } from '../e2e/chromium.ts';
import type { Report } from './main.ts';

const SLOWER = 4;
const TRIES = 5;

/** A newcomer's way from the address to a first screen that can be used, on a phone with a fourth of this machine's speed. */
export async function run(report: Report) {
  const service = await startService({ site: 'built', world: 'still' });
  const browser = await chromium.launch({ executablePath: findChromium() });
  const times: { painted: number; usable: number }[] = [];
  for (let i = 0; i < TRIES; i++) {
    // A new context has nothing kept from before.
    const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
    const devtools = await page.context().newCDPSession(page);
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
    await page.goto(service.address, { waitUntil: 'commit' });
    await page.getByRole('button', { name: 'Continue with phone' }).click({ trial: true });
    times.push(
      await page.evaluate(() => ({
        painted: performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? 0,
        usable: performance.now(),
      })),
    );
    await page.context().close();
  }
  await browser.close();
  await service.close();
  const middle = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]!;
  report('first content', middle(times.map(({ painted }) => painted)), 'ms');
  report('first screen that can be used', middle(times.map(({ usable }) => usable)), 'ms');
}
