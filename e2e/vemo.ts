import { test as base, type Page } from '@playwright/test';
import { openSession } from '#server/account/sessions';
import type { RunningService } from '#server/service';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { seenBanners } from './seenBanners';

type Person = NonNullable<Parameters<typeof signedInPerson>[1]>;

export interface Vemo extends RunningService {
  /** The code that was last sent to a phone number or mailbox. */
  codeFor(receiver: string): string;
  newPerson: (person?: Person) => ReturnType<typeof signedInPerson>;
  /** Makes a new person and opens the app on this page with them signed in. */
  signUp(page: Page, person?: Person & { open?: string }): Promise<{ uid: bigint; nickname: string }>;
}

/**
 * Journeys take `test` from here: each worker has a service of its own, with the same people in a world that
 * stands still, and `vemo` reaches into it.
 *
 *     test('two people meet', async ({ page, vemo }) => {
 *       const ana = await vemo.signUp(page, { nickname: 'Ana' });
 */
export const test = base.extend<object, { vemo: Vemo }>({
  vemo: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads what a fixture needs from this pattern
    async ({}, use) => {
      const log: string[] = [];
      const service = await startService({ site: 'built', world: 'still', log: (line) => log.push(line) });
      await use({
        ...service,
        newPerson: (person) => signedInPerson(service, person),
        codeFor: (receiver) => log.findLast((line) => line.includes(` ${receiver.replace(/^\+/, '')}: `))?.split(': ')[1] ?? '',
        async signUp(page, { open = '/', ...person } = {}) {
          const nickname = person.nickname ?? 'Ana';
          const { uid } = signedInPerson(service, { ...person, nickname });
          // Any small file will do: what the browser keeps belongs to the address.
          await page.goto(`${service.address}/manifest.webmanifest`);
          const kept = {
            'login_database_tag/login_database_key': JSON.stringify({ pbUserInfo: `{"uid":"${uid}"}`, isNew: false, logined: true }),
            'user_info/refresh_token': openSession(service, uid, `journey ${uid}`).refreshToken,
            // Invited to a seat a moment ago: rooms won't ask again in the middle of a journey.
            [`user/${uid}/lastAutoInviteTime__${uid}`]: Date.now(),
            // Rooms have told about VIP today.
            mmkv_key_vip_notice_last_show_date: Math.floor(Date.now() / 1000),
            // Knows how to name a room.
            [`user/${uid}/lobby_max_show_hint_dialog_count`]: 3,
            // Has read today how rooms with companions work.
            [`user/${uid}/ladder_channel_same_day_first_enter`]: Math.floor(Date.now() / 1000),
            // The offer for a first purchase was shown a moment ago.
            [`user/${uid}/one_level_first_top_up_alert`]: Date.now(),
            [`user/${uid}/wallet_first_top_up_alert`]: Date.now(),
            // Home has shown its banners of today.
            [`user/${uid}/show_home_banner_popup_today`]: seenBanners(),
            show_home_banner_popup_today: Date.now(), // the one about VIP
            // Who gets a gift isn't asked for one in return.
            [`user/${uid}/no_show_gift_rebate_dialog_today`]: true,
          };
          await page.evaluate((texts) => {
            for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, JSON.stringify(text));
          }, kept);
          // Rooms propose it to whoever stays for a minute, which a journey does on a busy machine.
          await page.addLocatorHandler(page.getByText('Add the room to your favorites for more fun'), () => page.keyboard.press('Escape'));
          await page.goto(open);
          return { uid, nickname };
        },
      });
      await service.close();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ vemo }, use) => use(vemo.address),
});

export { expect, type Page } from '@playwright/test';
