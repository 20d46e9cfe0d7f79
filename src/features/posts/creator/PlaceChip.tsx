/*
 * Draws the state of a locator as a chip and passes taps on to it. That state is a string as long
 * as there is no place, and otherwise an object with a city. The main button searches only while
 * it is a string; the closing button exists only beside a place and clears it.
 */
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import type { createLocator } from '#ui/write/locator';

/** Where the person writes from: asked for with a tap, and taken back with another. */
export function PlaceChip({ place: { state, locate, clear } }: { place: ReturnType<typeof createLocator> }) {
  const place = state.value;
  // This check also narrows the type, which is what allows `place.city` below. Among the strings,
  // `locating` has words of its own and any other shows the placeholder.
  const isFound = typeof place !== 'string';
  return (
    <span class="flex min-h-7 min-w-0 items-center rounded-full bg-fill text-xs">
      <button type="button" class="pressable touch-target flex min-w-0 items-center gap-1 px-2.5" onClick={() => !isFound && void locate()}>
        <Picture name="assets/ugc/ico_me_region.webp" class="size-4 shrink-0" />
        <span class="truncate py-1">
          {isFound ? place.city : lookupMessage(place === 'locating' ? 'ugc_creator_locating' : 'ugc_post_creater_location_place_holder')}
        </span>
      </button>
      {isFound && (
        <button type="button" aria-label={lookupMessage('control_remove')} class="touch-target pe-2" onClick={clear}>
          <Picture name="assets/ugc/ic_post_general_close.webp" class="size-4" />
        </button>
      )}
    </span>
  );
}
