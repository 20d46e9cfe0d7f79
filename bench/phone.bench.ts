/*
 * Puts two signed-in people into a video call and measures how long after the tap on "Accept"
 * sound and picture reach each side. A script placed in both pages swaps the microphone for a
 * steady tone and listens in on whatever the app plays, noting when something first arrives. These
 * notes and the moment of the tap are all wall-clock times of one machine, so they can be
 * subtracted across pages.
 */
import { type Browser, chromium } from '@playwright/test';
import { setFollow } from '#server/contacts/follows';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium.ts';
import { signIn } from '../e2e/signIn.ts';
import type { Report } from './main.ts';

type Service = Awaited<ReturnType<typeof startService>>;

/** Somebody's phone, whose microphone hears a tone all the time. It notes when the first sound comes out, and the first picture. */
async function openPhone(browser: Browser, service: Service, open: string) {
  const { uid } = signedInPerson(service);
  const context = await browser.newContext({ baseURL: service.address, permissions: ['microphone', 'camera'], locale: 'en-US' });
  const page = await context.newPage();
  // Runs before the page's own scripts in each document, so the app finds the replaced functions
  // from its first line on.
  await page.addInitScript(() => {
    const first: { sound?: number; picture?: number } = {};
    Object.assign(globalThis, { first });
    const { mediaDevices } = navigator;
    // The browser's function needs its object as "this"; called on its own it would throw.
    const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wishes) => {
      // A wish for video alone goes on to the browser, whose fake camera answers it. One with
      // audio gets a stream that holds just the tone.
      if (!wishes?.audio) return getUserMedia(wishes);
      const tone = new OscillatorNode(new AudioContext(), { frequency: 500 });
      const microphone = (tone.context as AudioContext).createMediaStreamDestination();
      tone.connect(microphone);
      tone.start();
      return microphone.stream;
    };
    const { play } = HTMLMediaElement.prototype;
    // Not an arrow function, because "this" has to be the element that plays.
    HTMLMediaElement.prototype.play = function () {
      const { srcObject } = this;
      // The callback comes with a frame that is really presented, not with the mere start of
      // playback, and "??=" keeps the earliest time.
      if (this instanceof HTMLVideoElement && this.getAttribute('aria-label') === 'Ana')
        this.requestVideoFrameCallback(() => (first.picture ??= Date.now()));
      if (srcObject instanceof MediaStream && srcObject.getAudioTracks().length) {
        const context = new AudioContext();
        const heard = new AnalyserNode(context, { fftSize: 256 });
        context.createMediaStreamSource(srcObject).connect(heard);
        const samples = new Float32Array(256);
        // At 48,000 samples a second, 256 of them last 5.3 ms, so looking every 5 ms leaves hardly
        // a gap.
        const timer = setInterval(() => {
          heard.getFloatTimeDomainData(samples);
          // Samples range from -1 to 1. Silence stays under this threshold, while the tone soon
          // rises above it.
          if (Math.max(...samples) < 0.02) return;
          first.sound ??= Date.now();
          clearInterval(timer);
        }, 5);
      }
      return play.call(this);
    };
  });
  await signIn(page, service, uid);
  await page.goto(open);
  // Zero counts as "not yet", so this waits for the first note, or returns at once if it has
  // already been made.
  const firstOf = (what: 'sound' | 'picture') =>
    page
      .waitForFunction((name) => (globalThis as unknown as { first: Record<string, number> }).first[name] ?? 0, what)
      .then((at) => at.jsonValue());
  return { uid, page, firstOf };
}

/** From the tap that answers a call to the first sound and the first picture at the other end. It needs a build. */
export async function run(report: Report) {
  const service = await startService({ world: 'still', site: 'built' });
  const browser = await chromium.launch({
    executablePath: findChromium(),
    args: ['--autoplay-policy=no-user-gesture-required', '--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  });
  // The callee comes first, as the caller's address contains their uid.
  const callee = await openPhone(browser, service, '/');
  const caller = await openPhone(browser, service, `/#/chat?uid=${callee.uid}&type=1`);
  setFollow(service, caller.uid, callee.uid);
  setFollow(service, callee.uid, caller.uid);
  await caller.page.getByRole('button', { name: 'Voice call' }).click();
  await caller.page.getByRole('dialog').getByRole('button', { name: 'Video call' }).click();
  const accept = callee.page.getByRole('button', { name: 'Accept' });
  await accept.waitFor();
  // Lets both sides settle while it rings, so that work begun by the ringing doesn't slow the
  // answer.
  await new Promise((later) => setTimeout(later, 3000));
  // Clicks and reads the clock inside the page, which keeps the way from this process to the
  // browser out of the figures.
  const at = await accept.evaluate((button: HTMLElement) => {
    button.click();
    return Date.now();
  });
  report('until the caller hears who has answered', (await caller.firstOf('sound')) - at, 'ms');
  report('until who has answered hears the caller', (await callee.firstOf('sound')) - at, 'ms');
  // The later of the two decides: with pictures after 900 and 1,100 ms, they see each other after
  // 1,100.
  report('until they see each other', Math.max(await caller.firstOf('picture'), await callee.firstOf('picture')) - at, 'ms');
  await browser.close();
  await service.close();
}
