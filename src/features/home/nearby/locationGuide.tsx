/*
 * Explains why the location is useful and resolves to true when the button is pressed, which is
 * what `offerNearby` waits for before it goes on to tell the city; any other ending has to count
 * as a no.
 */
import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** What it is good for that the app knows where one is. The browser itself asks after "Continue". */
export function showLocationGuideDialog(): Promise<boolean | undefined> {
  // Looked up once for two uses: the visible heading and the label of the dialog itself.
  const title = lookupMessage('discover_lbs_guide_title');
  return showAppDialog<boolean>(
    (dialog) => (
      <div class="mx-10 flex max-h-full w-74 max-w-[calc(100cqw-80px)] flex-col overflow-y-auto rounded-sheet bg-surface text-center">
        <Picture name="assets/common/discover_ico_popover_lbs.webp" class="h-auto w-full" />
        <div class="flex flex-col gap-2 px-6 pt-4 pb-6">
          <h2 class="font-semibold text-base">{title}</h2>
          <p class="mb-4 text-ink-quiet text-sm">{lookupMessage('discover_lbs_guide_des')}</p>
          <CapsuleButton wide onPress={() => dialog.close(true)}>
            {lookupMessage('lbs_guide_allow')}
          </CapsuleButton>
        </div>
      </div>
    ),
    { name: 'discover_lbs_guide_simple_dialog', label: title },
  );
}
