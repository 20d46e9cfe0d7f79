/** Where films and photos of the local world are taken: a sky, and the ground beneath it. */
export const places = {
  meadow: { sky: ['8fd8ff', 'e8fbff'], ground: '6ccf6a' },
  morning: { sky: ['ffd9a0', 'ffeef2'], ground: '7fd37c' },
  night: { sky: ['141b46', '3b3f86'], ground: '27406b' },
  nightSea: { sky: ['0f1540', '4a4fa3'], ground: '1c3f8a' },
  sea: { sky: ['1fb6d8', '0b4f9c'], ground: 'e8cf8f' },
  snow: { sky: ['9ecbff', 'e9f4ff'], ground: 'ffffff' },
  table: { sky: ['ffd7b0', 'fff4e6'], ground: 'c98a5b' },
  stage: { sky: ['2a1458', 'a04fc4'], ground: '3a1d5f' },
} as const;
export type Place = keyof typeof places;
export const isPlace = (name: string): name is Place => Object.hasOwn(places, name);

const [WIDTH, HEIGHT] = [640, 360];

/** A place without anybody in it, for a picture of 640 by 360. */
export function landscape(place: Place): string {
  const { sky, ground } = places[place];
  const stars = place.startsWith('night')
    ? Array.from(
        { length: 30 },
        (_, i) => `<circle cx="${(i * 97) % WIDTH}" cy="${(i * 53) % 200}" r="${1 + (i % 3) / 2}" fill="#fff" opacity=".7"/>`,
      ).join('')
    : '';
  return (
    `<linearGradient id="s" x2="0" y2="1"><stop stop-color="#${sky[0]}"/><stop offset="1" stop-color="#${sky[1]}"/></linearGradient>` +
    `<path d="M0 0h${WIDTH}v${HEIGHT}H0z" fill="url(#s)"/>${stars}` +
    `<path d="M0 285q160-45 320-12t320-10v97H0z" fill="#${ground}" opacity=".55"/><path d="M0 305q170 20 330-5t310 8v52H0z" fill="#${ground}"/>`
  );
}

export const photoSize = { width: 640, height: 480 } as const;

/** Where they stand: the first in the middle, the others beside it and above. */
const spots = [
  { size: 290, x: 165, y: 145 },
  { size: 150, x: 465, y: 275 },
  { size: 110, x: 50, y: 45 },
  { size: 110, x: 50, y: 315 },
] as const;

/** What somebody saw, drawn with the bodies of up to four emojis. */
export function photo(place: Place, bodies: readonly string[]): string {
  const { width, height } = photoSize;
  const things = bodies.slice(0, spots.length).map((body, index) => {
    const { size, x, y } = spots[index]!;
    return `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 32 32">${body}</svg>`;
  });
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">` +
    `<svg width="${width}" height="${height}" viewBox="0 0 ${WIDTH} ${HEIGHT}" preserveAspectRatio="xMidYMid slice">${landscape(place)}</svg>` +
    `${things.reverse().join('')}</svg>`
  );
}
