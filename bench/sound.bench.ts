import { fork } from 'node:child_process';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { chromium } from '@playwright/test';
import { createServer as createVite } from 'vite';
import { type AudioForwarder, createAudioForwarder } from '#server/room/audio/forwarder';
import { findChromium } from '../e2e/chromium';
import type { Report } from './main.ts';

const ROOM = 1n;
const LISTENERS = 500;
const SECONDS = 10;

export const openForwarder = () =>
  createAudioForwarder({ address: () => '127.0.0.1', mayListen: () => true, maySpeak: () => true, log: () => {} });

/** The sound of a room: how long a voice is on its way between two browsers, and what listeners cost the service. */
export async function run(report: Report) {
  const sound = openForwarder();
  const delays = await inPage(sound, 'measure');
  report('from microphone to loudspeaker', delays[delays.length >> 1] ?? Number.NaN, 'ms');
  report('the slowest of ten beeps', delays[Math.floor(delays.length * 0.9)] ?? Number.NaN, 'ms');

  const ahead = await inPage(sound, 'measureWords');
  report('words of a song before their sound, at a listener’s', ahead[ahead.length >> 1] ?? Number.NaN, 'ms');
  report('the furthest of ten words', Math.max(...ahead.slice(ahead.length * 0.05, ahead.length * 0.95).map(Math.abs)), 'ms');

  const { load, heard } = await measureLoad(sound);
  report(`processor for one speaker and ${LISTENERS} listeners`, load * 100, '% of a core');
  report('packets that arrived', heard * 100, '%');
  report('listeners that one core carries', LISTENERS / load, '');
  sound.close();
}

export async function inPage(sound: AudioForwarder, name: 'measure' | 'measureWords'): Promise<number[]> {
  const vite = await createVite({ server: { middlewareMode: true, hmr: false }, logLevel: 'error' });
  const server = createServer((request, response) => {
    if (request.url === '/') response.writeHead(200, { 'Content-Type': 'text/html' }).end();
    else vite.middlewares(request, response);
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const browser = await chromium.launch({ executablePath: findChromium(), args: ['--autoplay-policy=no-user-gesture-required'] });
  const page = await browser.newPage();
  await page.exposeFunction('connect', (uid: string, offer: string) => sound.connect(BigInt(uid), ROOM, offer));
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  const figures = await page.evaluate<number[]>(`import('/bench/soundInPage.ts').then((page) => page.${name}())`);
  await browser.close();
  await vite.close();
  server.close();
  return figures.sort((one, other) => one - other);
}

function measureLoad(sound: AudioForwarder): Promise<{ load: number; heard: number }> {
  return new Promise((done, fail) => {
    const crowd = fork(join(import.meta.dirname, 'soundListeners.ts'), [String(LISTENERS), String(SECONDS)]);
    crowd.once('error', fail);
    let before = process.cpuUsage();
    let load = 0;
    crowd.on('message', async (message: 'start' | 'stop' | { heard: number } | { uid: number; offer: string }) => {
      if (message === 'start') before = process.cpuUsage();
      else if (message === 'stop') {
        const { user, system } = process.cpuUsage(before);
        load = (user + system) / 1e6 / SECONDS;
      } else if ('heard' in message) done({ load, heard: message.heard });
      else crowd.send({ uid: message.uid, answer: await sound.connect(BigInt(message.uid), ROOM, message.offer) });
    });
  });
}
