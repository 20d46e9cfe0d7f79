import type { IncomingMessage, ServerResponse } from 'node:http';
import listed from './cities.json' with { type: 'json' };

export interface Position {
  readonly latitude: number;
  readonly longitude: number;
}

/** Large cities, the most popular first. Their places in this list are stored: append new ones. */
export const cities: readonly (Position & { name: string; country: string })[] = (listed as [string, string, number, number][]).map(
  ([name, country, latitude, longitude]) => ({ name, country, latitude, longitude }),
);

const KM_PER_DEGREE = 111;

/** Good to a few kilometres within a country. */
export function distanceKm(one: Position, other: Position): number {
  const north = one.latitude - other.latitude;
  const east = Math.abs(one.longitude - other.longitude) % 360;
  return KM_PER_DEGREE * Math.hypot(north, Math.min(east, 360 - east) * Math.cos((one.latitude * Math.PI) / 180));
}

const FARTHEST_KM = 200;

/** The large city that a place belongs to, if any is near. */
export function cityNear(position: Position) {
  const near = cities.map((city) => ({ city, km: distanceKm(city, position) })).filter(({ km }) => km < FARTHEST_KM);
  return near.sort((a, b) => a.km - b.km)[0]?.city;
}

export const placeNamesPath = '/data/reverse-geocode-client';

/** Where BigDataCloud, or what answers like it, knows the names of all places: the app is sent on there. */
const { PLACE_NAMES_URL } = process.env;

/** Names a position as that service would, without one: then no position leaves this machine, and only large cities have names. */
export function servePlaceNames(request: IncomingMessage, response: ServerResponse, elsewhere = PLACE_NAMES_URL): void {
  const { searchParams, search } = new URL(request.url!, 'http://service');
  if (elsewhere) {
    response.writeHead(307, { Location: new URL(placeNamesPath + search, elsewhere).href }).end();
    return;
  }
  const numberOf = (name: string) => Number.parseFloat(searchParams.get(name) ?? '');
  const city = cityNear({ latitude: numberOf('latitude'), longitude: numberOf('longitude') });
  if (!city) {
    response.writeHead(404).end();
    return;
  }
  const countryName = new Intl.DisplayNames(['en'], { type: 'region' }).of(city.country);
  response
    .writeHead(200, { 'Content-Type': 'application/json' })
    .end(JSON.stringify({ city: city.name, countryName, countryCode: city.country, postcode: '' }));
}
