/*
 * Checks the quick chats in three parts: the loaded catalogue with its unread marks, the list of
 * equipped ones, and the queue that shows one at a time. The tests share one service and the
 * modules' state, so their order counts. The first signs in, loads the catalogue and ends the
 * session; the second and third read what was kept then.
 */
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { endSession, startSession } from '#core/session';
import { openBox } from '#core/store/box';
import { GetVoiceBallRespV2Schema } from '#proto/channelmusic/voice_ball_pb';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { clearUnread, hasAnyUnread, hasUnread, loadQuickChats, setHint, soundOf } from './catalogue';
import { equip, equipped, loadToEquip, moveEquipped, unequip } from './equipped';
import { createShown, type Shown } from './shown';

const service = await connectToService();

test('quick sounds are sound files, and are known without the service once they were loaded', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const { default: usual, categoryList } = (await loadQuickChats(0))!;
  expect(usual.length).toBeGreaterThan(3);
  const [item] = categoryList[0]!.messageList;
  const file = await fetch(service.address + soundOf(item!)!.voiceUrl);
  expect(file.headers.get('content-type')).toBe('audio/wav');
  // Twelve bytes hold RIFF, four bytes of size and WAVE. Latin1 gives one character for each byte,
  // and the s flag lets the dot match a size byte that happens to be a line break.
  expect(Buffer.from(await file.arrayBuffer()).toString('latin1', 0, 12)).toMatch(/^RIFF.{4}WAVE$/s);

  // As if the last one had come since this device asked the last time.
  const box = await openBox('quick_sounds', GetVoiceBallRespV2Schema);
  // The clone keeps the pop() below from changing the object that the box handed out.
  const before = structuredClone(box.get('quick_sound_categories_v1')!);
  const latest = [before.categoryList[0]!.messageList.pop()!];
  await box.set('quick_sound_categories_v1', before);
  expect(hasAnyUnread()).toBe(false);
  await loadQuickChats(600_000);
  // The mark need not be there yet when the load resolves, so the check waits for it.
  await until(() => expect(hasUnread(latest)).toBe(true));
  expect(hasUnread([item!])).toBe(false);
  expect(hasAnyUnread()).toBe(true);
  setHint(false); // the person looks at them all, and at none in particular
  // The hint for the whole and the marks of single sounds are separate: clearing the first leaves
  // the second until clearUnread.
  expect([hasAnyUnread(), hasUnread(latest)]).toEqual([false, true]);
  clearUnread(latest);

  endSession(); // from here on the service refuses every call
  expect((await loadQuickChats(1_200_000))?.categoryList).toEqual(categoryList);
});

test('nine are at hand at most, each once, in the order that the person gives them', async () => {
  const { default: usual, categoryList } = (await loadQuickChats(0))!;
  const names = () => equipped.value.map((item) => soundOf(item)?.voiceName);
  await loadToEquip();
  expect(equipped.value).toEqual(usual.slice(0, 9));
  for (const item of categoryList.flatMap(({ messageList }) => messageList)) equip(item);
  expect(equipped.value).toHaveLength(9);
  expect(new Set(names()).size).toBe(9);

  const [first, second, third, fourth] = names();
  moveEquipped(0, 2);
  // Positions are those after the move: 1 2 3 4 becomes 2 3 1 4, and taking away the first then
  // leaves 3 1 4.
  expect(names().slice(0, 4)).toEqual([second, third, first, fourth]);
  unequip(equipped.value[0]!);
  await loadToEquip(); // their own choice stays
  expect(names().slice(0, 3)).toEqual([third, first, fourth]);
});

test('one is shown at a time: one’s own at once, those of others in turn, and longer when it is answered', async () => {
  vi.useFakeTimers();
  const { categoryList } = (await loadQuickChats(0))!;
  const items = categoryList.flatMap(({ messageList }) => messageList);
  // A sound without a reply is shown for its length or a little more; one with a reply gets four
  // seconds on top, which the last part needs.
  const item = items.find((one) => soundOf(one)?.replyList.length === 0)!;
  const asked = items.find((one) => soundOf(one)?.replyList.length)!;
  const { current, show, answered } = createShown(() => 1n, createScope('test'));
  const said = (messageId: string, uid: bigint, more: Partial<Shown> = {}) =>
    show({ messageId, uid, item, startedAt: Date.now(), lengthMs: 1000, answeredBy: [], ...more });

  said('a', 2n);
  said('b', 3n, { lengthMs: 1500 });
  said('c', 3n, { lengthMs: 2500 });
  expect(current.value?.messageId).toBe('a');
  // Both began at 0. The first lasts the least time, 2000 ms; "c" has replaced "b" and lasts until
  // 2500 + 2000 = 4500, so it still gets its turn.
  vi.advanceTimersByTime(2001);
  expect(current.value?.messageId).toBe('c');
  said('own', 1n);
  expect(current.value?.messageId).toBe('own');
  vi.advanceTimersByTime(2001);
  // One's own ran from 2001 to 4001. What it pushed aside doesn't come back, though "c" had time
  // left until 4500.
  expect(current.value).toBeUndefined();

  said('question', 2n, { item: asked });
  vi.advanceTimersByTime(4500);
  // The question would end 5000 ms after it began. An answer at 4500 moves that to 6500, so it is
  // there at 6400 and gone at 6600. The second answer by the same person changes nothing.
  answered('question', 1n);
  answered('question', 1n);
  vi.advanceTimersByTime(1900);
  expect(current.value?.answeredBy).toEqual([1n]);
  vi.advanceTimersByTime(200);
  expect(current.value).toBeUndefined();
  vi.useRealTimers();
});
