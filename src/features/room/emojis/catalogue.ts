import type { PictureName } from '#ui/pictures/names';

/** The still emojis that come with the app, by their number from 1. */
const names = [
  'angel',
  'awkward',
  'celebrate',
  'cool',
  'dear',
  'drool',
  'grimace',
  'grin',
  'heart1',
  'laugh',
  'laughing',
  'like',
  'shy',
  'sick',
  'sneer',
  'stareye',
  'surprised',
  'weep',
  'wrysmile',
  'yeah',
] as const;

/** How long each moving emoji that comes with the app plays, by its number from 1. */
const lengths = [
  1860, 2485, 2310, 2610, 3800, 3360, 1920, 2360, 2235, 2235, 2735, 3110, 3360, 960, 2610, 4560, 2760, 1360, 3360, 2610,
] as const;

/** The number of an emoji that comes with the app; others have ids of another form. */
const numberOf = (id: string): number | undefined => {
  const number = /^\d+$/.test(id) ? Number(id) : 0;
  return number >= 1 && number <= names.length ? number : undefined;
};

/** The picture of a still emoji; none for one that doesn't come with the app. */
export function stillPicture(id: string): PictureName | undefined {
  const number = numberOf(id);
  return number ? `assets/magic_emj/general_icon/emoji_pression_${names[number - 1]!}.webp` : undefined;
}

/** A moving emoji: what stands for it in a list, what plays, and for how long. */
export function movingPicture(id: string): { icon: PictureName; film: PictureName; lengthMs: number } | undefined {
  const number = numberOf(id) as 1 | undefined;
  return (
    number && {
      icon: `assets/magic_emj/icon/ic_room_guizu_${number}.webp`,
      film: `assets/magic_emj/ic_room_guizu_${number}/`,
      lengthMs: lengths[number - 1]!,
    }
  );
}

/** Whether the emoji is an animation that the service keeps. */
export const isDownloaded = (id: string): boolean => id.startsWith('lt-');
