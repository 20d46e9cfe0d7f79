/*
 * Fills one browser's own database with a long conversation, then times opening it, scrolling back
 * through it and sending from it to a second browser context. The service runs twice on the same
 * data folder and port: first with the sources, whose modules can fill the database, then with the
 * built app, which is what gets measured. Ana's page stays open through both runs, because its
 * stored data lives in its context. The steps build on each other: scrolling starts in the chat
 * opened before it, and the letters are typed into that same chat.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from '@playwright/test';
import type { RunningService } from '#server/base/service';
import { sendEveryKind } from '#server/chat/testing';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium';
import { signIn } from '../e2e/signIn';
import type { Report } from './main.ts';
import { middleOf } from './middle';

const STORED = 100_000;
const SCROLLED = 2_000;
/**
 * An odd number has a true middle: of 21 sorted times, the one at index 10 has ten on either side.
 */
const SENT = 21;

/**
 * Each person gets a context of their own, which keeps storage and sign-in apart within one
 * browser.
 */
async function phoneOf(uid: bigint, browser: Browser, service: RunningService): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });
  const page = await context.newPage();
  await signIn(page, service, uid);
  return page;
}

/** Milliseconds until a message with this text is in the conversation, from the moment `start` runs. */
const untilShown = (page: Page, text: string, start: string) =>
  page.evaluate<number>(`new Promise((resolve) => {
    const begin = performance.now();
    // "innerText" would lay out the whole page each time.
    const isShown = () => document.querySelector('[data-page=chat] ol')?.textContent.includes(${JSON.stringify(text)});
    const look = () => isShown() ? resolve(performance.now() - begin) : requestAnimationFrame(look);
    ${start};
    look();
  })`);

