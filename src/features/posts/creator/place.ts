import type { MessageInitShape } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { logError } from '#core/log';
import { findWhereabouts } from '#core/whereabouts';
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
      const place = (await requestPermission('location')) && (await findPlace());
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

async function findPlace(): Promise<Place> {
  const { city, countryName, countryCode, postcode } = await findWhereabouts();
  return {
    locale: 'zh', // what the service expects, whatever language the names are in
    country: countryName,
    cityName: city,
    isoCountryCode: countryCode,
    postalCode: postcode,
    source: PlacemarkSource.BIG_DATA_CLOUD,
  };
}
