import type { MessageInitShape } from '@bufbuild/protobuf';
import type { Whereabouts } from '#core/whereabouts';
import { type PlacemarkSchema, PlacemarkSource } from '#proto/ugc/post_pb';

export type Place = MessageInitShape<typeof PlacemarkSchema>;

/** A place as posts tell of it: the city, not the position. */
export const placeOf = ({ city, country, countryCode, postcode }: Whereabouts): Place => ({
  locale: 'zh', // what the service expects, whatever language the names are in
  country,
  cityName: city,
  isoCountryCode: countryCode,
  postalCode: postcode,
  source: PlacemarkSource.BIG_DATA_CLOUD,
});
