import { devicePosition, type Position } from '#platform/position';
import { getFile } from '#platform/transfer';
import { locationText, provideHeader } from './rpc/headers';
import { sessionScope } from './session';

export interface Whereabouts extends Position {
  readonly city: string;
  readonly country: string;
  readonly countryCode: string;
  readonly postcode: string;
}

const tellPlace = (latitude: number, longitude: number) => provideHeader('x-kesa-client-location', () => locationText(latitude, longitude));
/** No call tells any more where the device is. */
export const forgetWhereabouts = (): void => tellPlace(0, 0);

/** The city in which the device is. Browsers know coordinates only; a service knows the names. Throws when nobody can tell. */
export async function findWhereabouts(): Promise<Whereabouts> {
  const { latitude, longitude } = await devicePosition();
  tellPlace(latitude, longitude);
  sessionScope().own(forgetWhereabouts);
  const query = new URLSearchParams({ latitude: `${latitude}`, longitude: `${longitude}`, localityLanguage: 'en' });
  const answer = await getFile(`/data/reverse-geocode-client?${query}`);
  return { latitude, longitude, ...readNames(JSON.parse(await answer.text())) };
}

/** Outside of cities the answer names the village, or only the region. */
export function readNames(answer: Record<string, unknown>): Omit<Whereabouts, keyof Position> {
  const textOf = (...names: string[]) => names.map((name) => answer[name]).find((text) => text && typeof text === 'string') as string;
  const city = textOf('city', 'locality', 'principalSubdivision');
  if (!city) throw new Error('the answer names no city');
  return { city, country: textOf('countryName') ?? '', countryCode: textOf('countryCode') ?? '', postcode: textOf('postcode') ?? '' };
}
