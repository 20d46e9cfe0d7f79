/*
 * Shows a city as a chip, which on one's own profile can be tapped: without a name it looks for
 * the city, with one it offers to remove it.
 */
import { hideCity, showCity } from '#features/home/nearby/city';
import { lookupMessage } from '#l10n';
import { isLocationOff } from '#platform/position';
import { showActionSheet, showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';

async function find() {
  try {
    await showCity();
  } catch (error) {
    // Location being switched off gets its own message, as the person can change that; every other
    // failure shares the general one.
    showLocalizedToast(isLocationOff(error) ? 'ugc_post_creater_location_service_need_active' : 'ugc_post_creater_location_fail_toast');
  }
}

/** In which city somebody is. They themselves can say it here, and take it back. */
export function CityChip({ name, isMine }: { name: string; isMine: boolean }) {
  const chip = (
    <GameTagChip icon={<Picture name="assets/my/ic_me_region.webp" class="size-3.5" />}>
      {name || lookupMessage('ugc_post_creater_location_place_holder')}
    </GameTagChip>
  );
  if (!isMine) return chip;
  // A failed removal is caught here and shown, so it does not end as an unhandled rejection.
  const remove = { label: lookupMessage('control_remove'), danger: true, action: () => hideCity().catch(showRequestError) };
  return (
    <TapGuard class="touch-target flex" onTap={name ? () => void showActionSheet([remove], { label: { text: name } }) : find}>
      {chip}
    </TapGuard>
  );
}