/** A long conversation: opening it, scrolling back in it on a slow phone, and how fast a message gets across. */
export async function run(report: Report) {
  const dataFolder = await mkdtemp(join(tmpdir(), 'vemo-bench-'));
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    // What the browser stores belongs to the address: the sources fill it there, and the built app reads it.
    const filling = await startService({ site: 'dev', dataFolder });
    // The port is part of the origin, so the second service has to take the same one for the page
    // to find its data again.
    const port = Number(new URL(filling.address).port);
    const [ana, ben] = [signedInPerson(filling, { nickname: 'Ana' }), signedInPerson(filling, { nickname: 'Ben' })];
    await sendEveryKind(filling, ben.uid, ana.uid);
    const kinds = filling.database.all<{ payload: Uint8Array }>('SELECT payload FROM message WHERE receiver = ? AND sender = ?', [
      ana.uid,
      ben.uid,
    ]);
    // JSON holds no bytes, so they travel as hexadecimal digits and the filler turns them back in
    // SQL.
    const payloads = JSON.stringify(kinds.map(({ payload }) => Buffer.from(payload).toString('hex')));
    // What they have said so far is in the way: the service is to know nothing that this device doesn't have.
    for (const table of ['message', 'message_stream']) filling.database.run(`DELETE FROM ${table}`);
    const page = await phoneOf(ana.uid, browser, filling);
    // The page needs this origin to reach its storage, but a manifest is plain data and loads no
    // script of the app that could use the database meanwhile.
    await page.goto(`${filling.address}/manifest.webmanifest`);
    // The "n" after each uid makes it a bigint literal in the page, and the JSON of the payloads
    // reads there as an array of strings.
    await page.evaluate(
      `import('/bench/chatFiller.ts').then(({ fillChat }) => fillChat(${ana.uid}n, ${ben.uid}n, ${STORED}, ${payloads}))`,
    );
    // Leaving the page ends its document, and with it the filler's hold on the database, before
    // the app opens it.
    await page.goto('about:blank');
    await filling.close();

    const service = await startService({ site: 'built', dataFolder, port });
    // The next message gets number 100,001, right after those the device already holds. The row to
    // update is there because messages were inserted earlier, and deleting them leaves the counter
    // in place.
    service.database.run("UPDATE sqlite_sequence SET seq = ? WHERE name = 'message'", [STORED]);
    await page.goto(service.address);
    // The app fetches in its own time what will probably be opened.
    await page.waitForFunction(() => performance.getEntriesByType('resource').some(({ name }) => name.includes('/conversation')));
    // Gives the rest of that fetching time to end, so that it doesn't count as part of opening the
    // chat.
    await page.waitForTimeout(3000);
    const chat = `/chat?uid=${ben.uid}`;
    // The newest message has an even number and is therefore a numbered text, "100000 so what…".
    // Finding it means that the end of the conversation is shown.
    const open = () => untilShown(page, `${STORED} `, `location.hash = '#${chat}'`);
    report(`first page of ${STORED} stored messages of all kinds`, await open(), 'ms');
    await page.goBack();
    await page.waitForTimeout(1000);
    report('  opened again', await open(), 'ms');

    const session = await page.context().newCDPSession(page);
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 });
    // Moves up 120 pixels a frame until a text numbered 98,000 or lower is in the list. That is
    // looked up only every 20th frame, since "innerText" forces a layout that would slow the very
    // frames being timed. Rows without a number give NaN and are dropped; with no numbered text at
    // all the minimum is Infinity, and scrolling goes on. A frame counts as empty if no visible
    // row covers the middle of the scroller.
    const scrolled = await page.evaluate<{ seconds: number; frames: number[]; empty: number }>(`new Promise((resolve) => {
      const scroller = document.querySelector('ol').parentElement;
      const oldest = () => Math.min(...Array.from(document.querySelectorAll('ol p'), (text) => Number(/^(\\d+) so/.exec(text.innerText)?.[1])).filter(Boolean));
      const frames = [];
      let [begin, last, empty] = [performance.now(), performance.now(), 0];
      const step = (now) => {
        frames.push(now - last);
        last = now;
        const box = scroller.getBoundingClientRect();
        const middle = box.top + box.height / 2;
        const covers = (row) => row.style.visibility !== 'hidden' && row.getBoundingClientRect().top <= middle && row.getBoundingClientRect().bottom >= middle;
        if (!Array.from(document.querySelectorAll('ol > li')).some(covers)) empty++;
        scroller.scrollTop -= 120;
        if (frames.length % 20 === 0 && oldest() <= ${STORED - SCROLLED}) resolve({ seconds: (now - begin) / 1000, frames, empty });
        else requestAnimationFrame(step);
      };
      requestAnimationFrame(step);
    })`);
    // Back to full speed, or the slowed processor would show in the delivery times below.
    await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    // Two beats of a screen with sixty a second are 33.3 ms, so a single missed beat still passes
    // and only longer gaps count as late.
    const late = scrolled.frames.filter((time) => time > 34).length;
    report(`back through ${SCROLLED} messages, processor slowed 4 times`, scrolled.seconds, 's');
    report('  its median frame', middleOf(scrolled.frames), 'ms');
    report('  its longest frame', Math.max(...scrolled.frames), 'ms');
    report('  frames that came late', (100 * late) / scrolled.frames.length, '%');
    report('  frames with nothing to read', (100 * scrolled.empty) / scrolled.frames.length, '%');

    const reader = await phoneOf(ben.uid, browser, service);
    await reader.goto(`${service.address}/#/chat?uid=${ana.uid}`);
    await reader.waitForTimeout(3000);
    const times: number[] = [];
    for (let number = 0; number < SENT; number++) {
      // The full stop closes the number: without it, "letter 1" would also be found in "letter
      // 10".
      const text = `letter ${number}.`;
      // Not awaited here: the watcher has to be in place before the text is sent, since it looks
      // only when something changes.
      const shown = reader.evaluate<number>(`new Promise((resolve) => {
        const watcher = new MutationObserver(() => {
          if (!document.querySelector('ol')?.textContent.includes('${text}')) return;
          watcher.disconnect();
          resolve(performance.timeOrigin + performance.now());
        });
        watcher.observe(document.body, { childList: true, subtree: true, characterData: true });
      })`);
      await page.getByRole('textbox').fill(text);
      // Filling the box presses no key, so the first keydown is the Enter below, caught before the
      // app's own handlers run. Adding "timeOrigin" makes the times of two pages comparable, as
      // "performance.now()" alone counts from each page's own start.
      await page.evaluate(
        `addEventListener('keydown', () => { sentAt = performance.timeOrigin + performance.now() }, { once: true, capture: true })`,
      );
      await page.keyboard.press('Enter');
      times.push((await shown) - (await page.evaluate<number>('sentAt')));
    }
    report('from sending in one browser to reading in another', middleOf(times), 'ms');
    await service.close();
  } finally {
    await browser.close();
    await rm(dataFolder, { recursive: true, force: true });
  }
}
