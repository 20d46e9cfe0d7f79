/*
 * Picks the colours and top picture for a rank.
 */
import type { PictureName } from '#ui/pictures/names';

interface Band {
  from: number;
  ground: string;
  top: PictureName;
  accent: string;
}
/** How the page looks from each rank on */
const bands: readonly Band[] = [
  { from: 9, ground: '#100818', top: 'assets/vip/vip_home_top_9_11.png', accent: '#FFB020' },
  { from: 6, ground: '#040810', top: 'assets/vip/vip_home_top_6_8.png', accent: '#82B5FF' },
  { from: 3, ground: '#040D0D', top: 'assets/vip/vip_home_top_3_5.png', accent: '#00D4B4' },
  { from: 0, ground: '#0D0806', top: 'assets/vip/vip_home_top_1_2.png', accent: '#D4A574' },
];

/**
 * The first match wins, so the bands must stay sorted from high to low: level 7 misses 9 and takes
 * 6. The band from 0 makes the ! hold for levels of 0 and up.
 */
export const bandOf = (level: number): Band => bands.find(({ from }) => level >= from)!;
