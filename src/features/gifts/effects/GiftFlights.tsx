import { useLayoutEffect, useRef } from 'preact/hooks';
import type { Room } from '#features/room/room';
import { GiftLevel, type GivingGift } from '#proto/gift/gift_pb';
import { wantsStillness } from '#ui/motion';
import { GiftCountText } from '../GiftCountText';

const SIZE = 200;
const ORIGIN = 30;

interface Place {
  x: number;
  y: number;
  /** Edge length of the gift there. */
  size: number;
}

interface GiftFlightsProps {
  room: Room;
  given: GivingGift;
  onEnd: () => void;
}

const step = ({ x, y, size }: Place, opacity: number, offset: number): Keyframe => ({
  transform: `translate(${x - SIZE / 2}px, ${y - SIZE / 2}px) scale(${size / SIZE})`,
  opacity,
  offset,
});

/** One gift flies from who gives it to each who gets it, over the middle of the room. */
export function GiftFlights({ room, given, onEnd }: GiftFlightsProps) {
  const layer = useRef<HTMLDivElement>(null);
  const receivers = Object.keys(given.receivers);

  useLayoutEffect(() => {
    const stage = layer.current!.getBoundingClientRect();
    /** Where somebody sits, if their seat is in view. */
    const seatOf = (uid: bigint): Place | undefined => {
      const seat = room.seats.all.peek().find(({ micUid }) => uid > 0n && micUid === uid);
      const rect = seat && document.querySelector(`[data-seat="${seat.micId}"]`)?.getBoundingClientRect();
      if (!rect?.width) return undefined;
      return { x: rect.x + rect.width / 2 - stage.x, y: rect.y + rect.height / 2 - stage.y, size: Math.min(rect.width, rect.height) };
    };
    const middle: Place = { x: stage.width / 2, y: stage.height / 2, size: SIZE };
    const start = seatOf(given.senderId) ?? { ...middle, y: stage.height, size: ORIGIN };
    const isFree = given.gift?.level === GiftLevel.FREE;
    const isLeftToRight = getComputedStyle(layer.current!).direction === 'ltr';
    // Listeners are shown in the strip at the top.
    const offSeat: Place = { x: isLeftToRight ? stage.width - 120 : 120, y: 24, size: ORIGIN };

    const flights = Array.from(layer.current!.children, (item, index) => {
      const end = seatOf(BigInt(receivers[index]!)) ?? offSeat;
      const first = [step(start, 1, 0), step(middle, 1, 0.2), step(middle, 1, 0.6), step(end, 0, 0.8), step(end, 0, 1)];
      const others = [step({ ...start, size: 0 }, 0, 0), step(middle, 0, 0.499), step(middle, 1, 0.5), step(end, 0, 0.75), step(end, 0, 1)];
      const direct = [step(start, 1, 0), step(end, 1, 0.8), step(end, 1, 1)];
      return item.animate(isFree ? direct : index ? others : first, {
        duration: wantsStillness() ? 0 : isFree ? 1500 : 2000,
        easing: 'linear',
        fill: 'both',
      });
    });
    let isHere = true;
    Promise.all(flights.map(({ finished }) => finished)).then(
      () => isHere && onEnd(),
      () => {}, // cancelled with the layer
    );
    return () => {
      isHere = false;
      for (const flight of flights) flight.cancel();
    };
  }, []);

  return (
    <div ref={layer} class="absolute inset-0">
      {receivers.map((uid) => (
        <div key={uid} class="absolute top-0 left-0 size-50 opacity-0 will-change-transform">
          <img src={given.gift?.imageUri} alt="" class="size-full" />
          {given.amount > 1 && (
            <span class="absolute top-1 left-[88%]">
              <GiftCountText count={given.amount} class="text-[32px]" />
            </span>
          )}
        </div>
      ))}
    </div>
  );
}
