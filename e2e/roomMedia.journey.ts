/*
 * Journeys in a room where two browser pages must show and play the same thing at the same time.
 * The first three begin with `meet`, which brings Ana and Ben into one room, and then compare what
 * both pages show, play or are silent about. What Ana does travels through the app and the service
 * to Ben, so the checks wait and retry instead of looking once. The last journey has a single
 * page: it writes films into the database and answers in place of YouTube's player.
 */
import type { Browser } from '@playwright/test';
import { PlayStatus } from '#proto/core/enums_pb';
import { createRoom } from '#server/room/rooms';
import { type Devices, expectSilence, expectSound, watchDevices } from './devices';
import { expect, type Page, test, type Vemo } from './vemo';

const tabs = { chill: 101, karaoke: 103, films: 104 };

/** Ana's room, with Ben in it. */
async function meet(anas: Page, browser: Browser, vemo: Vemo, tab: keyof typeof tabs) {
  const bens = await browser.newPage();
  // Both pages are watched before either of them opens the room, so nothing that starts to sound
  // there is missed.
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

/**
 * A string has to be the whole name, so 'Play' finds neither 'Play video' nor 'Play this video'; a
 * pattern may match a part of it. Where several buttons match, the first is taken, because
 * Playwright refuses to click an ambiguous one.
 */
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
  // The set outlives the attempts below. Each attempt adds at most one line, so the size goes 1,
  // 2, 3 and cannot jump past the 3 that ends the waiting. If the pages show different lines, the
  // attempt fails before the line is counted.
  const read = new Set<string>();
  await expect(async () => {
    const [line, same] = await Promise.all([anas, bens].map((page) => words(page).innerText()));
    expect(same).toBe(line);
    expect(read.add(line!).size).toBe(3);
  }).toPass({ intervals: [500] });
  await expectSound(bens);
  await button(bens, /like/).click();
  await expect(anas.getByText('Ben liked')).toBeVisible();

  // Ana's page goes without leaving the stage or the room first, so it is left to the service to
  // notice. That is why Ben's page gets a whole minute to take the words away.
  await anas.close();
  await expect(words(bens)).toBeHidden({ timeout: 60_000 });
  await expectSilence(bens);
});

/** A second of a tone, as a file. */
function tone(): Buffer {
  // At 8000 samples a second and one byte a sample, 8000 bytes last one second. The WAV header in
  // front of them takes 44 bytes.
  const [rate, bytes] = [8000, 8000];
  const file = Buffer.alloc(44 + bytes);
  file.write('RIFF', 0);
  // The size in a RIFF header leaves out the first eight bytes of the file: 44 + 8000 - 8 = 8036.
  file.writeUInt32LE(36 + bytes, 4);
  file.write('WAVEfmt ', 8);
  // Five little-endian numbers at 16, 20, 24, 28 and 32. The second and the last each hold two
  // 16-bit fields, the lower half first: 0x10001 is format 1 (PCM) with 1 channel, 0x80001 is 1
  // byte per sample frame with 8 bits per sample.
  for (const [place, value] of [16, 0x10001, rate, rate, 0x80001].entries()) file.writeUInt32LE(value, 16 + place * 4);
  file.write('data', 36);
  file.writeUInt32LE(bytes, 40);
  // Eight-bit WAV samples have no sign and rest at 128, so this wave swings between 28 and 228 and
  // never overflows a byte. A turn takes about 19 samples, which makes a tone of some 424 Hz.
  for (let place = 0; place < bytes; place++) file[44 + place] = 128 + 100 * Math.sin(place / 3);
  return file;
}

test('a song from the own device plays to all', async ({ page: anas, browser, vemo }) => {
  const bens = await meet(anas, browser, vemo, 'chill');
  await button(anas, 'More').click();
  // The room has a button of that name as well, until it knows the hour's ranking.
  await anas.getByRole('dialog').getByRole('button', { name: 'Music', exact: true }).click();
  // The waiting starts before the click, or the chooser could open before anybody listens for it.
  const chooser = anas.waitForEvent('filechooser');
  await button(anas, 'Add local music').click();
  // One real song and one text that merely calls itself an MP3. The page has to name the second
  // one, and the first must still be playable after 'Yes'.
  await (await chooser).setFiles([
    { name: 'Hum.wav', mimeType: 'audio/wav', buffer: tone() },
    { name: 'Letter.mp3', mimeType: 'audio/mpeg', buffer: Buffer.from('Dear Ben') },
  ]);
  await expect(anas.getByText(/Letter\.mp3/)).toBeVisible();
  await button(anas, 'Yes').click();
  await button(anas, 'Hum').click();
  await expect(bens.getByRole('status').filter({ hasText: 'Hum' })).toBeVisible();
  await expectSound(bens);
});

/** Where a page's film is, and when it was looked at. */
const filmOf = (page: Page) =>
  page.evaluate(() => {
    // The last match is the film that was added latest, in case an earlier one is still in the
    // list. Without a film, `isPaused` is undefined, which equals neither true nor false, so
    // `expectTogether` keeps trying. `at` counts from the epoch and not from the page's own start,
    // so that the times of two pages can be subtracted.
    const film = [...(globalThis as unknown as Devices).loudspeakers].findLast(({ src }) => src.includes('/films/'));
    return { position: (film?.currentTime ?? 0) * 1000, at: performance.timeOrigin + performance.now(), isPaused: film?.paused };
  });

