import { keptSignal } from '#core/store/keptSignal';

export const MOST_BEAUTY = 9;

/** How much softer the camera draws a face, from 0 to 9. It is kept for the next call. */
export const beautyLevel = keptSignal('video_1v1_beauty_level', 0);

export function applyBeautyLevel(level: number): void {
  beautyLevel.value = level;
}
