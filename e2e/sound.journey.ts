import { MicStatus } from '#proto/channel/enums_pb';
import { createRoom } from '#server/room/rooms';
import { expect, type Page, test } from './vemo';

/** Notes what the page plays, so that `loudest` can listen to it. */
const listenIn = (page: Page) =>
  page.addInitScript(() => {
    const playing = new Set<HTMLMediaElement>();
    Object.assign(globalThis, { playing });
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      playing.add(this);
      return play.call(this);
    };
  });

/** The loudest moment that comes out of the page's loudspeakers within the time, from 0 to 1. */
const loudest = (page: Page, ms: number) =>
  page.evaluate(async (time) => {
    const { playing } = globalThis as unknown as { playing: Set<HTMLMediaElement> };
    const context = new AudioContext();
    const analyser = new AnalyserNode(context);
    for (const { srcObject, muted, paused } of playing) {
      if (srcObject instanceof MediaStream && !muted && !paused) context.createMediaStreamSource(srcObject).connect(analyser);
    }
    const samples = new Float32Array(analyser.fftSize);
    let peak = 0;
    for (const end = performance.now() + time; performance.now() < end; ) {
      await new Promise((later) => setTimeout(later, 20));
      analyser.getFloatTimeDomainData(samples);
      peak = Math.max(peak, ...samples);
    }
    await context.close();
    return peak;
  }, ms);

const microphone = (page: Page) => page.getByRole('button', { name: 'Microphone', exact: true });

test('two people talk, and whoever is muted is not heard any more', async ({ page: anasPage, browser, vemo, contextOptions }) => {
  const context = await browser.newContext(contextOptions);
  const bensPage = await context.newPage();
  for (const page of [anasPage, bensPage]) await listenIn(page);
  const { uid: ownerUid } = await vemo.signUp(anasPage, { nickname: 'Ana' });
  const id = createRoom(vemo, { ownerUid, name: 'Tea', tabId: 101 });
  const link = `/#/channel_live?channel_id=${id}`;
  await vemo.signUp(bensPage, { nickname: 'Ben', open: link });
  await anasPage.goto(link);

  await anasPage.locator('[data-seat="2"]').click();
  await anasPage.getByRole('button', { name: 'Take the mic', exact: true }).click();
  await bensPage.locator('[data-seat="3"]').click();
  for (const page of [anasPage, bensPage]) await expect(microphone(page)).toHaveAttribute('aria-pressed', 'false');
  expect(await loudest(bensPage, 800)).toBeLessThan(0.001);

  for (const page of [anasPage, bensPage]) await microphone(page).click();
  for (const page of [anasPage, bensPage]) await expect.poll(() => loudest(page, 800)).toBeGreaterThan(0.05);

  // Both see both speak: the own voice, and the other's.
  for (const page of [anasPage, bensPage]) {
    for (const seat of [2, 3]) await expect(page.locator(`[data-seat="${seat}"] [data-speaking="true"]`)).toBeAttached();
  }

  // Ben's browser isn't told, and goes on sending: the service drops it.
  vemo.database.run('UPDATE seat SET status = ? WHERE room_id = ? AND number = 3', [MicStatus.MUTE, id]);
  await expect.poll(() => loudest(anasPage, 800)).toBeLessThan(0.001);
  await expect.poll(() => loudest(bensPage, 800)).toBeGreaterThan(0.05);
});