test('two watch a film together, also after a pause and a jump, and whoever comes late', async ({ page: anas, browser, vemo }) => {
  const bens = await meet(anas, browser, vemo, 'films');
  const expectTogether = (isPaused: boolean) =>
    expect(async () => {
      const [one, other] = await Promise.all([filmOf(anas), filmOf(bens)]);
      expect([one.isPaused, other.isPaused]).toEqual([isPaused, isPaused]);
      // The two pages aren't read at the same instant, and a playing film moves on in between. If
      // Ana's is read 200 ms after Ben's, 5200 and 5000 are the same place: 5200 - 5000 - 200 = 0.
      // A paused film stands still, so nothing is taken off.
      const between = isPaused ? 0 : one.at - other.at;
      expect(Math.abs(one.position - other.position - between)).toBeLessThan(500);
    }).toPass({ timeout: 20_000 });

  const title = /The Snail and the Last Bus/;
  /** The film's buttons hide after a while, and on a busy machine it may be over by now. */
  const press = (name: 'Play' | 'Pause') =>
    expect(async () => {
      // If 'Pause' is hidden but 'Play' can be seen, the film has stopped and is started again
      // first. If neither can be seen, a tap on the film's title brings the buttons back. The
      // short timeouts let a click that came too late fail quickly, and the whole attempt starts
      // over.
      const [wanted, again] = [button(anas, name), button(anas, 'Play')];
      if (await wanted.isHidden()) await ((await again.isVisible()) ? again : button(anas, title)).click({ timeout: 2000 });
      await wanted.click({ timeout: 2000 });
    }).toPass();

  await button(anas, 'Play video').click();
  await button(anas, 'Cinema').click();
  await anas.frameLocator('iframe[src*="cinema"]').getByRole('button', { name: title }).click();
  await button(anas, 'Play this video').click();
  for (const page of [anas, bens]) await expect(page.locator('[data-film="playing"]')).toBeVisible({ timeout: 60_000 });
  await press('Pause');
  await expectTogether(true);

  await anas.getByRole('slider').fill('4000');
  // The slider counts in milliseconds, like `position`. This waits until the jump has reached Ben,
  // and then the two positions are compared.
  await expect.poll(async () => (await filmOf(bens)).position).toBeLessThan(4500);
  await expectTogether(true);

  // The reload makes Ben the one who comes late: he has to find the film paused, and to follow
  // when Ana plays it again.
  await bens.reload();
  await expect(bens.locator('[data-film="paused"]')).toBeVisible({ timeout: 20_000 });
  await press('Play');
  await expectTogether(false);
});

test('a film that YouTube doesn’t show here makes way for the next one, or can be closed', async ({ page, vemo }) => {
  // YouTube's player, as it answers for such a video
  const refusing = `<script>
    const tell = (message) => parent.postMessage(JSON.stringify(message), '*');
    addEventListener('message', () => { tell({ event: 'onReady' }); tell({ event: 'onError', info: 150 }); });
  </script>`;
  await page.route('https://www.youtube.com/embed/**', (route) => route.fulfill({ contentType: 'text/html', body: refusing }));
  const { uid } = await vemo.signUp(page, { nickname: 'Ana' });
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Evening', tabId: tabs.films });
  // The last character of the id becomes the play's number, 'abcdefghi_1' giving 1 and
  // 'abcdefghi_2' giving 2, so an id has to end in a digit.
  const show = (id: string, duration = '') => {
    const video = JSON.stringify({ id, title: 'Not for you', duration });
    vemo.database.run(
      'INSERT OR REPLACE INTO room_film (room_id, video, play_id, status, at, operator_uid, player_uid) VALUES (?, ?, ?, ?, ?, ?, ?)',
      [roomId, video, Number(id.at(-1)), PlayStatus.PLAY_STATUS_PLAYING, Date.now(), uid, uid],
    );
  };
  show('abcdefghi_1');
  const next = JSON.stringify({ id: 'film-2', title: 'The next one', duration: '00:30' });
  // The wish is stored before the page opens, so there is a next film by the time the first one is
  // refused.
  vemo.database.run('INSERT INTO film_wish (room_id, video, adder) VALUES (?, ?, ?)', [roomId, next, uid]);
  await page.goto(`/#/channel_live?channel_id=${roomId}`);
  await expect(button(page, 'The next one')).toBeAttached({ timeout: 20_000 });

  // One that others may see stays until she closes it.
  show('abcdefghi_2', '10:00');
  // The second film was written straight into the database, so the page is loaded again to find
  // it.
  await page.reload();
  await expect(page.getByText('The video couldn')).toBeVisible({ timeout: 20_000 });
  await button(page, 'Do you want to end the video for everyone in the room?').click();
  await button(page, 'Confirm').click();
  await expect(button(page, 'Play video')).toBeVisible();
});
