/*
 * Measures one audio forwarder from two sides. First a browser page holds a speaker and a listener
 * and returns delays; then child processes fill five more rooms with listeners, while this
 * process, where the forwarder runs, reads its own processor time. Browsers and children reach the
 * forwarder by passing an offer to `connect` and getting an answer back. It is shared by all the
 * measurements, one after the other, and closed after the last.
 */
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
/** Rooms in which one person speaks without a pause, with so many listeners each */
const ROOMS = 5;
const LISTENERS = 500;
/** Phones don't speak in step: the service sends two pieces of 20 ms at a time, to one room after the other. */
const APART_MS = 40 / ROOMS;
/** What is measured, after as long a time in which connections settle and code gets quick. */
const SECONDS = 10;

export const openForwarder = () =>
  createAudioForwarder({ address: () => '127.0.0.1', mayListen: () => true, maySpeak: () => true, log: () => {} });

/** The sound of a room: how long a voice is on its way between two browsers, and what listeners cost the service. */
export async function run(report: Report) {
  const sound = openForwarder();
  const delays = await inPage(sound, 'measure');
  // The figures come sorted, so an index is a rank: of 30 delays this takes index 15, and the line
  // after it index 27, which about a tenth reach or exceed. With no beep heard the index finds
  // nothing, and NaN is reported.
  report('from microphone to loudspeaker', delays[delays.length >> 1] ?? Number.NaN, 'ms');
  report('the slowest of ten beeps', delays[Math.floor(delays.length * 0.9)] ?? Number.NaN, 'ms');

  const ahead = await inPage(sound, 'measureWords');
  report('words of a song before their sound, at a listener’s', ahead[ahead.length >> 1] ?? Number.NaN, 'ms');
  // Leaves out a twentieth at either end, then takes the largest distance, whether the words were
  // early or late. Of 30 figures, indexes 1 to 27 remain.
  report('the furthest of ten words', Math.max(...ahead.slice(ahead.length * 0.05, ahead.length * 0.95).map(Math.abs)), 'ms');

  const { load, heard, delay } = await measureLoad(sound);
  const all = ROOMS * LISTENERS;
  report(`processor for ${ROOMS} speakers and ${all} connected listeners`, load * 100, '% of a core');
  report('packets that arrived', heard * 100, '%');
  report('a voice on its way through the service, with all of them', delay, 'ms');
  report('listeners that one core carries', all / load, '');
  sound.close();
}

export async function inPage(sound: AudioForwarder, name: 'measure' | 'measureWords'): Promise<number[]> {
  const vite = await createVite({ server: { middlewareMode: true, hmr: false }, logLevel: 'error' });
  // The start page is an empty document; other requests go to Vite, which turns the TypeScript
  // modules into something the browser can run.
  const server = createServer((request, response) => {
    if (request.url === '/') response.writeHead(200, { 'Content-Type': 'text/html' }).end();
    else vite.middlewares(request, response);
  });
  // Port 0 lets the system pick a free one, so the address can be read only once the server
  // listens.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const browser = await chromium.launch({ executablePath: findChromium(), args: ['--autoplay-policy=no-user-gesture-required'] });
  const page = await browser.newPage();
  // Exposed before the page is opened, so that its script finds them. The uid travels as text and
  // becomes a bigint again here.
  await page.exposeFunction('connect', (uid: string, offer: string) => sound.connect(BigInt(uid), ROOM, offer));
  await page.exposeFunction('goAround', () => {});
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  // The import is passed as text, so the browser resolves it through Vite and Node does not touch
  // it.
  const figures = await page.evaluate<number[]>(`import('/bench/soundInPage.ts').then((page) => page.${name}())`);
  await browser.close();
  await vite.close();
  server.close();
  return figures.sort((one, other) => one - other);
}

async function measureLoad(sound: AudioForwarder): Promise<{ load: number; heard: number; delay: number }> {
  // The crowds get rooms 2 to 6; room 1 belongs to the browser page.
  const crowds = Array.from({ length: ROOMS }, (_, index) => openCrowd(sound, ROOM + BigInt(index + 1)));
  await Promise.all(crowds.map(({ ready }) => ready));
  const ends: Promise<Heard>[] = [];
  for (const { speak } of crowds) {
    ends.push(speak());
    await new Promise((later) => setTimeout(later, APART_MS));
  }
  // A child speaks for twice SECONDS: the first half passes here unmeasured, the second lies
  // between the two readings of the processor.
  await new Promise((later) => setTimeout(later, SECONDS * 1000));
  const start = process.cpuUsage();
  await new Promise((later) => setTimeout(later, SECONDS * 1000));
  // The difference is in microseconds and leaves out the children, which are processes of their
  // own. With 4 seconds of work in 10, the load is 0.4: 40 % of a core, or 6,250 listeners for a
  // whole one.
  const { user, system } = process.cpuUsage(start);
  const heard = await Promise.all(ends);
  return {
    load: (user + system) / 1e6 / SECONDS,
    heard: heard.reduce((sum, room) => sum + room.heard, 0) / ROOMS,
    delay: Math.max(...heard.map((room) => room.delay)),
  };
}

interface Heard {
  /**
   * The share of packets that arrived, averaged over the listeners: 1 when nobody missed one.
   */
  heard: number;
  /**
   * In milliseconds, the middle of the later half of a room's packets. The slowest room's figure
   * is the one reported.
   */
  delay: number;
}

/** One room, in a process of its own. */
function openCrowd(sound: AudioForwarder, room: bigint) {
  const crowd = fork(join(import.meta.dirname, 'soundListeners.ts'), [String(LISTENERS), String(SECONDS)]);
  // Waits for the first message that fits. A child that ends before then rejects the promise
  // instead of leaving the caller waiting; its exit after the message changes nothing, as the
  // promise is settled.
  const next = <Message>(is: (message: unknown) => message is Message) =>
    new Promise<Message>((resolve, reject) => {
      crowd.once('exit', () => reject(new Error('the listeners have gone')));
      crowd.on('message', (message) => is(message) && resolve(message));
    });
  // Answers offers as they come in, several at once if need be, so the uid goes back with the
  // answer. Other messages are left to `next`.
  crowd.on('message', async (message: { uid: number; offer: string } | 'ready' | Heard) => {
    if (typeof message === 'object' && 'offer' in message)
      crowd.send({ uid: message.uid, answer: await sound.connect(BigInt(message.uid), room, message.offer) });
  });
  return {
    ready: next((message) => message === 'ready'),
    // Listening after sending misses nothing, since the child's message can arrive only in a later
    // turn of the event loop.
    speak() {
      crowd.send('speak');
      return next((message): message is Heard => typeof message === 'object' && message !== null && 'heard' in message);
    },
  };
}
