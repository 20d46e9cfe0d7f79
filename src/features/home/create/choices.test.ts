/*
 * Checks the rules for tapping choices and the guess of fitting ranks, as tables of cases. The
 * first two tables work on plain places in a list, first which can be tapped, then what a tap
 * makes of them. The last one builds messages and matches a person's rank to places in a room's
 * list.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { TagCollectionSchema, WellKnownType } from '#proto/core/tags/tags_pb';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { SecondaryTabSetSelectLimit as Limit, SecondaryTabSetSchema } from '#proto/topic_channel/tab_pb';
import { canChoose, choose } from './choices';
import { ranksAround } from './tabChoices';

/**
 * A maxSelected of 0 sets no limit here: with nothing chosen, all nine places are open.
 */
const ranks = { selectType: SelectType.MULTIPLE, selectLimit: Limit.THREE_CONSECUTIVE_ONLY, maxSelected: 0 };

// All choices must fit in a run of three. Around 5 that reaches from 3 to 7; with 4 and 6 only 5
// fits between. Chosen places stay open, so that they can be taken back.
test.each([
  { chosen: [], open: [0, 1, 2, 3, 4, 5, 6, 7, 8] },
  { chosen: [5], open: [3, 4, 5, 6, 7] },
  { chosen: [4, 5], open: [3, 4, 5, 6] },
  { chosen: [4, 6], open: [4, 5, 6] },
  { chosen: [4, 5, 6], open: [4, 5, 6] },
])('with the ranks $chosen chosen, $open can be tapped', ({ chosen, open }) => {
  expect([0, 1, 2, 3, 4, 5, 6, 7, 8].filter((place) => canChoose(ranks, chosen, place))).toEqual(open);
});

// In a range, a second tap fills the gap: 2, then 5, gives 2 to 5. Once two or more are chosen, a
// tap starts over from its own place. For MULTIPLE, a tap outside the run changes nothing.
test.each([
  { type: SelectType.SINGLE, chosen: [1], tap: 3, after: [3] },
  { type: SelectType.CONTINUOUS, chosen: [2], tap: 5, after: [2, 3, 4, 5] },
  { type: SelectType.CONTINUOUS, chosen: [2, 3], tap: 7, after: [7] },
  { type: SelectType.CONTINUOUS, chosen: [2, 3, 4], tap: 3, after: [3] },
  { type: SelectType.CONTINUOUS, chosen: [3], tap: 3, after: [] },
  { type: SelectType.MULTIPLE, chosen: [4, 5], tap: 4, after: [5] },
  { type: SelectType.MULTIPLE, chosen: [4, 5], tap: 8, after: [4, 5] },
])('a tap on $tap turns $chosen into $after', ({ type, chosen, tap, after }) => {
  expect(choose({ ...ranks, selectType: type }, chosen, tap)).toEqual(after);
});

// The neighbours on either side count too, cut off at the ends: mythic, at place 2, gives 1 and 2.
// A rank that the room doesn't list gives none.
test.each([
  { rank: 'epic', near: [0, 1] },
  { rank: 'legend', near: [0, 1, 2] },
  { rank: 'mythic', near: [1, 2] },
  { rank: 'elite', near: [] },
  { rank: undefined, near: [] },
])('who is $rank plays with the ranks $near', ({ rank, near }) => {
  const tags = ['elite', 'epic'].map((id) => ({ id: `rank_${id}`, selected: false }));
  // Added after the unselected tags, so for epic the same id comes twice. The case holds only if
  // the selected one is looked for, not the first.
  const selected = rank ? [{ id: `rank_${rank}`, selected: true }] : [];
  const card = create(TagCollectionSchema, {
    sections: [{ wellKnownType: WellKnownType.RANK, tagsSelectorInput: { tags: [...tags, ...selected] } }],
  });
  const ranks = create(SecondaryTabSetSchema, {
    secondaryTabList: ['epic', 'legend', 'mythic'].map((id) => ({ localizeId: `rank_${id}` })),
  });
  expect(ranksAround(card, ranks)).toEqual(near);
});
