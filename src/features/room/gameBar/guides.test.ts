/*
 * Checks when the prompt for a game card is due again, by noting it at a fixed noon and asking at
 * later moments.
 */
import { beforeEach, expect, test } from 'vitest';
import { preferenceStore } from '#core/store/settings';
import { GameType } from '#proto/channel/joining_pb';
import { isCardGuideDue, noteCardGuide } from './guides';

const { GAME_MLBB: mlbb, GAME_PUBG: pubg } = GameType;
const noon = new Date(2030, 4, 10, 12).getTime();
const MINUTE = 60_000;

// The count lives in a store that the tests share. Without the reset the last row would be the
// fourth showing and never due.
beforeEach(() => preferenceStore.set('total_show_game_info_create_guide_count', 0));

// The pause between different games is 600,000 ms: one minute falls short of it, eleven minutes
// exceed it.
test.each([
  ['for another game at once', pubg, MINUTE, false],
  ['for another game after a while', pubg, 11 * MINUTE, true],
  ['later the same day', mlbb, 60 * MINUTE, false],
  ['the next day', mlbb, 24 * 60 * MINUTE, true],
])('the game card is asked for again %s', (_, game, later, isDue) => {
  noteCardGuide(mlbb, noon);
  expect(isCardGuideDue(game, noon + later)).toBe(isDue);
});

test('after three times it is never asked for again', () => {
  for (let day = 0; day < 3; day++) noteCardGuide(mlbb, noon + day * 24 * 60 * MINUTE);
  // Another game and a long gap rule out both pauses, so the total alone can refuse.
  expect(isCardGuideDue(pubg, noon + 9 * 24 * 60 * MINUTE)).toBe(false);
});
