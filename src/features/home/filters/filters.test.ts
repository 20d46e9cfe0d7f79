/*
 * Checks how taps change a group of options and that wishes outlast the object that holds them.
 * The groups come from one small filter with the options all, a, b and c, where all means no
 * limit. Taps are run through choose one after the other, beginning with a new group.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { HomePageRoomFilterSchema, HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';
import { choose, createFilters, isActive, isOpenTo, newGroup, wishesOf } from './filters';

/**
 * At most two can be chosen, so a third wish is already too many for the tests below.
 */
const filter = (selectType: SelectType, unlimited = 'all') =>
  create(HomePageRoomFilterSchema, {
    selectType,
    maxSelected: 2,
    optionList: ['all', 'a', 'b', 'c'].map((id) => ({ id, flag: id === unlimited ? OptionFlag.UNLIMITED : OptionFlag.DEFAULT })),
  });
const { SINGLE, MULTIPLE } = SelectType;

test.each([
  ['one choice takes the place of the other', SINGLE, ['a', 'b'], ['b']],
  ['the last one stays', SINGLE, ['a', 'a'], ['a']],
  ['a wish ends wishing for all', MULTIPLE, ['a'], ['a']],
  ['several can be on', MULTIPLE, ['a', 'b'], ['a', 'b']],
  ['and one be given up', MULTIPLE, ['a', 'b', 'a'], ['b']],
  ['whoever takes all wishes nothing', MULTIPLE, ['a', 'b', 'all'], ['all']],
])('%s', (_, type, taps, chosen) => {
  const group = taps.reduce(choose, newGroup(filter(type)));
  expect(group.chosen).toEqual(chosen);
  expect(isActive(group)).toBe(chosen[0] !== 'all');
});

// a and b stay open because they can be given up again; only c is closed.
test('with as many wishes as there may be, only all is left to take', () => {
  const full = ['a', 'b'].reduce(choose, newGroup(filter(MULTIPLE)));
  expect(['all', 'a', 'b', 'c'].filter((id) => isOpenTo(full, id))).toEqual(['all', 'a', 'b']);
});

// Each createFilters with the same name starts from what change stored before. The splice takes
// out a, at index 1 behind all, so of the stored a and b only b is left.
test('wishes are kept, also when what can be wished for has changed', () => {
  const filters = [filter(MULTIPLE)];
  const { groups, change } = createFilters('wishes', filters);
  change([choose(choose(groups.value[0]!, 'a'), 'b')]);
  expect(wishesOf(createFilters('wishes', filters).groups.value)).toEqual(['a', 'b']);
  filters[0]!.optionList.splice(1, 1);
  expect(wishesOf(createFilters('wishes', filters).groups.value)).toEqual(['b']);
});
