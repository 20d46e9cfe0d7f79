/*
 * Runs the queue of banners on a fake clock and checks who is shown, in which order, and where a
 * tap leads. Pushes are dispatched as if the service had sent them, and each banner is told apart
 * by its bindingRoute, which serves here as its name.
 */
import { create } from '@bufbuild/protobuf';
import { anyPack } from '@bufbuild/protobuf/wkt';
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dispatchPush } from '#core/push/subscribe';
import { createScope } from '#core/scope';
import { currentRoom } from '#features/room';
import type { Room } from '#features/room/room';
import { DisplayType, UniformFlowBannerConfUpdatePushSchema, UniformFlowBannerPushSchema } from '#proto/core/banner_pb';
import { createWorldBanners, linkOf } from './worldBanners';

const [COMMON, BAG] = [1, 2];
let scope = createScope('banners');
beforeEach(() => void vi.useFakeTimers());
// The scope ends while the fake clock is still in place, as its timers were set on that clock.
afterEach(() => {
  scope.end();
  vi.useRealTimers();
});

function start() {
  scope = createScope('banners');
  const banners = createWorldBanners(scope);
  // Makes BAG a red packet; COMMON is given no kind at all.
  const data = [{ bannerId: BAG, displayType: DisplayType.DisplayType_RED_PACKET }];
  dispatchPush(anyPack(UniformFlowBannerConfUpdatePushSchema, create(UniformFlowBannerConfUpdatePushSchema, { data })));
  const tell = (bindingRoute: string, bannerId = COMMON) =>
    dispatchPush(anyPack(UniformFlowBannerPushSchema, create(UniformFlowBannerPushSchema, { bannerId, bindingRoute, scene: 1 })));
  /** What is shown from now on, one after the other */
  function shown() {
    const seen: string[] = [];
    // Looks at the queue every 250 ms for a minute, 240 times. A banner that stays over several
    // looks is noted once.
    for (let passed = 0; passed < 60_000; passed += 250) {
      const now = banners.playing.peek()?.banner.push.bindingRoute;
      if (now && seen.at(-1) !== now) seen.push(now);
      vi.advanceTimersByTime(250);
    }
    return seen;
  }
  return { tell, shown };
}

test('banners come one after the other; a lucky bag is next, and what is told twice is shown once', () => {
  const { tell, shown } = start();
  // No time passes between these pushes, so all of them meet in the queue. "a" already plays when
  // the bag arrives; the bag overtakes "b" and "c" but doesn't cut "a" short.
  for (const name of ['a', 'b', 'b', 'c']) tell(name);
  tell('bag', BAG);
  expect(shown()).toEqual(['a', 'bag', 'b', 'c']);
});

test('who switches effects off is not shown later what waited', () => {
  const { tell, shown } = start();
  for (const name of ['a', 'b', 'c']) tell(name);
  const isClean = signal(false);
  currentRoom.value = { isClean } as Room;
  // Switching on and straight off again is enough: "b" and "c" are dropped at the switch, not
  // merely held back while it is on.
  isClean.value = true;
  isClean.value = false;
  expect(shown()).toEqual(['a']);
  // This signal is shared by the whole module and would carry the room into the next test.
  currentRoom.value = undefined;
});

test('in a storm of banners the latest make way, not the one on the screen', () => {
  const { tell, shown } = start();
  for (let number = 0; number < 200; number++) tell(`${number}`);
  expect(shown()[0]).toBe('0');
});

test('a tap opens what the tapped area shows, else where all of the banner leads', () => {
  const html = '<flw_inkwell url="of the area"></flw_inkwell>';
  const rich = { scene: 1, localizableStringNew: { namespace: 'banners' } };
  const leading = create(UniformFlowBannerPushSchema, { ...rich, bindingRoute: 'of all' });
  // The tapped area wins over the banner's own route. With neither, a rich banner takes the link
  // out of its markup, while one without the new text leads nowhere, even with the same markup.
  expect([linkOf(leading, html, 'of the area'), linkOf(leading, html, undefined)]).toEqual(['of the area', 'of all']);
  expect(linkOf(create(UniformFlowBannerPushSchema, rich), html, undefined)).toBe('of the area');
  expect(linkOf(create(UniformFlowBannerPushSchema, { scene: 1 }), html, undefined)).toBeUndefined();
});
