/*
 * Shows a welcome dialog and opens a web page for those who press its main button. The dialog is
 * built inside the callback given to showInTurn, together with the limit in once and the caller's
 * own condition, so nothing is drawn until that callback runs.
 */
import type { HowOften } from '#core/store/howOften';
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

const once: HowOften = { key: 'spark_mission_welcome', inAll: 1 };

export const openHostCentre = () => openWebPage('/omcCommonality/ac-guild/?spark=1&fullScreen=2');

/** Tells a new host once what they can do now. */
export const welcomeHost = (when: () => boolean): Promise<void> =>
  showInTurn(
    async () => {
      const title = lookupMessage('im_spark_system_conversion_name');
      // The large button closes with true and the icon in the corner without a value, so closing
      // by the icon does not open the page.
      const isCurious = await showAppDialog<boolean>(
        (dialog) => (
          <div class="relative mx-6 flex w-82 max-w-[calc(100cqw-48px)] flex-col items-center gap-4 overflow-hidden rounded-sheet bg-linear-to-b from-violet/20 to-surface bg-surface pb-6 text-center text-sm">
            <Picture name="assets/home/home_anchor_worker_dialog_bg.png" fit="cover" class="aspect-327/266 h-auto w-full" />
            <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
              <Picture name="assets/home/anchor_feeds_dialog_close.webp" class="size-6" />
            </CompactIconButton>
            <p class="px-4">{lookupMessage('home_spark_dialog_content')}</p>
            <CapsuleButton size="large" class="mx-4 self-stretch" onPress={() => dialog.close(true)}>
              {lookupMessage('home_spark_dialog_button')}
            </CapsuleButton>
          </div>
        ),
        { name: 'SparkMissionDialog', label: title },
      );
      // The callback lasts until openHostCentre has completed, not just until the dialog is
      // closed.
      if (isCurious) await openHostCentre();
    },
    { ...once, kind: 'news', when },
  );
