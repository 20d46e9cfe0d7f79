import type { Page } from '@playwright/test';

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
