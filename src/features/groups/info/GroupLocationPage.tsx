import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { logWarn } from '#core/log';
import type { PageProps } from '#core/pages';
import { findWhereabouts } from '#core/whereabouts';
import { lookupMessage } from '#l10n';
import { type PlaceMark, PlaceMarkSchema, PlaceMarkSource } from '#proto/core/place_pb';
import type { Place } from '#proto/group/group_pb';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Chip } from '#ui/chips';
import { LoadingMark } from '#ui/LoadingMark';
import { showLocalizedToast, showTwoButtonDialog } from '#ui/overlay';
import { requestPermission } from '#ui/permissions';
import { Picture } from '#ui/pictures/Picture';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import type { GroupPlace } from './settings';

/** Where the device is. The browser may ask the person, so only a tap begins it. */
function createLocator() {
  const state = signal<'unknown' | 'locating' | PlaceMark>('unknown');
  async function locate(): Promise<PlaceMark | undefined> {
    if (state.peek() === 'locating') return undefined;
    state.value = 'locating';
    try {
      if (!(await requestPermission('location'))) throw new Error('the person keeps it to themselves');
      const { city, countryName, countryCode, postcode, latitude, longitude } = await findWhereabouts();
      const found = create(PlaceMarkSchema, {
        locale: 'zh', // what the service expects, whatever language the names are in
        country: countryName,
        isoCountryCode: countryCode,
        postalCode: postcode,
        locality: city,
        cityName: city,
        latitude,
        longitude,
        source: PlaceMarkSource.BIG_DATA_CLOUD,
      });
      state.value = found;
      return found;
    } catch (error) {
      logWarn('group_im', 'no place was found', error);
      showLocalizedToast('ugc_post_creater_location_fail_toast');
      state.value = 'unknown';
      return undefined;
    }
  }
  return { state, locate };
}

/** Lets somebody say where a group is at home. It closes with the place, or with an empty one for nowhere. */
export default function GroupLocationPage({ parameters, page }: PageProps<'group_location_page'>) {
  const popular = (parameters.groupHotPlace ?? []) as readonly Place[];
  const all = (parameters.groupPlace ?? []) as readonly Place[];
  const current = (parameters.groupLocation ?? {}) as GroupPlace;
  const [{ state, locate }] = useState(createLocator);
  const here = typeof state.value === 'string' ? current.placeMark : state.value;
  const isHere = Boolean(here && current.placeMark && here.locality === current.placeMark.locality);
  const choose = (chosen: GroupPlace) => page.close(chosen);
  const choosePlace = ({ placeId, placeName }: Place) => choose({ placeId, placeName });
  async function chooseHere() {
    const placeMark = typeof state.peek() === 'string' ? await locate() : here;
    if (placeMark) choose({ placeMark });
  }
  async function clear() {
    const isSure = await showTwoButtonDialog({
      title: lookupMessage('group_location_clear_dialog_title'),
      message: lookupMessage('group_location_clear_dialog_content'),
      confirmLabel: lookupMessage('group_location_clear_dialog_clean_up'),
    });
    if (isSure) choose({ placeId: 0n });
  }
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={parameters.title || lookupMessage('group_location')}
        actions={
          parameters.show_reset && (
            <CompactIconButton label={lookupMessage('group_location_clear_dialog_title')} class="size-10" onPress={clear}>
              <Picture name="assets/group/ic_delete.webp" class="size-5" />
            </CompactIconButton>
          )
        }
      />
      <div class="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-4 py-2">
        <h2 class="font-semibold text-sm">{lookupMessage('group_location_current_location')}</h2>
        <div>
          <Chip
            selected={isHere}
            icon={
              state.value === 'locating' ? <LoadingMark size={16} /> : <Picture name="assets/group/ic_positioning.webp" class="size-4" />
            }
            onPress={() => void chooseHere()}
          >
            <span dir="auto">{here?.cityName || lookupMessage('group_location_current_location')}</span>
          </Chip>
        </div>
        <h2 class="mt-3 font-semibold text-sm">{lookupMessage('group_location_popular_city')}</h2>
        <div class="flex flex-wrap gap-x-2 gap-y-3">
          {popular.map((place) => (
            <Chip key={String(place.placeId)} selected={place.placeId === current.placeId} onPress={() => choosePlace(place)}>
              {place.placeName}
            </Chip>
          ))}
        </div>
        <h2 class="mt-3 font-semibold text-sm">{lookupMessage('group_location_all_city')}</h2>
        <ul class="-mx-4">
          {all.map((place) => (
            <li key={String(place.placeId)}>
              <button
                type="button"
                aria-current={place.placeId === current.placeId}
                class="pressable flex min-h-12 w-full items-center justify-between px-4 text-start text-sm active:bg-fill"
                onClick={() => choosePlace(place)}
              >
                <span dir="auto">{place.placeName}</span>
                {place.placeId === current.placeId && <Picture name="assets/my/ic_choose_on.webp" class="size-4.5" />}
              </button>
            </li>
          ))}
        </ul>
      </div>
    </div>
  );
}
