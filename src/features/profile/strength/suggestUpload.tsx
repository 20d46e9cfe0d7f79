import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

/** Says which screenshot the power is missing for, and leads to where one chooses another. True when the person wants to. */
export async function suggestUpload(source: string): Promise<boolean> {
  const isWanted = await showTwoButtonDialog({
    name: 'GameOrcSuggestUploadRankDialogRouteName',
    title: lookupMessage('game_orc_power_failed_title'),
    message: (
      <>
        {lookupMessage('game_orc_power_failed_content_1')}{' '}
        <span class="text-gold">{lookupMessage('game_orc_power_failed_content_rank_mode')}</span>{' '}
        {lookupMessage('game_orc_power_failed_content_2')}
        <Picture name="assets/my/game_orc_power_small.webp" class="mt-4 h-35 w-full" />
      </>
    ),
    confirmLabel: lookupMessage('game_orc_suggest_upload_rank_dialog_upload'),
    cancelLabel: lookupMessage('game_orc_suggest_upload_rank_dialog_no'),
  });
  if (isWanted) void openPage('gameORCGuide', { source });
  return isWanted === true;
}
