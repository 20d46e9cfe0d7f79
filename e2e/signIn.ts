import type { Page } from '@playwright/test';
import { openSession } from '#server/account/sessions';
import type { RunningService } from '#server/base/service';

/** When the app next opens on this page, this person is signed in and nothing opens by itself, unless `offers` are wanted. */
export async function signIn(page: Page, service: RunningService, uid: bigint, { offers = false } = {}): Promise<void> {
  const kept = {
    'login_database_tag/login_database_key': JSON.stringify({ pbUserInfo: `{"uid":"${uid}"}`, isNew: false, logined: true }),
    'user_info/refresh_token': openSession(service, uid, `page of ${uid}`).refreshToken,
    offers_are_off: !offers,
  };
  // Only once: they may sign out later.
  await page.addInitScript(
    ({ kept, address, once }) => {
      if (location.origin !== address || window !== top || localStorage.getItem(once)) return;
      localStorage.setItem(once, 'done');
      for (const [key, value] of Object.entries(kept)) localStorage.setItem(key, JSON.stringify(value));
    },
    { kept, address: new URL(service.address).origin, once: `signed in ${uid}` },
  );
}
