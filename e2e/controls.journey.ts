/*
 * Tries single controls on a gallery page in the browser, served by a Vite server that starts once
 * before the tests and closes after them. Every test begins with openSection, which loads the page
 * afresh and picks a tab, so nothing is carried over from the test before. Fingers are played by
 * drag over Chromium's debugging protocol, as a gesture needs a row of positions in time; mouse
 * and keys mostly go through Playwright.
 */
import { expect, type Page, test } from '@playwright/test';
import { createServer, type ViteDevServer } from 'vite';

// The controls on their own, on the page that shows them to developers; the built app leaves it out.
test.describe.configure({ mode: 'default' }); // one server for all
let server: ViteDevServer;
test.beforeAll(async () => {
  // Port 0 lets the system pick a free one, so the address is known only after listen, and
  // openSection reads it from resolvedUrls.
  server = await createServer({ server: { port: 0, hmr: false }, logLevel: 'error' });
  await server.listen();
});
test.afterAll(() => server.close());

async function openSection(page: Page, name: string, address = '') {
  await page.goto(`${server.resolvedUrls!.local[0]}gallery.html${address}`);
  await page.getByRole('tab', { name, exact: true }).click();
  // Waits until the panel has nearly slid into place, so that a gesture sent next lands on it.
  await expect(page.getByRole('tabpanel', { name })).toBeInViewport({ ratio: 0.9 });
}

async function drag(page: Page, from: [number, number], to: [number, number]) {
  const browser = await page.context().newCDPSession(page);
  // A point on the straight line between the two ends, in tenths: from x 315 to 75, step 1 is at
  // 291 and step 10 at 75.
  const at = (step: number) => ({ x: from[0] + ((to[0] - from[0]) * step) / 10, y: from[1] + ((to[1] - from[1]) * step) / 10 });
  await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [at(0)] });
  for (let step = 1; step <= 10; step++) {
    await browser.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [at(step)] });
    // About one frame between two moves, so the whole drag lasts at least 160 ms and has a speed
    // the page can measure.
    await page.waitForTimeout(16);
  }
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

// Both directions of writing run the same steps. Only the side to which the finger moves and the
// arrow key that leads to the next tab are mirrored.
for (const [direction, address, towardsEnd, key] of [
  ['left to right', '', -1, 'ArrowRight'],
  ['right to left', '?rtl=1', 1, 'ArrowLeft'],
] as const) {
  test(`tabs follow a swipe, a tap and the keys, ${direction}`, async ({ page }) => {
    const chosen = page.getByRole('tablist', { name: 'Sections' }).getByRole('tab', { selected: true });
    await openSection(page, 'List', address);
    // From left to right the finger goes from 315 to 75, from right to left it goes from 75 to
    // 315: both bring in the tab after List.
    await drag(page, [195 - 120 * towardsEnd, 500], [195 + 120 * towardsEnd, 500]);
    await expect(chosen).toHaveText('States');
    await page.getByRole('tab', { name: 'Buttons' }).click();
    await page.keyboard.press(key);
    await expect(chosen).toHaveText('Choices');
    await expect(chosen).toBeFocused();
    // What the browser brings into view by itself is nobody's choice.
    await page.locator('[role=tabpanel]:not([inert]) + [role=tabpanel]').evaluate((panel) => panel.scrollIntoView());
    // The panel scrolled to by force has to give way again, and the chosen tab has to stay as it
    // was.
    await expect(page.getByRole('tabpanel', { name: 'Choices' })).toBeInViewport({ ratio: 0.9 });
    await expect(chosen).toHaveText('Choices');
  });
}

test('a mouse pulls a row that goes on to the side, and chooses nothing by it', async ({ page }) => {
  await openSection(page, 'Choices');
  const chosen = page.getByRole('tab', { name: 'Gift shelf 5' });
  const next = page.getByRole('tab', { name: 'Gift shelf 6' });
  await chosen.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await next.boundingBox())!;
  // The pull starts in the middle of a shelf that isn't chosen, so a release wrongly taken for a
  // click would choose it and show below.
  await page.mouse.move(x + width / 2, y + height / 2);
  await page.mouse.down();
  // 150 px to the left in five moves of 30, which brings the shelf after it fully into view.
  await page.mouse.move(x + width / 2 - 150, y + height / 2, { steps: 5 });
  await page.mouse.up();
  await expect(page.getByRole('tab', { name: 'Gift shelf 7' })).toBeInViewport({ ratio: 1 });
  await expect(chosen).toHaveAttribute('aria-selected', 'true');
  // The same shelf without a pull: now the press does choose.
  await next.click();
  await expect(next).toHaveAttribute('aria-selected', 'true');
});

