import { signal } from '@preact/signals';
import { preferenceStore } from '#core/store/settings';

const KEY = 'video_1v1_beauty_level';
export const MOST_BEAUTY = 9;

/** How much softer the camera draws a face, from 0 to 9. It is kept for the next call. */
export const beautyLevel = signal(preferenceStore.get(KEY, 0));

export function applyBeautyLevel(level: number): void {
  beautyLevel.value = level;
  preferenceStore.set(KEY, level);
}
