import { SelectType } from '#proto/topic_channel/enums_pb';
import { SecondaryTabSetSelectLimit as Limit, type SecondaryTabSet } from '#proto/topic_channel/tab_pb';

/** Places of the chosen ones in a set, in rising order. */
export type Chosen = readonly number[];
export type Rules = Pick<SecondaryTabSet, 'selectType' | 'selectLimit' | 'maxSelected'>;

const range = (from: number, to: number): Chosen => Array.from({ length: to - from + 1 }, (_, index) => from + index);

/** Of ranks, three neighbours at most can be chosen. */
function fitsNeighbours(chosen: Chosen, place: number): boolean {
  const all = [...chosen, place];
  return chosen.length < 3 && Math.max(...all) - Math.min(...all) <= 2;
}

/** Whether no other can be chosen besides those that are. */
export const isFull = ({ selectType, maxSelected }: Rules, chosen: Chosen): boolean =>
  selectType === SelectType.MULTIPLE && maxSelected > 0 && chosen.length >= maxSelected;

export function canChoose(rules: Rules, chosen: Chosen, place: number): boolean {
  const { selectLimit } = rules;
  if (chosen.includes(place)) return true;
  if (isFull(rules, chosen)) return false;
  if (selectLimit === Limit.CAN_NOT_SELECT) return false;
  return selectLimit !== Limit.THREE_CONSECUTIVE_ONLY || fitsNeighbours(chosen, place);
}

/** What is chosen after a tap on one of the places. */
export function choose(rules: Rules, chosen: Chosen, place: number): Chosen {
  const { selectType } = rules;
  if (selectType === SelectType.CONTINUOUS) {
    if (chosen.includes(place)) return chosen.length > 1 ? [place] : [];
    return chosen.length === 1 ? range(Math.min(place, chosen[0]!), Math.max(place, chosen[0]!)) : [place];
  }
  if (selectType === SelectType.SINGLE) return [place];
  if (chosen.includes(place)) return chosen.filter((one) => one !== place);
  return canChoose(rules, chosen, place) ? [...chosen, place].sort((a, b) => a - b) : chosen;
}