test('a list refreshes when pulled, and goes on after a page that failed', async ({ page }) => {
  await openSection(page, 'List');
  await expect(page.getByText('visit 1').first()).toBeVisible();
  // Only 50 px, too short a pull to refresh: the list still shows its first visit.
  await drag(page, [200, 250], [200, 300]);
  await expect(page.getByText('visit 1').first()).toBeVisible();

  const end = page.getByRole('listitem').last();
  const retry = page.getByRole('button', { name: "Couldn't load" });
  // Rows are added while scrolling, so the end moves away. The locator finds the last row anew in
  // each round, and the short timeout lets the next round start soon.
  await expect(async () => {
    await end.scrollIntoViewIfNeeded();
    await expect(retry).toBeInViewport({ timeout: 100 });
  }).toPass();
  await retry.click();
  await expect(async () => {
    await end.scrollIntoViewIfNeeded();
    await expect(page.getByText('Person 120')).toBeVisible({ timeout: 100 });
  }).toPass();

  // Back to the top first, since further down the same drag would scroll the list instead of
  // pulling it. This time the finger goes 350 px.
  await page.getByText('Person 120').evaluate((row) => row.closest('.overflow-y-auto')!.scrollTo(0, 0));
  await drag(page, [200, 250], [200, 600]);
  await expect(page.getByText('visit 3').first()).toBeVisible();
});

test('a wheel that is turned back at the top refreshes a list', async ({ page }) => {
  await openSection(page, 'List');
  const row = page.getByText('visit 1').first();
  // At once, as a hand does it: on a busy machine the browser's own events come too slowly.
  await row.evaluate((element) => {
    // The events bubble, so that whatever listens around the row hears them too. Five notches make
    // 500 px upwards.
    for (let notch = 0; notch < 5; notch++) element.dispatchEvent(new WheelEvent('wheel', { deltaY: -100, bubbles: true }));
  });
  await expect(page.getByText('visit 2').first()).toBeVisible();
});

test('a mention is deleted whole, and put where the caret was', async ({ page }) => {
  await openSection(page, 'Texts');
  const field = page.getByRole('textbox', { name: 'Message' });
  const source = page.getByRole('code');
  await field.click();
  await page.keyboard.press('Control+End');
  // One Backspace for each of the 16 characters, which leaves the caret right behind the mention.
  for (const _ of ', are you there?') await page.keyboard.press('Backspace');
  await expect(source).toHaveText('Hi $Ann$');
  // A single press has to take the whole of $Ann$, not just its last character. The blank after Hi
  // doesn't count here, as toHaveText trims the text.
  await page.keyboard.press('Backspace');
  await expect(source).toHaveText('Hi');
  await page.keyboard.press('Home');
  await page.getByRole('button', { name: 'Mention Bob' }).click();
  // Typed without a click into the field, so this also shows that the caret is back there, right
  // behind the new mention.
  await page.keyboard.type('!');
  await expect(source).toHaveText('$Bob$!Hi');
});

for (const pull of ['finger', 'mouse']) {
  test(`a carousel has no end for a ${pull}`, async ({ page }) => {
    await openSection(page, 'Texts');
    const carousel = (await page.getByRole('region', { name: 'Events' }).boundingBox())!;
    const y = carousel.y + carousel.height / 2;
    // A pull to the right goes backwards. The step from Event 1 to Event 3 is the one across the
    // beginning, where a row with an end would stop.
    for (const next of ['Event 3', 'Event 2', 'Event 1', 'Event 3']) {
      if (pull === 'finger') await drag(page, [80, y], [330, y]);
      else {
        await page.mouse.move(80, y);
        await page.mouse.down();
        await page.mouse.move(330, y, { steps: 20 });
        await page.mouse.up();
      }
      await expect(page.getByText(next)).toBeInViewport({ ratio: 1 });
    }
    await expect(page.getByRole('img', { name: '3 of 3' })).toBeVisible();
  });
}

test('markup from outside is shown and can not act', async ({ page }) => {
  await openSection(page, 'Texts');
  await expect(page.getByText('Ann won 5,000 coins')).toHaveCSS('font-weight', '700');
  await expect(page.getByRole('button', { name: 'link' })).toBeVisible();
  // Looked at once, without waiting, after the lines above have made sure that the markup is on
  // the page.
  expect(await page.evaluate(() => 'acted' in globalThis)).toBe(false);
});

test('a tap counts for what was there when the person tapped, however late the phone hears of it', async ({ page }) => {
  await openSection(page, 'Overlays');
  // The protocol wants seconds, not milliseconds. It is taken before the question opens, so a tap
  // with this time was meant for what lay there earlier.
  const tappedAt = Date.now() / 1000;
  await page.getByRole('button', { name: 'Question', exact: true }).click();
  const leave = page.getByRole('button', { name: 'Leave' });
  // A trial only waits until the button could be clicked, that is, until it stands still and
  // nothing covers it. The place measured next is then the final one.
  await leave.click({ trial: true });
  const { x, y } = (await leave.boundingBox())!;
  const browser = await page.context().newCDPSession(page);
  async function tap(timestamp?: number) {
    await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 10, y: y + 10 }], timestamp });
    await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  }
  await tap(tappedAt);
  // Time for a wrongly counted tap to close the question; without it the next line would pass
  // before anything could happen.
  await page.waitForTimeout(500);
  await expect(leave).toBeVisible();
  // Without a timestamp the tap counts as made now, and the same place works.
  await tap();
  await expect(leave).toBeHidden();
});
