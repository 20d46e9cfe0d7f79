import { MicStatus } from '#proto/channel/enums_pb';
import { createRoom } from '#server/room/rooms';
import { expect, type Page, test } from './vemo';

interface Devices {
  loudspeakers: Set<HTMLMediaElement>;
  microphone?: MediaStreamTrack;
}

/** Notes which sound devices the page uses. */
const watchDevices = (page: Page) =>
  page.addInitScript(() => {
    const devices: Devices = { loudspeakers: new Set() };
    Object.assign(globalThis, devices);
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      devices.loudspeakers.add(this);
      return play.call(this);
    };
    const getUserMedia = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wishes) => {
      const stream = await getUserMedia(wishes);
      Object.assign(globalThis, { microphone: stream.getAudioTracks()[0] });
      return stream;
    };
  });

/** The loudest moment that comes out of the page's loudspeakers, from 0 to 1. The test microphones beep twice a second. */
const loudest = (page: Page) =>
  page.evaluate(async () => {
    const { loudspeakers } = globalThis as unknown as Devices;
    const context = new AudioContext();
    const analyser = new AnalyserNode(context);
    for (const { srcObject, muted, paused } of loudspeakers) {
      if (srcObject instanceof MediaStream && !muted && !paused) context.createMediaStreamSource(srcObject).connect(analyser);
    }
    const samples = new Float32Array(analyser.fftSize);
    let peak = 0;
    for (const end = performance.now() + 800; performance.now() < end; ) {
      await new Promise((later) => setTimeout(later, 20));
      analyser.getFloatTimeDomainData(samples);
      peak = Math.max(peak, ...samples);
    }
    await context.close();
    return peak;
  });

const expectSound = (page: Page) => expect.poll(() => loudest(page), { timeout: 20_000 }).toBeGreaterThan(0.05);
const expectSilence = (page: Page) => expect.poll(() => loudest(page)).toBeLessThan(0.001);
const microphoneButton = (page: Page) => page.getByRole('button', { name: 'Microphone', exact: true });

test('two people talk, and whoever is muted is not heard any more', async ({ page: anasPage, browser, vemo, contextOptions }) => {
  test.slow(); // listening takes its time
  const bensPage = await (await browser.newContext(contextOptions)).newPage();
  const both = [anasPage, bensPage];
  for (const page of both) await watchDevices(page);
  const { uid: ownerUid } = await vemo.signUp(anasPage, { nickname: 'Ana' });
  const roomId = createRoom(vemo, { ownerUid, name: 'Tea', tabId: 101 });
  const open = `/#/channel_live?channel_id=${roomId}`;
  await anasPage.goto(open);
  const ben = await vemo.signUp(bensPage, { nickname: 'Ben', open });

  await bensPage.locator('[data-seat="3"]').click();
  await expect(microphoneButton(bensPage)).toHaveAttribute('aria-pressed', 'false');
  await expectSilence(anasPage);

  for (const page of both) await microphoneButton(page).click();
  for (const page of both) await expectSound(page);
  for (const page of both) {
    for (const seat of [1, 3]) await expect(page.locator(`[data-seat="${seat}"] [data-speaking="true"]`)).toBeAttached();
  }

  await test.step('a phone call takes the microphone away for a moment', async () => {
    await bensPage.evaluate(() => {
      const { microphone } = globalThis as unknown as Devices;
      microphone?.stop();
      microphone?.dispatchEvent(new Event('ended'));
    });
    await expectSound(anasPage);
  });

  await test.step('a connection that broke comes back by itself, and the seat is kept', async () => {
    vemo.sound.end(ben.uid, roomId);
    await expectSilence(bensPage);
    await expectSound(bensPage);
    await expectSound(anasPage);
    await expect(bensPage.locator('[data-seat="3"]')).toContainText('Ben');
  });

  await test.step('the service drops what a muted seat sends, whatever the browser does', async () => {
    vemo.database.run('UPDATE seat SET status = ? WHERE room_id = ? AND number = 3', [MicStatus.MUTE, roomId]);
    await expectSilence(anasPage);
    await expectSound(bensPage);
  });

  await test.step('a closed microphone is silent, but sounds can be played into the room', async () => {
    const press = (name: string) => anasPage.getByRole('button', { name, exact: true }).click();
    await microphoneButton(anasPage).click();
    await expectSilence(bensPage);
    await press('More');
    await press('Quick Chat');
    await press('Applause');
    await expectSound(bensPage);
    for (const sheet of ['Quick Chat', 'More']) {
      await anasPage.goBack();
      await expect(anasPage.getByRole('dialog'), `closes "${sheet}"`).toHaveCount(sheet === 'More' ? 0 : 1);
    }
    await microphoneButton(anasPage).click();
  });

  await test.step('a minimised room goes on, and one that was left is silent', async () => {
    const press = (name: string) => bensPage.getByRole('button', { name, exact: true }).click();
    await press('Minimize');
    await expectSound(bensPage);
    await press('Tea');
    await press('Exit');
    await bensPage.getByRole('dialog').getByRole('button', { name: 'Exit' }).click();
    await expect(bensPage.getByRole('button', { name: 'Discover' })).toBeVisible();
    expect(await loudest(bensPage)).toBe(0);
  });
});
