/*
 * Checks the picker's rules without any interface: the limit, the order of choosing, films alone
 * or beside pictures, and the kinds of file. The tests drive one picker through several steps, so
 * later expectations build on earlier ones.
 */
import { expect, test } from 'vitest';
import { createMediaPicker } from './mediaPicker';

const MEGABYTE = 1024 * 1024;
const picture = (name: string) => new File(['x'], `${name}.png`, { type: 'image/png' });
function video(name: string, size = 1) {
  const file = new File(['x'], `${name}.mp4`, { type: 'video/mp4' });
  // Shadows the real size of one byte, so that large films need no memory.
  Object.defineProperty(file, 'size', { value: size });
  return file;
}

test('pictures are chosen in order, up to the limit', () => {
  const picker = createMediaPicker({ max: 2 });
  const [a, b, c] = [picture('a'), picture('b'), picture('c')];
  expect(picker.add([a, b, c])).toBe('count');
  expect(picker.chosen.value).toEqual([a, b]);
  // Taking back the first makes room, and the next one goes to the end.
  picker.toggle(a);
  expect(picker.toggle(c)).toBeUndefined();
  expect(picker.chosen.value).toEqual([b, c]);
  expect(picker.toggle(a)).toBe('count');
  expect(picker.choose(a)).toBe('count');
  // Already chosen, so it is accepted even though the picker is full, and it isn't taken back.
  expect(picker.choose(b)).toBeUndefined();
  expect(picker.chosen.value).toEqual([b, c]);
});

test('a video goes alone, takes the place of another and may not be too large', () => {
  const picker = createMediaPicker({ max: 9, videos: true, videoMegabytes: 10 });
  // The first film has exactly the permitted size and passes; one byte more is refused.
  const [small, other, large, still] = [video('small', 10 * MEGABYTE), video('other'), video('large', 10 * MEGABYTE + 1), picture('still')];
  expect(picker.toggle(small)).toBeUndefined();
  expect(picker.toggle(still)).toBe('mixed');
  expect(picker.toggle(other)).toBeUndefined();
  expect(picker.toggle(large)).toBe('size');
  expect(picker.chosen.value).toEqual([other]);
  picker.toggle(other);
  picker.toggle(still);
  // Too large as well, but the mix with a picture is looked at first.
  expect(picker.toggle(large)).toBe('mixed');
});

test('where videos may stand beside pictures, all count alike', () => {
  const picker = createMediaPicker({ max: 3, videos: 'beside', videoMegabytes: 10, beside: [picture('before')] });
  const [film, still, other] = [video('film'), picture('still'), video('other')];
  // One refused file doesn't stop the rest: the picture after it is still chosen.
  expect(picker.add([film, video('large', 11 * MEGABYTE), still])).toBe('size');
  // The file from before counts too: 1 and 2 chosen make the 3 allowed.
  expect(picker.toggle(other)).toBe('count');
  expect(picker.chosen.value).toEqual([film, still]);
});

test('videos are refused where only pictures are wanted', () => {
  const picker = createMediaPicker({ max: 1 });
  expect(picker.add([video('a')])).toBe('type');
  expect(picker.chosen.value).toEqual([]);
});
