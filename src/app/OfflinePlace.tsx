import { lookupMessage } from '#l10n';
import { isOnline } from '#platform/connection/network';

/** Tells over every page that the device has no network. */
export function OfflinePlace() {
  if (isOnline.value) return null;
  return (
    <p
      role="status"
      class="absolute inset-x-0 top-0 z-20 bg-deep px-4 pt-[calc(env(safe-area-inset-top)+6px)] pb-1.5 text-center text-white text-xs"
    >
      {lookupMessage('app_offline')}
    </p>
  );
}
