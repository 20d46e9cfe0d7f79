/*
 * Answers a latitude and longitude with the nearest city of a bundled list, as JSON. The handler
 * reads both numbers from the query and leaves the search to `cityNear`, which measures the
 * distance to each city and gives up beyond 200 km. That case and a missing coordinate both end in
 * a 404.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import cities from './cities.json' with { type: 'json' };

export const placeNamesPath = '/data/reverse-geocode-client';

const FARTHEST_KM = 200;
const KM_PER_DEGREE = 111;

/** The large city that a place belongs to, if any is near. */
export function cityNear(latitude: number, longitude: number) {
  const distanceTo = ([, , lat, long]: (typeof cities)[number]) => {
    const east = Math.abs(Number(long) - longitude);
    // Degrees of longitude shrink towards the poles: at latitude 60 one is worth half of one at
    // the equator.
    const narrowing = Math.cos((latitude * Math.PI) / 180);
    // The shorter way round counts: from 179.9 to -179.9 it is 0.2 degrees, not 359.8.
    return KM_PER_DEGREE * Math.hypot(Number(lat) - latitude, Math.min(east, 360 - east) * narrowing);
  };
  const [nearest] = cities.map((city) => ({ city, km: distanceTo(city) })).sort((a, b) => a.km - b.km);
  // Negated so that NaN, which a missing or unreadable coordinate leads to, fails as well;
  // `nearest.km > FARTHEST_KM` would let it through.
  if (!nearest || !(nearest.km <= FARTHEST_KM)) return undefined;
  const [name, country] = nearest.city as [string, string, number, number];
  return { name, country };
}

/** Names a position as an outside geocoder would; no position leaves this machine. */
export function servePlaceNames(request: IncomingMessage, response: ServerResponse): void {
  const { searchParams } = new URL(request.url!, 'http://service');
  const found = cityNear(Number.parseFloat(searchParams.get('latitude') ?? ''), Number.parseFloat(searchParams.get('longitude') ?? ''));
  if (!found) {
    response.writeHead(404).end();
    return;
  }
  const countryName = new Intl.DisplayNames(['en'], { type: 'region' }).of(found.country);
  response
    .writeHead(200, { 'Content-Type': 'application/json' })
    .end(JSON.stringify({ city: found.name, countryName, countryCode: found.country, postcode: '' }));
}
