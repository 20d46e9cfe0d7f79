import { signal } from '@preact/signals';
import { openSettings } from '#core/store/settings';
import type { GeoInfo } from '#proto/auth/auth_pb';

const box = openSettings('_user_region_info_hive_box/');
const key = '_user_region_info_hive_key';

/** Where the service places the signed-in person: country and group of countries. It goes with every call. */
export const userRegion = signal<Pick<GeoInfo, 'countryCode' | 'region'>>({
  countryCode: '',
  region: '',
  ...JSON.parse(box.get(key, '{}')),
});

export function setUserRegion({ countryCode, region }: GeoInfo): void {
  userRegion.value = { countryCode, region };
  box.set(key, JSON.stringify(userRegion.value));
}
