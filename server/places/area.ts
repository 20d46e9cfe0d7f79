/*
 * Ties the address for place names to the function that answers it.
 */
import type { Area } from '#server/base/service';
import { placeNamesPath, servePlaceNames } from './places';

export const places: Area = { addresses: { [placeNamesPath]: () => servePlaceNames } };
