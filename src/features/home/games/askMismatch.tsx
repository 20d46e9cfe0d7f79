import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** A room is for players of another rank: look for others, or go in all the same? Nothing when the person closes it. */
export const askMismatch = (): Promise<'match' | 'enter' | undefined> =>
  showAppDialog<'match' | 'enter'>(
    (dialog) => (
      <div class="mx-10 w-75 max-w-[calc(100cqw-80px)] rounded-sheet bg-surface px-6 pt-2 pb-6 shadow-float">
        <CompactIconButton label={lookupMessage('close')} class="ms-auto -me-4 size-6" onPress={() => dialog.close()}>
          <Picture name="assets/home/ic_search_close1.webp" class="size-6" />
        </CompactIconButton>
        <h2 class="mt-2 font-semibold text-sm">{lookupMessage('channel_another_match_dialog_title')}</h2>
        <CapsuleButton
          look="dark"
          wide
          class="mt-8"
          icon={<Picture name="assets/home/ic_match_quickmatch.webp" class="size-4" />}
          onPress={() => dialog.close('match')}
        >
          {lookupMessage('channel_another_match_dialog_match')}
        </CapsuleButton>
        <button
          type="button"
          class="pressable touch-target mx-auto mt-3 block text-ink-quiet text-sm"
          onClick={() => dialog.close('enter')}
        >
          {lookupMessage('channel_another_match_dialog_enter')}
        </button>
      </div>
    ),
    { name: 'rank_mismatch', dimmed: false, dismissible: false, label: lookupMessage('channel_another_match_dialog_title') },
  );
