import { devicePosition, type Position } from '#platform/position';
import { getFile } from '#platform/transfer';

export interface Whereabouts extends Position {
  readonly city: string;
  readonly countryName: string;
  readonly countryCode: string;
  readonly postcode: string;
}

/** The city in which the device is. Browsers know coordinates only; a service knows the names. Throws when nobody can tell. */
export async function findWhereabouts(): Promise<Whereabouts> {
  const position = await devicePosition();
  if (!position) throw new Error('the device does not tell where it is');
  const { latitude, longitude } = position;
  const query = new URLSearchParams({ latitude: String(latitude), longitude: String(longitude), localityLanguage: 'en' });
  const answer = await getFile(`/data/reverse-geocode-client?${query}`);
  const { city, countryName, countryCode, postcode } = JSON.parse(await answer.text());
  const names = [city, countryName, countryCode, postcode];
  if (!city || !names.every((name) => typeof name === 'string')) throw new Error('the answer names no city');
  return { ...position, city, countryName, countryCode, postcode };
}
