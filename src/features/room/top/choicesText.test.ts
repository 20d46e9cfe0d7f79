/*
 * Checks how the tags chosen for a room become one line of text, and that the mode is left out of
 * that line but told on its own. English is loaded before the tests run, since the expected lines
 * hold translated words such as "wanted" and "Need:".
 */
import { beforeAll, expect, test } from 'vitest';
import { setLanguage } from '#l10n';
import { SelectType } from '#proto/topic_channel/enums_pb';
import { GameTagType, type SecondaryTab } from '#proto/topic_channel/tab_pb';
import { choicesText, modeOf } from './choicesText';

beforeAll(() => setLanguage('en'));

const { GAME_TAG_MODE, GAME_TAG_RANK, GAME_TAG_LANE, GAME_TAG_PLAYERS_NUM } = GameTagType;
const set = (gameTagType: GameTagType, names: string[], selectType = SelectType.MULTIPLE) => ({
  gameTagType,
  selectType,
  secondaryTabList: names.map((name) => ({ name }) as SecondaryTab),
});
const mode = set(GAME_TAG_MODE, ['Ranked']);

// A range tells its two ends, and a range of one is not doubled: first and last name are equal
// there, so ['Epic'] gives "Epic" and not "Epic-Epic".
test.each([
  [[mode], ''],
  [[mode, set(GAME_TAG_RANK, ['Epic', 'Legend']), set(GAME_TAG_PLAYERS_NUM, ['+2'])], 'Epic | Legend | 2 wanted'],
  [[set(GAME_TAG_RANK, ['Epic', 'Legend', 'Mythic'], SelectType.CONTINUOUS)], 'Epic-Mythic'],
  [[set(GAME_TAG_RANK, ['Epic'], SelectType.CONTINUOUS), set(GAME_TAG_LANE, ['Tank', 'Mage'])], 'Epic Need: Tank / Mage'],
])('a room tells %#', (sets, text) => {
  expect(choicesText(sets)).toBe(text);
});

test('the mode stands by itself', () => expect(modeOf([mode])).toBe('Ranked'));
