import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { chooseGame, ownCardOf } from './ownCard';

test('what was written before a game was chosen goes along to its card, and takes no other one’s place', () => {
  startSession(1n, 'token');
  ownCardOf('').text.value = 'Calm people wanted';
  chooseGame('chess');
  expect([ownCardOf('').text.value, ownCardOf('chess').text.value]).toEqual([undefined, 'Calm people wanted']);
  ownCardOf('').text.value = 'Anybody?';
  chooseGame('chess');
  expect(ownCardOf('chess').text.value).toBe('Calm people wanted');
});
