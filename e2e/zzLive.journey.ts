/*
 * Runs a built service with a living world, lets a new person sit in a room and then write to
 * Emily, and takes pictures on the way. Nothing is asserted: the pictures and the logged addresses
 * are the result. Waits are fixed lengths of time, which gives the others in that world time to
 * act.
 */
import { test as base } from '@playwright/test';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { signIn } from './signIn';

base('live', async ({ page }) => {
  // Ten minutes instead of the configured three, as the waits alone take over a minute and a half.
  base.setTimeout(600_000);
  const service = await startService({ site: 'built', world: 'living', port: 6710 });
  const { uid } = signedInPerson(service, { nickname: 'Zoe', language: 'en', country: 'US', gender: 2, createdAt: Date.now() });
  await signIn(page, service, uid, { offers: false });
  const shot = async (name: string) => {
    await page.screenshot({ path: `/tmp/trade/shots/live/${name}.png` });
    console.log(name, await page.evaluate(() => location.hash));
  };
  const open = async (address: string) => {
    // From a blank page the app loads anew; otherwise a new hash would only move the running app.
    await page.goto('about:blank');
    await page.goto(`${service.address}/#/${address}`);
  };
  const { id } = service.database.get<{ id: bigint }>("SELECT id FROM room WHERE name = 'Tea and talk'")!;
  await open(`channel_live?channelId=${id}`);
  await page.waitForTimeout(40000);
  await shot('04-room');
  await page.waitForTimeout(20000);
  await shot('05-room');
  const emily = service.database.get<{ uid: bigint }>("SELECT uid FROM profile WHERE nickname = 'Emily'")!.uid;
  await open(`chat?uid=${emily}&type=1&name=Emily`);
  await page.waitForTimeout(6000);
  const box = page.getByRole('textbox').last();
  for (const text of ['Hi Emily!', 'Where are you from?', 'I play Mobile Legends', 'Shall we play?', 'thanks']) {
    // A box that can't be filled doesn't end the run.
    await box.fill(text).catch(() => {});
    await page.keyboard.press('Enter');
    await page.waitForTimeout(5000);
  }
  await shot('06-chat');
  await service.close();
});
