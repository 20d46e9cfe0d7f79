/*
 * Journeys about what people in a room hear of each other. `meet` puts Ana and Ben on seats with
 * open microphones, and each test then disturbs something: the microphone, the connection, the
 * seat, or whether the room is in view. After each disturbance the other person's page is listened
 * to, since that shows whether sound really gets through. The steps of the first test build on one
 * another, and the muting comes last because Ben stays silent after it.
 */
import type { Browser } from '@playwright/test';
import { MicStatus } from '#proto/channel/enums_pb';
import { createRoom } from '#server/room/rooms';
import { type Devices, expectSilence, expectSound, loudest, watchDevices } from './devices';
import { expect, type Page, test, type Vemo } from './vemo';

const microphoneButton = (page: Page) => page.getByRole('button', { name: 'Microphone', exact: true });

/** Ana's room, where she and Ben sit on their seats with open microphones. */
async function meet(anasPage: Page, browser: Browser, vemo: Vemo) {
  const bensPage = await browser.newPage();
  // Watching begins before the app opens the room, and so before it asks for a microphone or plays
  // a voice.
  for (const page of [anasPage, bensPage]) await watchDevices(page);
  const { uid: ownerUid } = await vemo.signUp(anasPage, { nickname: 'Ana' });
  const roomId = createRoom(vemo, { ownerUid, name: 'Tea', tabId: 101 });
  const open = `/#/channel_live?channel_id=${roomId}`;
  await anasPage.goto(open);
  const ben = await vemo.signUp(bensPage, { nickname: 'Ben' });
  // Nobody has to propose that to him in the middle of the journey.
  vemo.database.run('INSERT INTO room_favourite VALUES (?, ?, ?)', [ben.uid, roomId, Date.now()]);
  await bensPage.goto(open);
  // Ben has to take a seat himself, whereas Ana needs no tap for hers: seat 1 is hers in the
  // checks below.
  await bensPage.locator('[data-seat="3"]').click();
  // The button exists for Ben once he sits, and it starts switched off. Waiting for that matters
  // because a tap toggles it.
  await expect(microphoneButton(bensPage)).toHaveAttribute('aria-pressed', 'false');
  for (const page of [anasPage, bensPage]) await microphoneButton(page).click();
  return { bensPage, ben, roomId };
}

test.slow(); // listening takes its time

test('two people talk, whatever happens to the phone and the connection, until one is muted', async ({ page: anasPage, browser, vemo }) => {
  const { bensPage, ben, roomId } = await meet(anasPage, browser, vemo);
  // Each page must hear the other person and must show both seats as speaking, its own included.
  for (const page of [anasPage, bensPage]) {
    await expectSound(page);
    for (const seat of [1, 3]) await expect(page.locator(`[data-seat="${seat}"] [data-speaking="true"]`)).toBeAttached();
  }

  await test.step('a phone call takes the microphone away for a moment', async () => {
    await bensPage.evaluate(() => {
      const { microphone } = globalThis as unknown as Devices;
      // A track that a script stops fires no 'ended' event, while one that the system takes away
      // does. So the event is sent by hand, and the app sees what it would see in a phone call.
      microphone?.stop();
      microphone?.dispatchEvent(new Event('ended'));
    });
    // The old track is dead for good, so Ana can hear Ben again only through a new one.
    await expectSound(anasPage);
  });

  await test.step('a connection that broke comes back by itself, and the seat is kept', async () => {
    const notice = bensPage.getByText('Reconnecting the sound…');
    vemo.sound.end(ben.uid, roomId);
    // The notice must be seen first. Otherwise the next line could pass before the app has noticed
    // the break at all.
    await expect(notice).toBeVisible({ timeout: 20_000 });
    await expect(notice).toBeHidden({ timeout: 20_000 });
    // Both directions are checked, as Ben both listens and speaks over his connection.
    await expectSound(bensPage);
    await expectSound(anasPage);
    await expect(bensPage.locator('[data-seat="3"]')).toContainText('Ben');
  });

  await test.step('a voice that is made louder is still heard', async () => {
    await bensPage.getByRole('button', { name: 'More', exact: true }).click();
    await bensPage.getByRole('button', { name: 'Volume settings' }).click(); // marked as new
    await bensPage.getByRole('switch', { name: 'Mic volume boost' }).click();
    await expectSound(anasPage);
    await bensPage.keyboard.press('Escape');
  });

  await test.step('the service drops what a muted seat sends, whatever the browser does', async () => {
    // The seat is muted in the database and not with a button, so the silence doesn't depend on
    // Ben's page switching off its microphone.
    vemo.database.run('UPDATE seat SET status = ? WHERE room_id = ? AND number = 3', [MicStatus.MUTE, roomId]);
    await expectSilence(anasPage);
    // Muting Ben's seat must not take Ana's voice from him.
    await expectSound(bensPage);
  });
});

test('a minimised room goes on, and one that was left is silent', async ({ page: anasPage, browser, vemo }) => {
  const { bensPage } = await meet(anasPage, browser, vemo);
  const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
  await press(bensPage, 'Minimize');
  await expectSound(bensPage);
  // A minimised room is a button with the room's name, and that leads back into it.
  await press(bensPage, 'Tea');
  // A second tap switches Ana's microphone off. With her voice gone, what Ben hears next can only
  // be the applause.
  await microphoneButton(anasPage).click();
  await expectSilence(bensPage);

  for (const name of ['More', 'Quick chat', 'Applause']) await press(anasPage, name);
  // The applause is short, so seeing and hearing it are awaited together. One after the other, it
  // might be over before the second check begins.
  await Promise.all([expect(bensPage.locator('[data-seat]').getByText('Applause')).toBeVisible(), expectSound(bensPage)]);

  await press(bensPage, 'Exit');
  await bensPage.getByRole('dialog').getByRole('button', { name: 'Exit' }).click();
  await expect(bensPage.getByRole('button', { name: 'Discover' })).toBeVisible();
  // Ben is out of the room already, so this measures once and expects exact silence instead of
  // waiting for it.
  expect(await loudest(bensPage)).toBe(0);
});
