import { readFile } from 'node:fs/promises';
import encode, { init } from '@jsquash/webp/encode.js';
import { renderAsync } from '@resvg/resvg-js';
import { drawFace, type Portrayed } from '#server/profile/avatars';

const [WIDTH, HEIGHT] = [360, 640];
const WALL = 'b9c9f2';
/** What stands before the picture itself in a WebP file without transparency. */
const WEBP_HEADER = 20;

const moods = {
  listens: { mouth: ['twinkle'], eyes: ['default'] },
  blinks: { mouth: ['twinkle'], eyes: ['closed'] },
  speaks: { mouth: ['smile'], eyes: ['default'] },
  wonders: { mouth: ['default'], eyes: ['surprised'] },
} as const;
type Mood = keyof typeof moods;
export type Face = Readonly<Record<Mood, Uint8Array>>;

let encoder: Promise<unknown> | undefined;
const faces = new Map<string, Promise<Face>>();

async function draw(id: string, person: Portrayed, mood: Mood): Promise<Uint8Array> {
  const { mouth, eyes } = moods[mood];
  const face = drawFace(id, person, { mouth: [...mouth], eyes: [...eyes], eyebrows: ['defaultNatural'], backgroundColor: [WALL] });
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}"><rect width="100%" height="100%" fill="#${WALL}"/>${face.replace(/<svg([^>]*) width="\d+" height="\d+"/, '<svg$1 x="-40" y="200" width="440" height="440"')}</svg>`;
  const { pixels } = await renderAsync(svg, { font: { loadSystemFonts: false } });
  encoder ??= readFile(new URL(import.meta.resolve('@jsquash/webp/codec/enc/webp_enc_simd.wasm'))).then(async (code) =>
    init(await WebAssembly.compile(new Uint8Array(code))),
  );
  await encoder;
  const picture = { data: new Uint8ClampedArray(pixels), width: WIDTH, height: HEIGHT, colorSpace: 'srgb' } as ImageData;
  return new Uint8Array(await encode(picture, { quality: 55, method: 2 })).subarray(WEBP_HEADER);
}

/** Somebody of the world as a camera would see them. A lossy WebP picture is a key frame of VP8, which browsers play. */
export function faceOf(id: string, person: Portrayed): Promise<Face> {
  const known = faces.get(id);
  if (known) return known;
  const names = Object.keys(moods) as Mood[];
  const drawn = Promise.all(names.map((mood) => draw(id, person, mood))).then(
    (pictures) => Object.fromEntries(names.map((name, index) => [name, pictures[index]])) as unknown as Face,
  );
  faces.set(id, drawn);
  drawn.catch(() => faces.delete(id));
  return drawn;
}
