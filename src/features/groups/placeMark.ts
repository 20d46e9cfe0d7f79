import { create } from '@bufbuild/protobuf';
import type { Whereabouts } from '#core/whereabouts';
import { type PlaceMark, PlaceMarkSchema, PlaceMarkSource } from '#proto/core/place_pb';

/** A place as groups know it: where they are at home, or where somebody is who wants to join. */
export const placeMarkOf = ({ city, country, countryCode, postcode, latitude, longitude }: Whereabouts): PlaceMark =>
  create(PlaceMarkSchema, {
    locale: 'zh', // what the service expects, whatever language the names are in
    country,
    isoCountryCode: countryCode,
    postalCode: postcode,
    locality: city,
    cityName: city,
    latitude,
    longitude,
    source: PlaceMarkSource.BIG_DATA_CLOUD,
  });
