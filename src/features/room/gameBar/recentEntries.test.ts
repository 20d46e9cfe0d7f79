/*
 * Checks the limits, order and forgetting of remembered entries.
 */
import { expect, test } from 'vitest';
import { GameType } from '#proto/channel/joining_pb';
import { forgetTeams, recentEntries } from './recentEntries';

test('five IDs are kept for each game, the newest first; of codes only the last', () => {
  const ids = recentEntries('gameId', GameType.GAME_MLBB);
  // After "5" the list is 5, 4, 3, 2, 1. The second "2" changes nothing, and "6" pushes out "1";
  // removing "4" leaves 6, 5, 3, 2.
  for (const id of ['1', '2', '3', '4', '5', '2', '6']) ids.add(id);
  ids.remove('4');
  // A new call reads the store again, so this proves that the entries were saved.
  expect(recentEntries('gameId', GameType.GAME_MLBB).all.value).toEqual(['6', '5', '3', '2']);
  expect(recentEntries('gameId', GameType.GAME_PUBG).all.value).toEqual([]);

  const links = recentEntries('teamLink', GameType.GAME_FREE_FIRE);
  for (const link of ['https://a.example/?ids=1,2', 'https://a.example/?ids=3,4']) links.add(link);
  expect(recentEntries('teamLink', GameType.GAME_FREE_FIRE).all.value).toEqual(['https://a.example/?ids=3,4']);

  forgetTeams();
  expect(recentEntries('teamLink', GameType.GAME_FREE_FIRE).all.value).toEqual([]);
  // Forgetting teams must leave the IDs alone.
  expect(recentEntries('gameId', GameType.GAME_MLBB).all.value).toHaveLength(4);
});
