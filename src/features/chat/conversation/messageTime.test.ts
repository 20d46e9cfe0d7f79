/*
 * Checks how one moment reads over messages and in the list of chats, against a fixed now ten
 * minutes after midnight.
 */
import { beforeAll, expect, test } from 'vitest';
import { setLanguage } from '#l10n';
import { chatTimeText, messageTimeText } from './messageTime';

beforeAll(() => setLanguage('en'));
/**
 * Without an offset the text is read as local time, matching the local hours that the tested texts
 * show.
 */
const at = (text: string) => new Date(text).getTime();
const now = at('2026-01-03T00:10');

test.each([
  ['2026-01-03T00:05', '00:05', '00:05'],
  ['2026-01-02T23:59', 'Yesterday 23:59', 'Yesterday 23:59'],
  ['2026-01-01T08:00', 'Thu 08:00', 'Thu'],
  ['2025-12-28T08:00', 'Sun 08:00', 'Sun'],
  ['2025-12-27T08:00', '2025-12-27 08:00', '2025-12-27'],
  ['2026-02-01T08:00', '02-01 08:00', '02-01'],
])('%s reads "%s" over messages and "%s" in the list', (time, message, chat) => {
  expect([messageTimeText(at(time), now), chatTimeText(at(time), now)]).toEqual([message, chat]);
});
test('no time, no text', () => expect(messageTimeText(0)).toBe(''));
