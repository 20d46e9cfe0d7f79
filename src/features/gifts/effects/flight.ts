import type { Room } from '#features/room/room';
import { isRightToLeft } from '#l10n';
import { GiftLevel, type GivingGift } from '#proto/gift/gift_pb';

/** Edge length of a flying gift where it is largest. */
const SIZE = 200;
const ORIGIN = 30;

interface Place {
  x: number;
  y: number;
  size: number;
}

const FRESH_MS = 1000;
const measured = new WeakMap<Element, { rect: DOMRect; at: number }>();

/** Where something stands in the window. To measure it lays out the whole page, so the many gifts of a moment share it. */
function rectOf(element: Element): DOMRect {
  const known = measured.get(element);
  const now = performance.now();
  if (known && now - known.at < FRESH_MS) return known.rect;
  const rect = element.getBoundingClientRect();
  measured.set(element, { rect, at: now });
  return rect;
}

/** Where several gifts gather around the middle, in pixels. */
const gathering = [
  [0, 0],
  [-90, -80],
  [90, 60],
  [-90, 70],
  [90, -70],
  [0, 130],
] as const;

export function seatElement(room: Room, uid: bigint): Element | null {
  const seat = room.seats.all.peek().find(({ micUid }) => uid > 0n && micUid === uid);
  return seat ? document.querySelector(`[data-seat="${seat.micId}"]`) : null;
}

const step = ({ x, y, size }: Place, opacity: number, offset: number): Keyframe => ({
  transform: `translate(${x - SIZE / 2}px, ${y - SIZE / 2}px) scale(${size / SIZE})`,
  opacity,
  offset,
});

/**
 * Plans how gifts cross the room: the first gathers in the middle and flies on, the others leave from there, and free
 * ones go straight to their seats. `place` tells apart those that are on their way at the same time.
 */
export function planFlights(room: Room, given: GivingGift, layer: Element, place: number) {
  const stage = rectOf(layer.parentElement!); // which the layer fills
  const seatOf = (uid: bigint): Place | undefined => {
    const seat = seatElement(room, uid);
    const rect = seat && rectOf(seat);
    if (!rect?.width) return undefined;
    return { x: rect.x + rect.width / 2 - stage.x, y: rect.y + rect.height / 2 - stage.y, size: Math.min(rect.width, rect.height) };
  };
  // A row of lucky gifts comes from the button that gives them.
  const isRow = given.comboId !== '';
  const isFree = given.gift?.level === GiftLevel.FREE;
  const [aside, below] = gathering[place % gathering.length]!;
  const middle: Place = { x: stage.width / 2 + aside, y: stage.height * (isRow ? 0.42 : 0.5) + below, size: SIZE };
  const start = (!isRow && seatOf(given.senderId)) || { x: stage.width / 2, y: stage.height, size: ORIGIN };
  // Listeners are shown in the strip at the top.
  const offSeat: Place = { x: isRightToLeft.peek() ? 120 : stage.width - 120, y: 24, size: ORIGIN };

  return {
    duration: isFree ? 1500 : 2000,
    /** Share of the time after which a seat is reached. */
    arrival: (index: number) => (isFree || index === 0 ? 0.8 : 0.75),
    keyframes(uid: bigint, index: number): Keyframe[] {
      const end = seatOf(uid) ?? offSeat;
      if (isFree) return [step(start, 1, 0), step(end, 1, 0.8), step(end, 1, 1)];
      if (index === 0) return [step(start, 1, 0), step(middle, 1, 0.2), step(middle, 1, 0.6), step(end, 0, 0.8), step(end, 0, 1)];
      return [step(middle, 0, 0), step(middle, 0, 0.499), step(middle, 1, 0.5), step(end, 0, 0.75), step(end, 0, 1)];
    },
  };
}
