import { lookupMessage } from '#l10n';
import { isOnline } from '#platform/connection/network';

/** Tells above every page that the device has no network. It fills the room that pages keep free for the phone's status bar. */
export function OfflinePlace() {
  if (isOnline.value) return null;
  return (
    <p
      role="status"
      class="relative z-20 mb-[calc(-1*env(safe-area-inset-top))] shrink-0 bg-deep px-4 pt-[calc(env(safe-area-inset-top)+6px)] pb-1.5 text-center text-white text-xs"
    >
      {lookupMessage('app_offline')}
    </p>
  );
}
