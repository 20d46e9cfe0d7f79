import type { Page } from '@playwright/test';
import axe from 'axe-core';

/** What axe finds on the page against WCAG 2.2, A and AA: "button-name: <button …>". */
export async function barriersOn(page: Page): Promise<string[]> {
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate(() =>
    (window as unknown as { axe: typeof axe }).axe.run(document, {
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
      rules: {
        'target-size': { enabled: false }, // it doesn't see how `touch-target` widens them
        'label-content-name-mismatch': { enabled: false }, // a try of axe's, which also counts what stands in a picture
      },
      iframes: false,
    }),
  );
  return violations.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
}
