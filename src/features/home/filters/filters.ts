import { signal } from '@preact/signals';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { type HomePageRoomFilter, HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';

/** One thing that rooms or players can be chosen by, such as their rank, and which of its choices are on. */
export interface FilterGroup {
  readonly filter: HomePageRoomFilter;
  readonly chosen: readonly string[];
}

/** The choice that stands for wishing nothing, where there is one */
const unlimitedOf = ({ optionList }: HomePageRoomFilter) => optionList.find(({ flag }) => flag === OptionFlag.UNLIMITED)?.id;

export function newGroup(filter: HomePageRoomFilter, known: readonly string[] = []): FilterGroup {
  const kept = filter.optionList.flatMap(({ id }) => (known.includes(id) ? id : []));
  const unlimited = unlimitedOf(filter);
  return { filter, chosen: kept.length || !unlimited ? kept : [unlimited] };
}

export const isActive = ({ filter, chosen }: FilterGroup): boolean => chosen.length > 0 && chosen[0] !== unlimitedOf(filter);

export const countActive = (groups: readonly FilterGroup[]): number => groups.filter(isActive).length;

/** Where only so many can be wished for, the others wait until one is given up. */
export function isOpenTo({ filter, chosen }: FilterGroup, id: string): boolean {
  const unlimited = unlimitedOf(filter);
  if (chosen.includes(id) || id === unlimited || filter.selectType !== SelectType.MULTIPLE) return true;
  return chosen.length < filter.maxSelected || (unlimited !== undefined && chosen.includes(unlimited));
}

/** What is on after a tap on one of the choices. The last one stays, and whoever wishes something wishes no longer for all. */
export function choose(group: FilterGroup, id: string): FilterGroup {
  const { filter, chosen } = group;
  if (chosen.includes(id)) return chosen.length > 1 ? { filter, chosen: chosen.filter((one) => one !== id) } : group;
  const unlimited = unlimitedOf(filter);
  const alone = filter.selectType !== SelectType.MULTIPLE || id === unlimited || (unlimited !== undefined && chosen[0] === unlimited);
  return { filter, chosen: alone ? [id] : [...chosen, id] };
}

/** The wishes as the service reads them. */
export const wishesOf = (groups: readonly FilterGroup[]): string[] => groups.filter(isActive).flatMap(({ chosen }) => chosen);

/** Wishes that the device keeps under this key until they are changed. */
export function createFilters(key: string, filters: readonly HomePageRoomFilter[]) {
  const known = userSettingGetText(key).split(',');
  const groups = signal<readonly FilterGroup[]>(filters.map((filter) => newGroup(filter, known)));
  function change(next: readonly FilterGroup[]) {
    const changed = new Map(next.map((group) => [group.filter, group]));
    groups.value = groups.peek().map((group) => changed.get(group.filter) ?? group);
    userSettingSet(key, wishesOf(groups.peek()).join());
  }
  /** The service offers other choices now; what is on stays on. */
  function renew(next: readonly HomePageRoomFilter[]) {
    const chosen = groups.peek().flatMap((group) => group.chosen);
    groups.value = next.map((filter) => newGroup(filter, chosen));
  }
  return { groups, change, renew };
}
