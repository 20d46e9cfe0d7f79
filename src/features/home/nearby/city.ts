import { create } from '@bufbuild/protobuf';
import { logWarn } from '#core/log';
import type { OpenPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { type HowOften, isDue } from '#core/store/howOften';
import { ownSettings } from '#core/store/userSettings';
import { findWhereabouts, forgetWhereabouts } from '#core/whereabouts';
import { changeMyUserInfo, myUserInfo } from '#features/account/session/myProfile';
import { permissionStatus } from '#platform/permissions';
import { PlaceInfoSchema, PlaceMarkSource } from '#proto/core/place_pb';
import { Profile } from '#proto/profile/profile_pb';
import { showInTurn } from '#ui/overlay';
import { requestPermission } from '#ui/permissions';

const rule: HowOften = { key: 'record_lbs_last_popup_time', nights: 1, countKey: 'max_lbs_popup_times_key', inAll: 3 };
/** Where the device keeps that it was offered there */
type Place = 'discover_page' | 'register_teammate' | 'homepage_teammate';

/** Tells the service in which city the person is; it stands in their profile from then on. */
async function tellCity(): Promise<void> {
  const uid = currentUserId.peek();
  const { city: cityName, country, countryCode: isoCountryCode } = await findWhereabouts();
  if (uid !== currentUserId.peek()) return;
  // Others find somebody by the city. Nobody needs to know the house.
  const placeMark = { locale: 'en', cityName, country, isoCountryCode, source: PlaceMarkSource.BIG_DATA_CLOUD };
  const placeInfo = create(PlaceInfoSchema, { placeName: cityName, placeMark });
  await unaryCall(Profile.method.updateLBS, { placeInfo }, { silent: true });
  changeMyUserInfo({ placeInfo });
}

/** Keeps the city right that somebody shows. Who has told where they are for something else doesn't show it. */
export async function keepCity(): Promise<void> {
  if (myUserInfo.peek()?.placeInfo?.placeName && (await permissionStatus('location')) === 'granted') await tellCity();
}

/** The person says where they are. */
export async function showCity(): Promise<void> {
  if (await requestPermission('location')) await tellCity();
}

/** Takes the city out of the profile, until the person says it again. */
export async function hideCity(): Promise<void> {
  await unaryCall(Profile.method.updateLBS, {});
  changeMyUserInfo({ placeInfo: undefined });
  forgetWhereabouts();
}

/** The same where what it is good for stands beside it; nobody misses it. */
export const offerNearbyOn = (place: Place, { isOnTop }: OpenPage): void =>
  void offerNearby(place, () => isOnTop.peek()).catch((error) => logWarn('nearby', 'nothing is offered', error));

/** Offers to find people nearby: three times in all, and once at each place. */
export async function offerNearby(place: Place, isShown: () => boolean): Promise<void> {
  const mayCome = () => !ownSettings().get(place, false) && isDue(rule);
  if (!mayCome() || (await permissionStatus('location')) !== 'denied') return;
  const ask = async () => {
    ownSettings().set(place, true);
    const { showLocationGuideDialog } = await import('./locationGuide');
    if (await showLocationGuideDialog()) await tellCity();
  };
  await showInTurn(ask, { ...rule, when: () => isShown() && mayCome() });
}
