/*
 * Checks the limits of tag and text sections, what a tap does to a choice, and the extra rule for
 * one game. Small builders turn short texts into sections, so each table row reads as input and
 * outcome. The tap table writes its results back in the same star notation, which lets it compare
 * whole choices at once.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { Ability } from '#proto/core/tags/tag_pb';
import { SectionSchema, TagCollectionSchema, WellKnownType } from '#proto/core/tags/tags_pb';
import { toggleTag } from './selection';
import { registrationProblem, sectionValidity, unfinishedSections } from './validity';

/** "a* b" are two tags of which the first is chosen. */
const tags = (text: string) =>
  text.split(' ').map((tag) => ({
    id: tag.replace('*', ''),
    selected: tag.endsWith('*'),
    config: { ability: tag.startsWith('all') ? Ability.ALL_ROUND : Ability.ABILITY_UNDEFINED },
  }));
const choice = (text: string, minSelect: number, maxSelect: number, wellKnownType = WellKnownType.RANK) =>
  create(SectionSchema, { id: 'choice', wellKnownType, tagsSelectorInput: { tags: tags(text), config: { minSelect, maxSelect } } });
const answer = (value: string, config: { minLength?: number; regexValidate?: string }, required = false) =>
  create(SectionSchema, { textInput: { value, config }, config: { required } });

// Both limits at 0 switch the tag check off. With 2 at least and 0 at most, one chosen tag is
// already above the maximum, so that row is invalid, not missing. The pattern may match anywhere:
// "a1c" passes for its one digit.
test.each([
  [choice('a* b* c*', 0, 0), 'valid'],
  [choice('a* b* c*', 1, 2), 'invalid'],
  [choice('a b', 1, 2), 'missing'],
  [choice('a* b', 2, 0), 'invalid'],
  [answer('abc', { minLength: 4 }), 'invalid'],
  [answer('abc', { regexValidate: '\\d' }), 'invalid'],
  [answer('a1c', { regexValidate: '\\d' }), 'valid'],
  [answer('', {}), 'valid'],
  [answer('', {}, true), 'missing'],
])('%#: a section is %s', (section, validity) => {
  expect(sectionValidity(section)).toBe(validity);
});

// With 1 at most, a tap moves the choice; with more, a full list refuses. The all-round tag clears
// the others even when the list is full.
test.each([
  ['a* b c', 3, 'b', 'a* b* c'],
  ['a* b c', 1, 'b', 'a b* c'],
  ['a* b* c', 2, 'c', undefined],
  ['a* b* c', 2, 'b', 'a* b c'],
  ['a* b* all', 2, 'all', 'a b all*'],
  ['a b all*', 2, 'a', 'a b all*'],
  ['a b all*', 2, 'all', 'a b all'],
])('of %s with %i at most, a tap on %s leaves %s', (text, most, tapped, left) => {
  const next = toggleTag(choice(text, 0, most), tapped);
  // A refused tap gives undefined, which the optional chain carries through to the comparison.
  expect(next?.tagsSelectorInput?.tags.map((tag) => tag.id + (tag.selected ? '*' : '')).join(' ')).toBe(left);
});

test('who plays Mobile Legends names a lane or a role, and is shown where', () => {
  // A minimum of 0 makes the section valid by itself, so noLane can come from the game's rule
  // alone.
  const game = (id: string, lanes: string) => create(TagCollectionSchema, { id, sections: [choice(lanes, 0, 2, WellKnownType.LANE)] });
  expect(registrationProblem(game('mobile_legends', 'a b'))).toBe('noLane');
  expect(registrationProblem(game('mobile_legends', 'a* b'))).toBeUndefined();
  expect(registrationProblem(game('pubg', 'a b'))).toBeUndefined();
  expect(registrationProblem(undefined)).toBe('noGame');
  expect(unfinishedSections(game('mobile_legends', 'a b'))).toHaveLength(1);
  expect(unfinishedSections(game('mobile_legends', 'a* b'))).toEqual([]);
});
