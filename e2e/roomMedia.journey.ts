import type { Browser } from '@playwright/test';
import { createRoom } from '#server/room/rooms';
import { expectSilence, expectSound, watchDevices } from './devices';
import { expect, type Page, test, type Vemo } from './vemo';

const tabs = { chill: 101, karaoke: 103 };

/** Ana's room, with Ben in it. */
async function meet(anas: Page, browser: Browser, vemo: Vemo, tab: keyof typeof tabs) {
  const bens = await browser.newPage();
  for (const page of [anas, bens]) await watchDevices(page);
  const { uid: ownerUid } = await vemo.signUp(anas, { nickname: 'Ana' });
  const roomId = createRoom(vemo, { ownerUid, name: 'Evening', tabId: tabs[tab] });
  await anas.goto(`/#/channel_live?channel_id=${roomId}`);
  const ben = await vemo.signUp(bens, { nickname: 'Ben' });
  // Nobody has to propose that to him in the middle of the journey.
  vemo.database.run('INSERT INTO room_favourite VALUES (?, ?, ?)', [ben.uid, roomId, Date.now()]);
  await bens.goto(`/#/channel_live?channel_id=${roomId}`);
  return bens;
}

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).first();

test.slow(); // songs last, and listening takes its time

test('one sings, another hears it, reads along and likes it, and the stage is free when the singer’s phone goes out', async ({
  page: anas,
  browser,
  vemo,
}) => {
  const bens = await meet(anas, browser, vemo, 'karaoke');
  await button(anas, 'Queue').click();
  await anas.getByRole('listitem').filter({ hasText: 'Lanterns on the River' }).getByRole('button', { name: /^Sing/ }).click();
  await button(anas, /^Start/).click();

  const words = (page: Page) => page.locator('[data-lyrics]');
  for (const page of [anas, bens]) await expect(words(page)).toBeVisible({ timeout: 30_000 });
  const read = new Set<string>();
  await expect(async () => {
    const [line, same] = await Promise.all([anas, bens].map((page) => words(page).innerText()));
    expect(same).toBe(line);
    expect(read.add(line!).size).toBe(3);
  }).toPass({ intervals: [500] });
  await expectSound(bens);
  await button(bens, /like/).click();
  await expect(anas.getByText('Ben liked')).toBeVisible();

  await anas.close();
  await expect(words(bens)).toBeHidden({ timeout: 60_000 });
  await expectSilence(bens);
  await bens.close();
});

/** A second of a tone, as a file. */
function tone(): Buffer {
  const [rate, bytes] = [8000, 8000];
  const file = Buffer.alloc(44 + bytes);
  file.write('RIFF', 0);
  file.writeUInt32LE(36 + bytes, 4);
  file.write('WAVEfmt ', 8);
  for (const [place, value] of [16, 0x10001, rate, rate, 0x80001].entries()) file.writeUInt32LE(value, 16 + place * 4);
  file.write('data', 36);
  file.writeUInt32LE(bytes, 40);
  for (let place = 0; place < bytes; place++) file[44 + place] = 128 + 100 * Math.sin(place / 3);
  return file;
}

test('a song from the own device plays to all', async ({ page: anas, browser, vemo }) => {
  const bens = await meet(anas, browser, vemo, 'chill');
  await button(anas, 'More').click();
  await button(anas, 'Music').click();
  const chooser = anas.waitForEvent('filechooser');
  await button(anas, 'Add local music').click();
  await (await chooser).setFiles([
    { name: 'Hum.wav', mimeType: 'audio/wav', buffer: tone() },
    { name: 'Letter.mp3', mimeType: 'audio/mpeg', buffer: Buffer.from('Dear Ben') },
  ]);
  await expect(anas.getByText(/Letter\.mp3/)).toBeVisible();
  await button(anas, 'Yes').click();
  await button(anas, 'Hum').click();
  await expect(bens.getByRole('status').filter({ hasText: 'Hum' })).toBeVisible();
  await expectSound(bens);
  await bens.close();
});
