import type { PictureName } from '#ui/pictures/names';

const LAST_DRAWN = 20;
const steps = [199, 99, 49, 9];

/** The first numbers of a row are drawn, each with an entrance of its own. */
export const drawnNumber = (total: number): PictureName | undefined =>
  total >= 1 && total <= LAST_DRAWN ? (`assets/component/combo_count_${total}/data.json` as PictureName) : undefined;

/** The last number that was worth a firework, 0 before the first: they become rarer as the row grows. */
export function burstAt(total: number): number {
  const step = steps.find((one) => total >= one);
  return step ? total - (total % step) : 0;
}
