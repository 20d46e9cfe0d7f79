import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { Slider } from '#ui/press/Slider';
import { applyBeautyLevel, beautyLevel, MOST_BEAUTY } from './beauty';

/** How much softer the camera draws. The picture above shows it at once. */
export const openBeautyPanel = (): Promise<void> =>
  showSheet(
    () => (
      <div class="flex flex-col items-center gap-2.5 px-5 pb-8">
        <Slider
          label={lookupMessage('am_fix_translation_315')}
          max={MOST_BEAUTY}
          value={beautyLevel.value}
          class="w-full"
          onInput={applyBeautyLevel}
        />
        <span class="text-2xl tabular-nums">{beautyLevel.value}</span>
      </div>
    ),
    { name: 'video_1v1_beauty', title: lookupMessage('am_fix_translation_315'), inRoom: true, dimmed: false },
  );
