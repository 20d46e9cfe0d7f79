import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showAppDialog } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

/** Tells how two teams who have found each other come to play. */
export function showGuide(mode = ''): Promise<void> {
  const steps: readonly (readonly [PictureName, string])[] = [
    ['assets/championship/bg_championship_guide_step_1_1.webp', lookupMessage('champion_announcement_playing_guide_dialog_new_step_1')],
    [
      'assets/championship/bg_championship_guide_step_2_2.webp',
      lookupMessage('champion_announcement_playing_guide_dialog_new_step_2', { mode }),
    ],
    ['assets/championship/bg_championship_guide_step_3_1.webp', lookupMessage('champion_announcement_playing_guide_dialog_new_step_3')],
  ];
  return showAppDialog(
    (dialog) => (
      <div class="mx-10 flex max-h-[80dvh] flex-col gap-4 rounded-sheet bg-white p-4 text-deep">
        <h2 class="text-center font-semibold text-base">{lookupMessage('champion_announcement_playing_guide_dialog_title')}</h2>
        <ol class="flex min-h-0 flex-col gap-4 overflow-y-auto text-sm">
          {steps.map(([picture, text], index) => (
            <li key={picture} class="flex shrink-0 flex-col gap-2">
              <Picture name={picture} fit="cover" class="h-24 w-full rounded-card-small" />
              <span>
                {index + 1}. {text}
              </span>
            </li>
          ))}
        </ol>
        <CapsuleButton look="dark" wide onPress={() => dialog.close()}>
          {lookupMessage('ok')}
        </CapsuleButton>
      </div>
    ),
    { name: 'championship_guide', label: lookupMessage('champion_announcement_playing_guide_dialog_title') },
  );
}
