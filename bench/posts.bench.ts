/*
 * Fills a service with sixty posts and then measures how a browser page copes with reading them.
 * That page has a second job first: it records the film from a canvas and hands the bytes to Node,
 * which uploads the same bytes for each film post. The posts are created through the service's own
 * calls by the person whom the page is signed in as, and they are in place before Discover is
 * opened.
 */
import { chromium, type Page } from '@playwright/test';
import { Ugc } from '#proto/ugc/ugc_pb';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { findChromium } from '../e2e/chromium.ts';
import { signIn } from '../e2e/signIn.ts';
import { phone, reportReading } from './frames.ts';
import type { Report } from './main.ts';

/**
 * Each turn of the loop also adds a post of plain text, so 30 films make 60 posts.
 */
const FILMS = 30;

/** A film of two seconds as phones make them */
const makeFilm = (page: Page): Promise<number[]> =>
  page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 720, height: 480 });
    const pen = canvas.getContext('2d')!;
    let hue = 0;
    // Keeps the picture changing while it is recorded: about 60 steps of 9 degrees in two seconds,
    // one and a half times round the colours.
    const drawing = setInterval(() => {
      hue += 9;
      pen.fillStyle = `hsl(${hue} 80% 50%)`;
      pen.fillRect(0, 0, 720, 480);
    }, 33);
    const recorder = new MediaRecorder(canvas.captureStream(30), { mimeType: 'video/webm' });
    // Started without a time slice, the recorder hands over its data in one piece after it stops,
    // so the first event carries the whole film.
    const film = new Promise<Blob>((resolve) => {
      recorder.ondataavailable = ({ data }) => resolve(data);
    });
    recorder.start();
    setTimeout(() => recorder.stop(), 2000);
    const bytes = new Uint8Array(await (await film).arrayBuffer());
    clearInterval(drawing);
    return [...bytes];
  });

/** Trend with a film in every other post. It needs a build. */
export async function run(report: Report) {
  const service = await startService({ world: 'still', site: 'built' });
  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage({ ...phone, baseURL: service.address });
  const { uid, posts } = signedInPerson(service, {}, { posts: Ugc });
  await signIn(page, service, uid);
  await page.goto('/');
  const film = Buffer.from(await makeFilm(page));
  const content = { case: 'video', value: { width: 720, height: 480 } } as const;
  for (let number = 0; number < FILMS; number++) {
    // An upload address is asked for anew for each post, and the film is sent there before the
    // post that refers to it is created.
    const { attachments } = await posts.prepareAttachments({ attachments: [{ mimeType: 'video/webm', content }] });
    const { attachment, uploadUrl } = attachments[0]!;
    await fetch(service.address + uploadUrl, { method: 'PUT', body: film });
    await posts.createPost({ content: `Film ${number}`, attachments: [attachment!] });
    await posts.createPost({ content: 'And what do you watch?' });
  }
  await page.getByRole('button', { name: 'Discover' }).click();
  await page.getByRole('article').first().waitFor();
  await reportReading(page, 20_000, report);
  await browser.close();
  await service.close();
}
