import { test as base, expect, type Page } from '@playwright/test';
import type { RunningService } from '#server/base/service';
import { enterRoom } from '#server/room/presence';
import { roomOf } from '#server/room/rooms';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { signIn } from './signIn';

type Person = NonNullable<Parameters<typeof signedInPerson>[1]>;

export interface Vemo extends RunningService {
  /** The code that was last sent to a phone number or mailbox. */
  codeFor(receiver: string): string;
  newPerson: (person?: Person) => ReturnType<typeof signedInPerson>;
  /** Somebody without an app is in a room, and stays there however long a journey takes. */
  bringInto(roomId: bigint, uid: bigint): void;
  /**
   * Makes a new person and opens the app on this page with them signed in. What opens by itself stays shut, but for `offers`,
   * and what has just opened takes taps at once, but for a `patient` person.
   */
  signUp(page: Page, person?: Person & { open?: string; offers?: boolean; patient?: boolean }): Promise<{ uid: bigint; nickname: string }>;
}

/**
 * What has just opened takes no tap for a moment, against double taps. Playwright would try again and scroll about
 * meanwhile, which moves the tabs.
 */
function takeTapsAtOnce() {
  addEventListener('DOMContentLoaded', () => {
    const style = Object.assign(document.createElement('style'), { textContent: '.layer::after { animation: none !important }' });
    document.head.append(style);
  });
}

/**
 * Journeys take `test` from here: each worker has a service of its own, as far away as from a phone on its way,
 * with the same people in a world that stands still, and `vemo` reaches into it.
 *
 *     test('two people meet', async ({ page, vemo }) => {
 *       const ana = await vemo.signUp(page, { nickname: 'Ana' });
 */
export const test = base.extend<object, { vemo: Vemo }>({
  vemo: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads what a fixture needs from this pattern
    async ({}, use) => {
      const log: string[] = [];
      const service = await startService({ site: 'built', world: 'still', delayMs: 150, log: (line) => log.push(line) });
      await use({
        ...service,
        newPerson: (person) => signedInPerson(service, person),
        bringInto(roomId, uid) {
          enterRoom(service, roomOf(service, roomId), uid);
          service.database.run('UPDATE presence SET known_until = ? WHERE uid = ?', [service.now() + 3_600_000, uid]);
        },
        codeFor: (receiver) => log.findLast((line) => line.includes(` ${receiver.replace(/^\+/, '')}: `))?.split(': ')[1] ?? '',
        async signUp(page, { open = '/', offers, patient, ...person } = {}) {
          const nickname = person.nickname ?? 'Ana';
          const { uid } = signedInPerson(service, { ...person, nickname });
          await signIn(page, service, uid, { offers });
          if (!patient) await page.addInitScript(takeTapsAtOnce);
          // Who has tapped waits for what comes of it: until then, the page before still has what the next step looks for.
          await page.addLocatorHandler(page.locator('[aria-busy=true]:not([inert] *)').filter({ visible: true }).first(), async () => {});
          await page.goto(open);
          return { uid, nickname };
        },
      });
      await service.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ vemo }, use) => use(vemo.address),
  /** What a new feature loads has to be allowed in `server/http.ts`: else it is missing without a word. */
  async context({ browser, context }, use) {
    const refused: string[] = [];
    context.on('console', (message) => {
      if (/Content Security Policy/.test(message.text())) refused.push(message.text());
    });
    await use(context);
    // Who came along leaves: an open app goes on working.
    await Promise.all(browser.contexts().map((other) => other !== context && other.close()));
    expect(refused).toEqual([]);
  },
});

/** What a recording's clock shows from so many seconds on: a busy machine may miss any one of them. */
export const atLeast = (seconds: number): RegExp => new RegExp(`^([${seconds}-9]|\\d\\d+)"$`);

export { expect, type Page } from '@playwright/test';
