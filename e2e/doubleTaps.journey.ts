/*
 * Presses the buttons of the busiest pages twice in quick succession and checks that this does no
 * more than one press would. For each page a service is started and filled, then a loop picks a
 * button that isn't done yet, taps it twice and compares the open layers and the number of
 * payments with those before. Faults are gathered and judged at the end, so one bad button doesn't
 * hide the others. The loop relies on the page being back in its first state before the next
 * button is picked.
 */
import { expect, type Page, test } from '@playwright/test';
import { startService } from '#server/start';
import { barriersOn } from './axe';
import { prepareEmily } from './emily';
import { placesOf } from './places';
import { signIn } from './signIn';

/** On a busy machine the second tap can come so late that it is one of its own: then both are made again, a few times. */
const QUICK_MS = 300;
/**
 * Also the mark of a button that is done: after a quick pair its count is set to this, and the
 * loop passes it over.
 */
const TRIES = 3;

/** Where there is most to press */
const busiest = ['home', 'me', 'room-own', 'conversation', 'profile', 'order'];

/** What is open, from below to the top. */
const openLayers = (page: Page) =>
  page
    .locator('[data-page]:is([data-state=shown], [data-state=covered])')
    .evaluateAll((layers) => layers.map((layer) => (layer as HTMLElement).dataset.page!));

/** What can be pressed on top and where it is now: in lists, one of each kind. */
const buttonsOf = (page: Page) =>
  page.evaluate(() => {
    const found = new Map<string, { x: number; y: number }>();
    for (const button of document.querySelectorAll<HTMLElement>(
      '[data-state=shown][data-page]:not([inert]) :is(button, a, [role=tab]):not(nav *)',
    )) {
      const { left, top, width, height } = button.getBoundingClientRect();
      const [x, y] = [left + width / 2, top + height / 2];
      const isOneOfMany = button.closest('li, article, [data-seat]');
      // Things in lists share a name by their class, so one stands for its kind. Others lose their
      // digits, as a count may change between two looks: "Charm: 19" and "Charm: 20" are one
      // button.
      const name = isOneOfMany ? button.className : (button.ariaLabel ?? button.textContent).replace(/\d+/g, '').slice(0, 30);
      // The first of a name wins. A button whose middle is covered or outside the window is left
      // out, since a tap there would hit something else.
      if (!found.has(name) && button.contains(document.elementFromPoint(x, y))) found.set(name, { x, y });
    }
    return [...found].map(([name, place]) => ({ name, ...place }));
  });

/** Waits until nothing on the page has changed for a moment, though not for what always moves. */
const untilQuiet = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        // Each change starts the 450 ms again, but after 2.5 seconds it ends anyway, for pages
        // that keep changing.
        let rest = setTimeout(end, 450);
        const longest = setTimeout(end, 2500);
        const watcher = new MutationObserver(() => {
          clearTimeout(rest);
          rest = setTimeout(end, 450);
        });
        // Only elements that come and go count; changes of attributes and styles, as in many
        // animations, are not seen.
        watcher.observe(document.body, { childList: true, subtree: true });
        function end() {
          watcher.disconnect();
          clearTimeout(longest);
          resolve();
        }
      }),
  );

for (const name of busiest) {
  test(`two quick taps do one thing, and nothing keeps anybody out: ${name}`, async ({ browser }) => {
    test.setTimeout(900_000); // there is much to press
    const service = await startService({ site: 'built', world: 'still', delayMs: 150 });
    const emily = prepareEmily(service);
    const { at, act } = placesOf(emily).find((place) => place.name === name)!;
    const page = await browser.newPage({ baseURL: service.address });
    await signIn(page, service, emily.me);
    const faults: string[] = [];
    let pressed = '';
    page.on('pageerror', (error) => faults.push(`${pressed}: ${error.message}`));
    page.context().on('page', (other) => other.close());
    const payments = () => Number(service.database.get<{ count: bigint }>('SELECT count(*) AS count FROM payment')!.count);

    async function open() {
      // Going to an address that differs only after the # would not load the page again, and its
      // old state would stay.
      await page.goto('about:blank');
      await page.goto(`/#/${at}`);
      await page.locator('[data-state=shown][data-page]:not([inert]) button').nth(2).waitFor();
      await untilQuiet(page);
      await act?.(page);
      await untilQuiet(page);
      await expect.poll(() => buttonsOf(page)).not.toEqual([]);
      return openLayers(page);
    }

    let before = await open();
    expect(await barriersOn(page)).toEqual([]);
    const tries = new Map<string, number>();
    for (;;) {
      const next = (await buttonsOf(page)).find(({ name }) => (tries.get(name) ?? 0) < TRIES);
      if (!next) break;
      pressed = next.name;
      // Counted before the taps, so a button that is too slow three times is given up and the loop
      // still ends.
      tries.set(pressed, (tries.get(pressed) ?? 0) + 1);
      const paid = payments();
      const began = Date.now();
      await page.touchscreen.tap(next.x, next.y);
      await page.waitForTimeout(100); // as quick as a finger
      await page.touchscreen.tap(next.x, next.y);
      // The pause alone takes 100 of the 300 ms. If the pair took longer, the second tap may
      // rightly have done something of its own, so nothing is judged and the page is opened
      // afresh.
      const wasQuick = Date.now() < began + QUICK_MS;
      await untilQuiet(page);
      if (!wasQuick) {
        before = await open();
        continue;
      }
      tries.set(pressed, TRIES);

      const after = await openLayers(page);
      // One layer more or less is what one tap may do. From two open layers, four means that both
      // taps opened something.
      if (after.length > before.length + 1 || after.length < before.length - 1) faults.push(`${pressed}: ${before} became ${after}`);
      if (payments() > paid + 1) faults.push(`${pressed}: paid ${payments() - paid} times`);
      if (after.length === before.length + 1) await page.goBack().then(() => untilQuiet(page));
      // As text the two lists compare by content. Going back is the cheap way to the first state;
      // if it didn't lead there, the page is loaded anew.
      if (`${await openLayers(page)}` !== `${before}`) before = await open();
    }
    expect(faults).toEqual([]);
    await service.close();
  });
}
