/** How stickers and GIFs move: steps of an animation in CSS. */
const motions = {
  bounce: '50%{transform:translateY(-3px) scale(1.04,.98)}',
  shake: '25%{transform:rotate(-8deg)}75%{transform:rotate(8deg)}',
  beat: '30%{transform:scale(1.12)}60%{transform:scale(.96)}',
  sway: '0%,100%{transform:translateX(-1.5px) rotate(-5deg)}50%{transform:translateX(1.5px) rotate(5deg)}',
} as const;
/**
 * Taken from the table's keys, so a new entry in `motions` extends the type, the list and the
 * check below together.
 */
export type Motion = keyof typeof motions;
/**
 * `drawScene` picks from this list by position. Adding, removing or moving an entry in `motions`
 * therefore gives many existing scenes another motion.
 */
export const motionNames = Object.keys(motions) as Motion[];
/**
 * Asks for own keys only, so inherited names such as "toString" and the empty text are refused.
 */
export const isMotion = (name: string): name is Motion => Object.hasOwn(motions, name);

/** What is drawn inside an emoji, moving. */
export const moving = (body: string, motion: Motion) =>
  `<style>g.moving{transform-origin:16px 18px;animation:m 1.1s ease-in-out infinite}@keyframes m{${motions[motion]}}` +
  `@media(prefers-reduced-motion:reduce){g.moving{animation:none}}</style><g class="moving">${body}</g>`;

const SCENE = 256;
/**
 * Heights as parts of the width: 0.75 gives 192 and 1.25 gives 320. The list's length is the
 * divisor in `sceneSize`, so changing it reshapes existing scenes.
 */
const sceneShapes = [1, 0.75, 1.25, 0.6, 1];
/**
 * Each pair is split at its hyphen in `drawScene`, which also puts the "#" before each half.
 */
const sceneColours = [
  'ffd36e-ff8fa3',
  'a0e9ff-7c9bff',
  'c9f7c5-43d6b5',
  'ffc6ff-a78bfa',
  'fff1a8-ffb347',
  'd0d9ff-ff9ecf',
  '2b2d6e-8a4fff',
];
/**
 * The same name gives the same sum, so a scene looks alike each time without anything being
 * stored. "rose" gives 441: 441 % 5 = 1 chooses the shape 0.75, 441 % 7 = 0 the first colours, and
 * 441 % 4 = 1 "shake".
 */
const sumOf = (name: string) => Array.from(name).reduce((sum, letter) => sum + letter.charCodeAt(0), 0);

/** Its name decides how a scene looks. */
export const sceneSize = (icon: string): { width: number; height: number } => ({
  width: SCENE,
  height: SCENE * sceneShapes[sumOf(icon) % sceneShapes.length]!,
});

/** An emoji that moves before a coloured ground. */
export function drawScene(name: string, body: string) {
  const { width, height } = sceneSize(name);
  const [from, to] = sceneColours[sumOf(name) % sceneColours.length]!.split('-');
  // Measured by the shorter side, so the emoji fits flat and tall scenes alike: 256 by 192 gives
  // 138.24.
  const size = Math.min(width, height) * 0.72;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">` +
    `<linearGradient id="scene" x2="1" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<radialGradient id="light"><stop stop-color="#fff" stop-opacity=".6"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>` +
    `<rect width="${width}" height="${height}" fill="url(#scene)"/><circle cx="${width / 2}" cy="${height / 2}" r="${size * 0.8}" fill="url(#light)"/>` +
    `<svg x="${(width - size) / 2}" y="${(height - size) / 2}" width="${size}" height="${size}" viewBox="0 0 32 32" overflow="visible">` +
    `${moving(body, motionNames[sumOf(name) % motionNames.length]!)}</svg></svg>`
  );
}
