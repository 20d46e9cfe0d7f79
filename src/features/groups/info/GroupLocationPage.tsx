/*
 * Offers the device's own position, the popular cities and the full list of cities, and closes
 * with whichever is chosen as the page's result. A city from a list comes back as its id and name,
 * a located position as a place mark alone. The lists and the group's present place arrive as
 * parameters, while the locator's state drives the first chip. Choosing does not change the group:
 * sending the result is up to the caller.
 */
import { useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { Place } from '#proto/group/group_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { createLocator } from '#ui/write/locator';
import { placeMarkOf } from '../placeMark';
import type { GroupPlace } from './settings';

/** Lets somebody say where a group is at home. It closes with the place, or with an empty one for nowhere. */
export default function GroupLocationPage({ parameters, page }: PageProps<'group_location_page'>) {
  // Missing parameters become empty lists and an empty place, so the page still renders and
  // locating still works. The casts check nothing at run time.
  const popular = (parameters.groupHotPlace ?? []) as readonly Place[];
  const all = (parameters.groupPlace ?? []) as readonly Place[];
  const current = (parameters.groupLocation ?? {}) as GroupPlace;
  // Passed as an initialiser, so one locator lasts as long as the page. Its state is read while
  // rendering, and the chip follows it.
  const [{ state, locate }] = useState(createLocator);
  // The state is a string such as 'locating' or 'failed' as long as there is no position, and
  // holds the whereabouts otherwise.
  const found = typeof state.value === 'string' ? undefined : placeMarkOf(state.value);
  // A position found just now wins over the mark stored with the group, which fills the chip until
  // then.
  const here = found ?? current.placeMark;
  const hasFailed = state.value === 'failed';
  // Before locating, a stored mark is compared with itself and the chip is selected. Once another
  // locality is found, the chip shows the new city and loses the selection until it is chosen. A
  // group whose place came from a list has no mark, so the chip stays unselected.
  const isHere = Boolean(here && current.placeMark && here.locality === current.placeMark.locality);
  const choose = (chosen: GroupPlace) => page.close(chosen);
  const choosePlace = ({ placeId, placeName }: Place) => choose({ placeId, placeName });
  // One tap both locates and chooses; if a position is already known, it is used without asking
  // again. The answer is taken from locate() itself because `found` belongs to the render that
  // made this handler and does not change while it waits. Without a place mark the page stays
  // open.
  async function chooseHere() {
    const whereabouts = found ? undefined : await locate();
    const placeMark = found ?? (whereabouts && placeMarkOf(whereabouts));
    if (placeMark) choose({ placeMark });
  }
  // Asks first, since a yes closes the page with the cleared place. Any other answer leaves the
  // page as it was.
  async function clear() {
    const isSure = await showTwoButtonDialog({
      title: lookupMessage('group_location_clear_dialog_title'),
      message: lookupMessage('group_location_clear_dialog_content'),
      confirmLabel: lookupMessage('group_location_clear_dialog_clean_up'),
      cancelLabel: lookupMessage('group_location_clear_dialog_no'),
    });
    // The id 0n, with neither name nor mark, stands for nowhere.
    if (isSure) choose({ placeId: 0n });
  }
  // Ids are bigints and compare by value, so a city that is in both lists is marked in both. If
  // the group has no place id, no city is marked.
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
              state.value === 'locating' ? (
                <LoadingMark size={16} />
              ) : (
                <Picture name="assets/group/ic_positioning.webp" class={`size-4 ${hasFailed ? 'opacity-50' : ''}`} />
              )
            }
            onPress={() => void chooseHere()}
          >
            <span dir="auto">
              {here?.cityName || lookupMessage(hasFailed ? 'group_info_no_location' : 'group_location_current_location')}
            </span>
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
