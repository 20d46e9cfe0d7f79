/*
 * Records what opens or floats up in the app without having been asked for while somebody uses it.
 * Simulated time passes in small steps, for the service through a replaced `Date.now` and for the
 * page through Playwright's clock. After each step the overlays on the page are compared with
 * those of the last look, and new ones are noted with the time and what the person was doing. What
 * follows a tap counts as asked for. The tests tell a person's evening in such steps and judge the
 * notes.
 */
import type { Page } from '@playwright/test';
import { DAY_MS } from '#core/clock';
import { everySecond, life } from '#server/areas';
import type { Duty, RunningService } from '#server/base/service';
import { createRoom } from '#server/room/rooms';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { keepBeat } from '#server/world/life';
import { signIn } from './signIn';
import { test as base, expect } from './vemo';

const KARAOKE = 103;

/** What lies over the page or floats on it now: sheets, dialogs, notices, hints. */
const lookAt = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('[role=dialog], [role=alertdialog], [data-banners] > *, :popover-open')]
      .filter((one) => one.checkVisibility())
      .map((one) => ({ what: (one.ariaLabel || one.textContent).replace(/\s+/g, ' ').slice(0, 60), isDialog: one.role === 'dialog' })),
  );

interface Unasked {
  at: number;
  what: string;
  over: string;
  /** It has to be closed. */
  isDialog: boolean;
}

/** Somebody's time with the app. It passes while they read, tap and write, for the service and its world as well. */
class Evening {
  /**
   * It only grows. An overlay that goes away and comes back later is noted again.
   */
  readonly unasked: Unasked[] = [];
  /**
   * What the last look saw. `stay` notes only what is missing here, and `tap` refreshes it, so
   * that a sheet opened by a tap isn't taken for an unasked one.
   */
  private known: Awaited<ReturnType<typeof lookAt>> = [];
  /**
   * Simulated seconds, which only `stay` adds. The short real wait in `tap` isn't counted.
   */
  private passed = 0;
  private readonly duties: readonly Duty[];

  constructor(
    readonly service: RunningService,
    readonly page: Page,
    readonly log: readonly string[],
    private readonly moveClock: (seconds: number) => void,
  ) {
    // `stay` runs these itself, once for each simulated second.
    this.duties = [...everySecond, ...keepBeat(service, life)];
  }

  get seconds() {
    return this.passed;
  }

  /** For so many seconds they do this, and tap nothing. */
  async stay(seconds: number, over: string) {
    // Ten seconds pass as 4, 4 and 2, with a look after each step. Fractions are rounded, and zero
    // or less does nothing.
    for (let left = Math.round(seconds); left > 0; left -= 4) {
      const step = Math.min(left, 4);
      for (let second = 0; second < step; second++) {
        // The clock moves first, so that the duties already see the new second.
        this.moveClock(1);
        for (const duty of this.duties) duty(this.service);
      }
      // The page catches up with the service here. Without it, the page's timers would fall behind
      // by the whole step.
      await this.page.clock.runFor(step * 1000);
      this.passed += step;
      const now = await lookAt(this.page);
      // Overlays are told apart by their text alone, so a notice whose words change counts as a
      // new one.
      const isNew = ({ what }: { what: string }) => !this.known.some((one) => one.what === what);
      // The time noted is the end of the step, up to four seconds after the overlay came.
      for (const one of now.filter(isNew)) this.unasked.push({ ...one, at: this.passed, over });
      this.known = now;
    }
  }

  /** Finding a button takes two seconds. What has come unasked is closed first. */
  async press(name: string | RegExp, place?: number) {
    await this.stay(2, `about to tap ${name}`);
    // Sheets that the person opened themselves stay open, as the button may be on one of them.
    if (this.known.some(({ what }) => this.unasked.some((one) => one.what === what))) await this.close();
    await this.tap(name, place);
  }

  private async close() {
    // Escape is tried first. `count` doesn't wait, so the button is tapped only if a dialog with
    // one is there at that moment.
    await this.page.keyboard.press('Escape');
    const button = this.page.getByRole('dialog').getByRole('button', { name: 'Close' });
    if (await button.count()) await button.click();
  }

  /** They have waited for it, and tap at once. */
  async tap(name: string | RegExp, place = -1) {
    // -1 takes the last button of that name in the document. `press` without a place hands on
    // undefined, which gives the same.
    await this.page.getByRole('button', { name }).nth(place).click();
    await this.page.waitForTimeout(300); // real time, in which the service answers
    this.known = await lookAt(this.page); // they have asked for it
  }

  async write(field: string, text: string) {
    await this.page.getByRole('textbox', { name: field }).last().fill(text);
    // Four letters a second: the 15 of 'Hello everybody' take 3.75, rounded to 4 seconds. The text
    // is filled in at once, and the time passes afterwards.
    await this.stay(text.length / 4, 'writing');
  }

  /** What came over something that they were in the middle of. */
  get disturbances() {
    // The words given to `stay` decide here, by their beginning: 'choosing a gift' counts,
    // 'listening' and 'at home' don't. A new activity that mustn't be disturbed has to begin with
    // one of these.
    return this.unasked.filter(({ over }) => /^(writing|choosing|singing|about to tap|just arrived)/.test(over));
  }
}

