/*
 * Tests how events reach listeners over time: plain ones only while the scope lasts, sticky ones
 * also later, waiting ones once. Each test defines its own event, and since events are told apart
 * by object, not by name, none hears another's.
 */
import { expect, test } from 'vitest';
import { defineEvent, postEvent, removeStickyEvent, subscribeEvent } from './events';
import { createScope } from './scope';

test('a listener hears events until its scope ends, and a failing one hinders no other', () => {
  const follow = defineEvent<number>('follow');
  const scope = createScope('page');
  const heard: number[] = [];
  // The broken listener subscribes first, and handlers run in that order, so the second hears 7
  // only because the error is caught.
  subscribeEvent(
    follow,
    () => {
      throw new Error('broken');
    },
    scope,
  );
  subscribeEvent(follow, (uid) => heard.push(uid), scope);
  postEvent(follow, 7);
  scope.end();
  postEvent(follow, 8);
  expect(heard).toEqual([7]);
});

test('a sticky event reaches those who come later, until it is removed', () => {
  const link = defineEvent<string>('link', { sticky: true });
  const scope = createScope('page');
  const heard: string[] = [];
  postEvent(link, 'room');
  subscribeEvent(link, (value) => heard.push(value), scope);
  removeStickyEvent(link);
  subscribeEvent(link, (value) => heard.push(`late ${value}`), scope);
  expect(heard).toEqual(['room']);
});

test('an event that waits is heard once, by the next who listens', () => {
  const wish = defineEvent<string>('wish', { waits: true });
  const scope = createScope('page');
  const heard: string[] = [];
  const listen = (name: string) => subscribeEvent(wish, (value) => heard.push(`${name} ${value}`), scope);
  postEvent(wish, 'a match');
  listen('first');
  // Stops at once, so "another" goes to the first listener alone and, having been heard, is not
  // kept for the third.
  listen('second')();
  postEvent(wish, 'another');
  listen('third');
  expect(heard).toEqual(['first a match', 'first another']);
});
