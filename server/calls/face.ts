/*
 * Draws a person once in four moods, as key frames of a 360 by 640 picture, so that a call can
 * switch expressions without drawing again. The map holds promises, not finished faces: whoever
 * asks during the drawing shares it.
 */
import { keyFrameOf } from '#server/pictures/frames';
import { drawFace, type Portrayed } from '#server/profile/avatars';

const [WIDTH, HEIGHT] = [360, 640];
const WALL = 'b9c9f2';

const moods = {
  listens: { mouth: ['twinkle'], eyes: ['default'] },
  blinks: { mouth: ['twinkle'], eyes: ['closed'] },
  speaks: { mouth: ['smile'], eyes: ['default'] },
  wonders: { mouth: ['default'], eyes: ['surprised'] },
} as const;
type Mood = keyof typeof moods;
export type Face = Readonly<Record<Mood, Uint8Array>>;

const faces = new Map<string, Promise<Face>>();

async function draw(id: string, person: Portrayed, mood: Mood): Promise<Uint8Array> {
  const { mouth, eyes } = moods[mood];
  const face = drawFace(id, person, { mouth: [...mouth], eyes: [...eyes], eyebrows: ['defaultNatural'], backgroundColor: [WALL] });
  // The avatar loses its own size and gets 440 by 440 at x -40, so 40 pixels are cut off on either
  // side and its bottom meets the frame's at 640.
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}"><rect width="100%" height="100%" fill="#${WALL}"/>${face.replace(/<svg([^>]*) width="\d+" height="\d+"/, '<svg$1 x="-40" y="200" width="440" height="440"')}</svg>`;
  return keyFrameOf(svg, 55);
}

/** Somebody of the world as a camera would see them */
export function faceOf(id: string, person: Portrayed): Promise<Face> {
  const known = faces.get(id);
  if (known) return known;
  const names = Object.keys(moods) as Mood[];
  const drawn = Promise.all(names.map((mood) => draw(id, person, mood))).then(
    (pictures) => Object.fromEntries(names.map((name, index) => [name, pictures[index]])) as unknown as Face,
  );
  faces.set(id, drawn);
  // A failed drawing is forgotten, so the next request tries again.
  drawn.catch(() => faces.delete(id));
  return drawn;
}
