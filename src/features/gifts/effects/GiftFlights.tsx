import { useLayoutEffect, useRef } from 'preact/hooks';
import { createScope, setScopedTimeout } from '#core/scope';
import type { Room } from '#features/room/room';
import type { GivingGift } from '#proto/gift/gift_pb';
import { wantsStillness } from '#ui/motion';
import { GiftCountText } from '../GiftCountText';
import { planFlights, seatElement } from './flight';
import { takeOff } from './flightSlots';

/** A picture that takes longer comes in flight. */
const LONGEST_WAIT_MS = 800;

interface GiftFlightsProps {
  room: Room;
  given: GivingGift;
  /** Several at a time gather beside each other: which of them this is, or 0 for one alone. */
  place?: number;
  onEnd: () => void;
}

/** Places are measured right after the page was laid out anyway. */
const isDrawn = () => new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done)));

const pulse = (seat: Element | null) => seat?.animate({ scale: [1, 1.15, 1] }, { duration: 300, easing: 'ease-out' });

/** One gift flies from who gives it to each who gets it, over the middle of the room. */
export function GiftFlights({ room, given, place = 0, onEnd }: GiftFlightsProps) {
  const layer = useRef<HTMLDivElement>(null);
  const pictures = useRef<HTMLImageElement[]>([]);
  const receivers = Object.keys(given.receivers).map(BigInt);

  useLayoutEffect(() => {
    const scope = createScope('gift flight');
    async function fly({ duration, arrival, keyframes }: ReturnType<typeof planFlights>, uid: bigint, index: number): Promise<unknown> {
      const land = await takeOff(scope);
      if (scope.ended) return undefined;
      const flight = layer.current!.children[index]!.animate(keyframes(uid, index), { duration, fill: 'both' });
      scope.own(() => flight.cancel());
      setScopedTimeout(scope, () => pulse(seatElement(room, uid)), duration * arrival(index) + 80);
      return flight.finished.finally(land);
    }
    async function flyAll() {
      const isLoaded = Promise.all([isDrawn(), ...pictures.current.map((picture) => picture.decode())]).catch(() => {});
      await Promise.race([isLoaded, new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT_MS))]);
      if (!scope.ended && !wantsStillness()) {
        const plan = planFlights(room, given, layer.current!, place);
        await Promise.all(receivers.map((uid, index) => fly(plan, uid, index)));
      }
      if (!scope.ended) onEnd();
    }
    flyAll().catch(() => {}); // cancelled with the layer
    return () => scope.end();
  }, []);

  return (
    <div ref={layer} class="absolute inset-0">
      {receivers.map((uid, index) => (
        <div key={uid} class="absolute top-0 left-0 size-50 opacity-0 will-change-transform">
          <img
            ref={(picture) => {
              if (picture) pictures.current[index] = picture;
            }}
            src={given.gift?.imageUri}
            alt=""
            class="size-full"
          />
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
