import { chromium, type Page } from '@playwright/test';
import type { RunningService } from '#server/base/service';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium';
import { signIn } from '../e2e/signIn';
import { frameLengths, longOnes, phone } from './frames';
import type { Report } from './main.ts';

export const SECONDS = 60;
const SLOWER = 4;

export interface BusyRoom {
  service: RunningService;
  roomId: bigint;
  people: readonly bigint[];
  /** The phone that looks on. */
  page: Page;
}

/** Measures a minute in a room with forty people, on a phone four times slower than this machine. */
export async function watchBusyRoom(
  report: Report,
  makeBusy: (room: BusyRoom) => (seconds: number) => void,
  finish?: (room: BusyRoom) => unknown,
) {
  const service = await startService({ site: 'built' });
  const people = Array.from({ length: 40 }, (_, number) => signedInPerson(service, { nickname: `Guest ${number}` }).uid);
  const roomId = createRoom(service, { ownerUid: people[0]!, name: 'Full house', tabId: 101 });
  for (const uid of people) enterRoom(service, roomOf(service, roomId), uid);
  // They have no app that the service could hear from.
  service.database.run('UPDATE presence SET known_until = ?', [Date.now() + 600_000]);

  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage(phone);
  const reader = signedInPerson(service, { nickname: 'Reader' }).uid;
  await signIn(page, service, reader);
  await page.goto(`${service.address}/#/channel_live?channel_id=${roomId}`);
  await page.getByRole('log').waitFor();
  // What the app brings after its start would take a third of the minute. It ends with what is kept for a start without a network.
  await page.waitForFunction(`caches.match('/')`);

  const tools = await page.context().newCDPSession(page);
  await tools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  const usedMegabytes = async () => {
    await tools.send('HeapProfiler.collectGarbage');
    return (await tools.send('Runtime.getHeapUsage')).usedSize / 1e6;
  };

  // In the thread's own time, which other programs on this machine don't change.
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const workSeconds = async () =>
    (await tools.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0;

  const room = { service, roomId, people, page };
  const act = makeBusy(room);
  const started = Date.now();
  const busy = setInterval(() => act((Date.now() - started) / 1000), 10);

  await page.waitForTimeout(3000);
  const before = await usedMegabytes();
  const workBefore = await workSeconds();
  const frames = (await frameLengths(page, SECONDS * 1000)).sort((one, other) => one - other);
  const work = (await workSeconds()) - workBefore;
  const after = await usedMegabytes();
  clearInterval(busy);
  await finish?.(room);
  await browser.close();
  await service.close();

  report(`frames over 50 ms in ${SECONDS} s`, longOnes(frames), '');
  report('frames a second', frames.length / SECONDS, '');
  report('slowest frame in a hundred', frames[Math.floor(frames.length * 0.99)] ?? 0, 'ms');
  report('slowest frame', frames.at(-1) ?? 0, 'ms');
  report('main thread at work', (work / SECONDS) * 100, '%');
  report('memory at the start', before, 'MB');
  report('memory at the end', after, 'MB');
}
