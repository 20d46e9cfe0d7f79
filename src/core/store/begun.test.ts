/*
 * Checks that unfinished texts are kept per place, reading each back through a new signal, so that
 * the answer comes from the settings.
 */
import { expect, test } from 'vitest';
import { begunText } from './begun';

test('what was begun is there again, for each place, until it is emptied', () => {
  const [post, comment] = [begunText('post'), begunText('comment 7')];
  post.value = 'Good morn';
  comment.value = 'post'; // a text may be called like a place
  post.value = 'Good morning';
  expect(['post', 'comment 7', 'comment 8'].map((place) => begunText(place).value)).toEqual(['Good morning', 'post', '']);
  post.value = '';
  expect(['post', 'comment 7'].map((place) => begunText(place).value)).toEqual(['', 'post']);
  // Forty rooms exceed the limit of 30 places: rooms 10 to 39 stay, while "room 9" and the older
  // comment are dropped.
  for (let room = 0; room < 40; room++) begunText(`room ${room}`).value = 'Hi';
  expect(['comment 7', 'room 9', 'room 39'].map((place) => begunText(place).value)).toEqual(['', '', 'Hi']);
});
