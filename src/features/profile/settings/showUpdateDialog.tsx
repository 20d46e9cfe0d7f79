/*
 * Draws the dialog that offers a newer version, with the texts that came from the service. The
 * promise ends with the dialog, which lets the caller remember that the person has closed it.
 */
import { lookupMessage } from '#l10n';
import { type CheckForUpdatesResp, UpdateMode } from '#proto/app/app_pb';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** Tells of a newer version and what it brings. One that must be taken can't be closed. */
export function showUpdateDialog({ versionName, popUpWindow, mode }: CheckForUpdatesResp): Promise<void> {
  // Decides two things together: whether the close button is drawn and whether the dialog may be
  // left at all. Every other mode can be closed.
  const isForced = mode === UpdateMode.MODE_ENFORCE;
  // `||` and not `??`, so that an empty title gives way to the app's own text too.
  const title = popUpWindow?.title || lookupMessage('update_title');
  return showAppDialog(
    (dialog) => {
      // Hiding the button alone wouldn't be enough, since a dialog may also be left in other ways,
      // such as going back.
      dialog.mayLeave = () => !isForced;
      return (
        <div class="relative mx-10 mt-10 w-74 max-w-[calc(100cqw-80px)] rounded-sheet bg-surface text-center">
          <Picture name="assets/update/ico_download.webp" class="absolute inset-x-0 -top-10 h-auto w-full rounded-t-sheet" />
          {!isForced && (
            <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-8" onPress={() => dialog.close()}>
              <Picture name="assets/update/close.webp" class="size-6" />
            </CompactIconButton>
          )}
          <div class="px-6 pt-24 pb-6">
            <h2 class="font-bold text-lg">{title}</h2>
            <p class="mt-1 text-sm opacity-80">{versionName}</p>
            <p class="mt-3 mb-6 whitespace-pre-line text-ink-quiet text-sm">{popUpWindow?.content}</p>
            <CapsuleButton wide onPress={() => location.reload()}>
              {lookupMessage('app_update_title')}
            </CapsuleButton>
          </div>
        </div>
      );
    },
    { name: 'update_dialog', label: title, dismissible: false },
  ) as Promise<void>;
}
