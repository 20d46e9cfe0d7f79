/*
 * Makes a looping film of coloured stage lights and serves it from memory. Each frame is drawn as
 * SVG from its moment in the loop, turned into a picture by keyFrameOf and packed as VP8 into
 * WebM. The first request for the film starts this work; requests that come meanwhile wait for the
 * same promise, and later ones get the finished bytes.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { BufferTarget, EncodedPacket, EncodedVideoPacketSource, Output, WebMOutputFormat } from 'mediabunny';
import { keyFrameOf } from '#server/pictures/frames';

const SIZE = 288;
/**
 * Together these make a loop of 6 seconds.
 */
const [FRAMES, FRAMES_A_SECOND] = [72, 12];

const colours = ['9770ff', 'ff3c8c', '41ffbc', '4d88ff'] as const;
const gradients = colours.map(
  (colour) =>
    `<linearGradient id="b${colour}" x2="0" y2="1"><stop stop-color="#${colour}" stop-opacity=".75"/><stop offset="1" stop-color="#${colour}" stop-opacity="0"/></linearGradient>` +
    `<radialGradient id="s${colour}"><stop stop-color="#${colour}" stop-opacity=".5"/><stop offset="1" stop-color="#${colour}" stop-opacity="0"/></radialGradient>`,
);

/** One moment, from 0 to 1: beams swing from above, and spots of light wander and breathe. */
function drawLights(moment: number): string {
  // `turns` must be a whole number, so that moment 1 would look like moment 0 and the loop closes
  // without a jump.
  const wave = (turns: number, shift: number) => Math.sin(2 * Math.PI * (turns * moment + shift));
  const beams = colours.map((colour, index) => {
    const x = SIZE * (0.14 + 0.24 * index);
    // The beams lean by 15, 5, -5 and -15 degrees from left to right, and each swings 24 degrees
    // to either side of that.
    const turn = 24 * wave(1, index * 0.3) + (index - 1.5) * -10;
    return `<path d="M-4 -6L-42 ${SIZE}H42L4 -6z" fill="url(#b${colour})" opacity="${0.6 + 0.4 * wave(2, index * 0.25)}" transform="translate(${x}) rotate(${turn})"/>`;
  });
  const spots = Array.from({ length: 9 }, (_, index) => {
    // Steps of 0.618, wrapped at 1, scatter the spots without chance: 0, 0.618, 0.236 and so on.
    // Every frame thus finds them in the same places, apart from their wandering.
    const [x, y] = [SIZE * (((index * 0.618) % 1) + 0.05 * wave(1, index * 0.17)), SIZE * (0.35 + ((index * 0.377) % 0.6))];
    return `<circle cx="${x}" cy="${y}" r="${16 + 7 * wave(1, index * 0.4)}" fill="url(#s${colours[index % colours.length]})"/>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}"><defs>${gradients.join('')}</defs><path d="M0 0h${SIZE}v${SIZE}H0z" fill="#150f2b"/>${beams.join('')}${spots.join('')}</svg>`;
}

async function film(): Promise<Buffer> {
  const output = new Output({ format: new WebMOutputFormat(), target: new BufferTarget() });
  const track = new EncodedVideoPacketSource('vp8');
  output.addVideoTrack(track, { frameRate: FRAMES_A_SECOND });
  await output.start();
  const decoderConfig = { codec: 'vp8', codedWidth: SIZE, codedHeight: SIZE };
  for (let frame = 0; frame < FRAMES; frame++) {
    const picture = await keyFrameOf(drawLights(frame / FRAMES), 50);
    const packet = new EncodedPacket(picture, 'key', frame / FRAMES_A_SECOND, 1 / FRAMES_A_SECOND);
    // The decoder's configuration goes along with the first packet, and the later ones rely on it.
    await track.add(packet, frame ? undefined : { decoderConfig });
  }
  // The target has its buffer only once the output is finalized.
  await output.finalize();
  return Buffer.from(output.target.buffer!);
}

/** Where the film of the lights behind whoever sings is. It ends as it begins. */
export const lightsUrl = '/stage/lights.webm';

let made: Promise<Buffer> | undefined;

/** Answers everything below "/stage/". The film is made when somebody wants it first. */
export async function serveLights(request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (request.url?.split('?', 1)[0] !== lightsUrl) return void response.writeHead(404).end();
  // Set before anything is awaited, so that requests arriving together share one film.
  made ??= film();
  const file = await made.catch((error) => {
    // Forgets a failed attempt, so that the next request tries again. Those already waiting still
    // get the error.
    made = undefined;
    throw error;
  });
  response
    .writeHead(200, { 'Content-Type': 'video/webm', 'Content-Length': file.length, 'Cache-Control': 'public, max-age=86400' })
    .end(file);
}
