/*
 * Lets tests hear what a page plays. A script that runs before the page's own notes as globals the
 * media elements on which play is called and the latest microphone track; loudest then reads the
 * elements back and measures them. So watchDevices has to come before the page is loaded, and a
 * new load starts with an empty set.
 */
import { expect, type Page } from './vemo';

export interface Devices {
  loudspeakers: Set<HTMLMediaElement>;
  microphone?: MediaStreamTrack;
}

/** Notes which sound devices the page uses. */
export const watchDevices = (page: Page) =>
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
export const loudest = (page: Page) =>
  page.evaluate(async () => {
    const { loudspeakers } = globalThis as unknown as Devices;
    const context = new AudioContext();
    const analyser = new AnalyserNode(context);
    // Chosen once at the start: what begins to play while it listens is heard only by the next
    // call.
    for (const { srcObject, muted, paused } of loudspeakers) {
      if (srcObject instanceof MediaStream && !muted && !paused) context.createMediaStreamSource(srcObject).connect(analyser);
    }
    const samples = new Float32Array(analyser.fftSize);
    let peak = 0;
    // Longer than the half second between two beeps, so at least one falls into it.
    for (const end = performance.now() + 800; performance.now() < end; ) {
      await new Promise((later) => setTimeout(later, 20));
      analyser.getFloatTimeDomainData(samples);
      peak = Math.max(peak, ...samples);
    }
    await context.close();
    return peak;
  });

export const expectSound = (page: Page) => expect.poll(() => loudest(page), { timeout: 20_000 }).toBeGreaterThan(0.05);
export const expectSilence = (page: Page) => expect.poll(() => loudest(page)).toBeLessThan(0.001);
