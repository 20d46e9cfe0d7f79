import type { PictureName } from '#ui/pictures/names';

/** The emojis that come with the app, by their number from 1. */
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

export const builtInEmojis: readonly string[] = names.map((_, index) => String(index + 1));

/** The picture of a built-in emoji; none for any other id. */
export function builtInPicture(id: string): PictureName | undefined {
  const name = /^\d+$/.test(id) ? names[Number(id) - 1] : undefined;
  return name && `assets/magic_emj/general_icon/emoji_pression_${name}.webp`;
}
