import type { MessageInitShape } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { logError } from '#core/log';
import { devicePosition, type Position } from '#platform/position';
import { getFile } from '#platform/transfer';
import { type PlacemarkSchema, PlacemarkSource } from '#proto/ugc/post_pb';
import { showLocalizedToast } from '#ui/overlay';
import { requestPermission } from '#ui/permissions';

export type Place = MessageInitShape<typeof PlacemarkSchema>;

/** The place that a post tells of; only a tap finds it. */
export function createPlaceFinder() {
  const state = signal<'none' | 'locating' | Place>('none');

  async function locate(): Promise<void> {
    if (state.peek() !== 'none') return;
    state.value = 'locating';
    try {
      const place = (await requestPermission('location')) && (await nameOf(await devicePosition()));
      if (state.peek() === 'locating') state.value = place || 'none';
    } catch (error) {
      logError('post', 'no place was found', error);
      showLocalizedToast('ugc_post_creater_location_fail_toast');
      state.value = 'none';
    }
  }
  const clear = () => {
    state.value = 'none';
  };
  return { state, locate, clear };
}

/** Browsers know coordinates only; a service knows the city. */
async function nameOf(position: Position | undefined): Promise<Place> {
  if (!position) throw new Error('the device does not tell where it is');
  const { latitude, longitude } = position;
  const query = new URLSearchParams({ latitude: String(latitude), longitude: String(longitude), localityLanguage: 'en' });
  const answer = await getFile(`/data/reverse-geocode-client?${query}`);
  const { city, countryName, countryCode, postcode } = JSON.parse(await answer.text());
  const names = [city, countryName, countryCode, postcode];
  if (!city || !names.every((name) => typeof name === 'string')) throw new Error('the answer names no city');
  return {
    locale: 'zh', // what the service expects, whatever language the names are in
    country: countryName,
    cityName: city,
    isoCountryCode: countryCode,
    postalCode: postcode,
    source: PlacemarkSource.BIG_DATA_CLOUD,
  };
}
