import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { applyBeautyLevel, beautyLevel, MOST_BEAUTY } from './beauty';

/** How much softer the camera draws. The picture above shows it at once. */
export const openBeautyPanel = (): Promise<void> =>
  showSheet(
    () => (
      <label class="flex flex-col items-center gap-2.5 px-5 pb-8">
        <input
          type="range"
          aria-label={lookupMessage('am_fix_translation_315')}
          min={0}
          max={MOST_BEAUTY}
          value={beautyLevel.value}
          class="h-11 w-full accent-accent-bright"
          onInput={(event) => applyBeautyLevel(Number(event.currentTarget.value))}
        />
        <span class="text-2xl tabular-nums">{beautyLevel.value}</span>
      </label>
    ),
    { name: 'video_1v1_beauty', title: lookupMessage('am_fix_translation_315'), inRoom: true, dimmed: false },
  );
