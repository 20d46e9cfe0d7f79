/*
 * Draws a button with the number of new interactions, which opens the page that lists them.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { CountBadge } from '#ui/tell/badges';
import { newInteractionCount } from './news';

/** Tells how many likes, comments and mentions are new, and leads to them. */
export function InteractionBell() {
  // Reading the signal here redraws the bell when the number changes. At 0 the label carries no
  // number and the badge is left out.
  const count = newInteractionCount.value;
  return (
    <CompactIconButton
      label={`${lookupMessage('im_organized_msg_banner_interact')} ${count || ''}`.trim()}
      class="size-10"
      onPress={() => void openPage('ugcInteract')}
    >
      <Picture name="assets/ugc/ic_notification.webp" class="size-6" />
      {count > 0 && <CountBadge count={count} class="absolute top-0 inset-e-0 text-2xs" />}
    </CompactIconButton>
  );
}
