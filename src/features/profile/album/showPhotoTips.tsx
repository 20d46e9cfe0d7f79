import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

/** Shows what a photo is like that others like to look at. */
export const showPhotoTips = () =>
  showTwoButtonDialog({
    title: lookupMessage('decorate_card_guide_alert_photo_title'),
    message: (
      <>
        <Picture name="assets/playmate/img_pictureoflife.webp" class="mx-auto h-24 w-40" />
        <span class="mt-3 flex items-center justify-center gap-1 text-xs">
          <Picture name="assets/playmate/img_excellent.webp" class="size-4.5" />
          {lookupMessage('decorate_card_guide_alert_photo_clear_life')}
        </span>
      </>
    ),
    single: true,
  });
