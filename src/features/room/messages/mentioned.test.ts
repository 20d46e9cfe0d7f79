/*
 * Plays one story through createMentioned on fake timers: names gather while another page is on
 * top, stay however long that lasts, and are cleared five seconds after the room's page returns.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { mentionTag } from '#core/mentions';
import { createEntry, setEntries } from '#core/pages/stack';
import { currentUserId } from '#core/session';
import { createTestGround } from '../testing';
import { createMentioned } from './mentioned';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // The stack of pages outlives a test, so it is emptied for the next one.
  setEntries([]);
  vi.useRealTimers();
});

test('who was mentioned while away is told for five seconds after coming back', () => {
  const { ground, tell } = createTestGround();
  const { by } = createMentioned(ground);
  const show = (name: string) => setEntries([createEntry(name, {}, { kind: 'page', draw: () => null })]);
  const say = (nickname: string, uid = currentUserId.value) => {
    const content = { case: 'atText', value: { message: `${mentionTag(uid, 'Me')} hi` } } as const;
    tell({ case: 'channelImMessage', value: { sender: { nickname }, message: { content } } });
  };
  show('home');
  for (const name of ['Ana', 'Ben', 'Ana']) say(name);
  // This text mentions uid 99 and not the reader, so Carl is left out.
  say('Carl', 99n);
  vi.advanceTimersByTime(60_000);
  expect(by.value).toEqual(['Ana', 'Ben']);
  show('channel_live');
  // Dora speaks while the room is in view, so her name isn't added.
  say('Dora');
  vi.advanceTimersByTime(4_900);
  expect(by.value).toEqual(['Ana', 'Ben']);
  // 4,900 and 200 make 5,100 ms, just past the limit of 5,000.
  vi.advanceTimersByTime(200);
  expect(by.value).toEqual([]);
});
