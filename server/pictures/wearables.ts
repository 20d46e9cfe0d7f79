// Frames around faces, bubbles around words, and medals: drawn like emoji, inside 32 by 32 units, some with emoji on them.

type Emoji = (name: string) => Promise<string | undefined>;

/** An emoji on a frame: where on the ring (0 is the top, clockwise in degrees), and how large. */
type Ornament = readonly [icon: string, at: number, size: number];

const frames: Readonly<Record<string, { ring: readonly [string, string, string]; ornaments: readonly Ornament[] }>> = {
  spring: {
    ring: ['#9BE7A8', '#FFB3D1', '#7FD6B0'],
    ornaments: [
      ['cherry-blossom', 215, 7],
      ['cherry-blossom', 190, 5],
      ['tulip', 240, 6],
      ['butterfly', 40, 6],
    ],
  },
  starlight: {
    ring: ['#B9A6FF', '#6FD3FF', '#8E6BFF'],
    ornaments: [
      ['glowing-star', 0, 7.5],
      ['star', 32, 4.5],
      ['star', 328, 4.5],
      ['crescent-moon', 145, 6],
    ],
  },
  ocean: {
    ring: ['#7FE3FF', '#3BA4F6', '#B6F5EC'],
    ornaments: [
      ['spiral-shell', 228, 7],
      ['tropical-fish', 130, 6.5],
      ['water-wave', 320, 5.5],
      ['bubbles', 40, 5],
    ],
  },
  love: {
    ring: ['#FF9CC7', '#FF4F8B', '#FFC2D9'],
    ornaments: [
      ['heart-with-arrow', 45, 7.5],
      ['pink-heart', 75, 4.5],
      ['two-hearts', 215, 7],
    ],
  },
  royal: {
    ring: ['#FFE38A', '#F0A01E', '#FFF3C4'],
    ornaments: [
      ['crown', 0, 10],
      ['gem-stone', 300, 4.5],
      ['sparkles', 130, 5],
      ['sparkles', 230, 5],
    ],
  },
  campfire: {
    ring: ['#FFC25C', '#FF5A36', '#FFE08A'],
    ornaments: [
      ['fire', 225, 8],
      ['fire', 250, 5.5],
      ['fire', 130, 7],
    ],
  },
};

const bubbles: Readonly<Record<string, { ground: readonly [string, string]; edge: string; icon: string }>> = {
  rose: { ground: ['#7A2E56', '#B04A7B'], edge: '#FF9CC7', icon: 'rose' },
  night: { ground: ['#2A2560', '#5541A8'], edge: '#B9A6FF', icon: 'crescent-moon' },
  lagoon: { ground: ['#0E5C73', '#1D8F97'], edge: '#7FE3FF', icon: 'tropical-fish' },
  gold: { ground: ['#6B4410', '#A8741E'], edge: '#FFE38A', icon: 'crown' },
};

const placed = (body: string, x: number, y: number, size: number, turn = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${size / 32}) translate(-16 -16)">${body}</g>`;

const gradient = (id: string, colours: readonly string[]) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="1" y2="1">${colours.map((colour, i) => `<stop offset="${i / (colours.length - 1)}" stop-color="${colour}"/>`).join('')}</linearGradient>`;

/** A ring that leaves the inner ten sixteenths to the face. */
async function frame(name: string, emoji: Emoji) {
  const { ring, ornaments } = frames[name]!;
  const drawn = await Promise.all(
    ornaments.map(async ([icon, at, size]) => {
      const turn = (at * Math.PI) / 180;
      const reach = 11.6;
      return placed(
        (await emoji(icon)) ?? '',
        16 + reach * Math.sin(turn),
        16 - reach * Math.cos(turn),
        size,
        at > 90 && at < 270 ? at - 180 : at,
      );
    }),
  );
  return (
    `${gradient('ring', ring)}<circle cx="16" cy="16" r="10.9" fill="none" stroke="url(#ring)" stroke-width="1.7"/>` +
    `<circle cx="16" cy="16" r="11.5" fill="none" stroke="#fff" stroke-width=".3" opacity=".7"/>${drawn.join('')}`
  );
}

/** Stretched between its corners of twelve units; the emoji sits in one of them. */
async function bubble(name: string, emoji: Emoji) {
  const { ground, edge, icon } = bubbles[name]!;
  return (
    `${gradient('ground', ground)}<rect x=".5" y=".5" width="31" height="31" rx="6" fill="url(#ground)" stroke="${edge}" stroke-width=".8"/>` +
    placed((await emoji(icon)) ?? '', 26.6, 5.4, 8, 12)
  );
}

/** A round medal of metal with an emoji, on a ribbon. */
async function medal(icon: string, colour: string, emoji: Emoji) {
  return (
    `${gradient('metal', ['#FFF6D6', colour, '#FFE7A3'])}<path d="M9 1h5l4 9h-6zM23 1h-5l-4 9h6z" fill="#FF5C8A"/><path d="M9 1h5l1.5 3.4L12 10z" fill="#E23D6E"/>` +
    `<circle cx="16" cy="19.5" r="11" fill="url(#metal)"/><circle cx="16" cy="19.5" r="8.6" fill="#fff" opacity=".45"/>${placed((await emoji(icon)) ?? '', 16, 19.5, 12)}`
  );
}

/** What is drawn for "frame-spring", "bubble-rose" or "medal-trophy", if there is such a thing. */
export function wearableBody(name: string, emoji: Emoji): Promise<string | undefined> | undefined {
  const [, kind, what = ''] = /^(frame|bubble|medal)-(.+)$/.exec(name) ?? [];
  if (kind === 'frame' && Object.hasOwn(frames, what)) return frame(what, emoji);
  if (kind === 'bubble' && Object.hasOwn(bubbles, what)) return bubble(what, emoji);
  const [, icon = what, colour] = /^(.+)-([0-9A-F]{6})$/.exec(what) ?? [];
  return kind === 'medal' ? medal(icon, `#${colour ?? 'F5B83D'}`, emoji) : undefined;
}