const test = base.extend<{ evening: Evening }>({
  async evening({ page }, use, information) {
    const realNow = Date.now;
    let ahead = 0;
    // Replaced before the service starts, so that it lives by this clock from the beginning.
    // `ahead` is read anew at each call, and the clock still runs on between the steps.
    Date.now = () => realNow() + ahead; // the service's clock, too
    const log: string[] = [];
    const service = await startService({ site: 'built', world: 'still', log: (line) => log.push(line) });
    // The page's clock starts at the service's time, before the app is opened.
    await page.clock.install({ time: Date.now() });
    const evening = new Evening(service, page, log, (seconds) => {
      ahead += seconds * 1000;
    });
    await use(evening);
    const list = evening.unasked.map(({ at, what, over }) => `${at} s, ${over}: ${what}`).join('\n');
    console.error(`What came unasked to ${information.title.slice(0, 13)}…\n${list || 'nothing'}`);
    await service.close();
    // Put back only after the service has closed. The replacement holds for the whole process, so
    // the next test would otherwise begin with a clock that runs ahead.
    Date.now = realNow;
  },
});

test('a newcomer is with people within 90 seconds, and little comes unasked in their first ten minutes', async ({ page, evening }) => {
  test.slow();
  await page.goto(evening.service.address);
  await evening.press('Continue with phone');
  await evening.write('Mobile phone number', '+6281234567890');
  await evening.press('Next');
  await expect(page.getByRole('textbox', { name: 'Verification Code' })).toBeVisible();
  // The code is taken from the service's log: the newest line with this number, and in it what
  // follows the first ': '.
  await evening.write('Verification Code', evening.log.findLast((line) => line.includes('6281234567890: '))!.split(': ')[1]!);
  await evening.write('Password', 'secret1');
  await evening.press('Next');
  await evening.write('Nickname', 'Mia');
  await evening.press('Female');
  await evening.press('Next');
  await evening.press('No, go on');
  await evening.press('Skip');
  await evening.press('Skip');
  await evening.stay(6, 'at home');
  await evening.press(/Birthday party/);
  const chat = page.getByRole('log');
  // Each round adds two seconds to the evening, so a slow arrival counts against the 90 below.
  while (!(await chat.getByText('Mia').count())) await evening.stay(2, 'just arrived in a room');
  expect(evening.seconds).toBeLessThan(90);

  await evening.stay(120, 'listening');
  await evening.press('Hi~');
  await evening.write('Say something', 'Hello everybody');
  await evening.stay(16, 'writing');
  await evening.press('Send');
  await evening.press('Emoji');
  await evening.stay(20, 'choosing an emoji');
  await page.keyboard.press('Escape');
  await evening.press(/^Gift/);
  await evening.stay(20, 'choosing a gift');
  await page.keyboard.press('Escape');
  await evening.stay(60, 'listening');
  await evening.press('Exit');
  await evening.press('Exit');
  await evening.stay(30, 'at home');
  // She signed up through the app's own pages, so her uid has to be looked up.
  const { uid } = evening.service.database.get<{ uid: bigint }>("SELECT uid FROM profile WHERE nickname = 'Mia'")!;
  const stage = createRoom(evening.service, { ownerUid: uid, name: 'Mia sings', tabId: KARAOKE });
  await page.evaluate((id) => location.assign(`#/channel_live?channel_id=${id}`), `${stage}`);
  await evening.press('Queue');
  await evening.stay(8, 'choosing a song');
  await evening.press(/^Sing$/, 0); // the last ones are so short that a busy machine hears their end meanwhile
  await evening.tap(/^Start/);
  await evening.stay(16, 'singing');
  // Fills the evening up to ten minutes: after 480 seconds it stays 120 more. If they are already
  // over, the number is negative and no time passes.
  await evening.stay(600 - evening.seconds, 'listening');
  expect(evening.disturbances).toEqual([]);
  // What her song has brought, and that the stage is the next one's, belong to her singing.
  const unasked = evening.unasked.filter(({ what }) => !['Mia', 'Leaving the mic'].includes(what));
  expect(unasked.length).toBeLessThanOrEqual(3);
});

test('who comes back in the morning is left to what they do', async ({ page, evening }) => {
  test.slow();
  const { service } = evening;
  // An account thirty days old, so that the app doesn't meet a newcomer.
  const { uid } = signedInPerson(service, { nickname: 'Olga', createdAt: Date.now() - 30 * DAY_MS });
  await signIn(page, service, uid, { offers: true });
  await page.goto(service.address);
  await evening.stay(60, 'at home');
  await evening.press(/Birthday party/);
  await evening.stay(120, 'listening');
  await evening.press('Hi~');
  await evening.write('Say something', 'Good morning');
  await evening.stay(30, 'writing');
  await evening.press('Send');
  await page.keyboard.press('Escape');
  await evening.stay(180, 'listening');
  await evening.press('Exit');
  await evening.press('Exit');
  await evening.press('Chat');
  await evening.stay(60, 'looking through chats');
  await evening.press('Me');
  await evening.stay(60, 'at their own page');
  expect(evening.disturbances).toEqual([]);
  // Only what has to be closed is limited here. Notices and hints may come, as long as they
  // disturb nothing.
  expect(evening.unasked.filter(({ isDialog }) => isDialog).length).toBeLessThanOrEqual(3);
});
