/*
 * Checks that flying texts fill the lanes in order of arrival and that a waiting one moves into
 * the lane that is freed.
 */
import { expect, test } from 'vitest';
import { createTestGround } from '../testing';
import { createFlyingTexts } from './flying';

test('three texts cross the screen at a time, and the next takes the lane that is free', () => {
  const { ground, tell } = createTestGround();
  const flying = createFlyingTexts(ground);
  const shown = () => flying.lanes.value.map((text) => text?.text);
  for (const message of ['one', 'two', 'three', 'four']) {
    tell({ case: 'channelImMessage', value: { sender: { uid: 5n }, message: { content: { case: 'flyText', value: { message } } } } });
  }
  // The fourth waits. Ending "two" hands it the middle lane; ending "one" then leaves a gap, as
  // nobody waits.
  expect(shown()).toEqual(['one', 'two', 'three']);
  flying.end(flying.lanes.value[1]!);
  flying.end(flying.lanes.value[0]!);
  expect(shown()).toEqual([undefined, 'four', 'three']);
});
