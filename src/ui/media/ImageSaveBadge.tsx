import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';

/** Says over a picture that it is being saved, and then that it is. */
export const ImageSaveBadge = ({ isSaved }: { isSaved: boolean }) => (
  <p
    role="status"
    class="pointer-events-none! flex items-center gap-1 self-center rounded-full border-2 border-white bg-black/40 px-6 py-1 font-semibold text-base text-white"
  >
    {isSaved ? (
      <svg viewBox="0 0 24 24" aria-hidden="true" class="size-6 fill-none stroke-2 stroke-current">
        <path d="m5 12 5 5L19 7" />
      </svg>
    ) : (
      <LoadingMark />
    )}
    {lookupMessage(isSaved ? 'image_saved' : 'image_saving')}
  </p>
);
