/*
 * Draws whatever the two lanes of the room's effects are playing, one keyed component for each
 * entry. An entry goes through stages held in its own state: a mystery picture if its content is
 * hidden, then flights and animations. When the last stage reports its end, finish takes the entry
 * out of its lane, and that lets the next waiting gift in.
 */
import { useEffect, useState } from 'preact/hooks';
import type { Room } from '#features/room/room';
import { AnimationLevel, GiftType, type GivingGift } from '#proto/gift/gift_pb';
import { Picture } from '#ui/pictures/Picture';
import type { Effect } from './effects';
import { FlashAnimation } from './FlashAnimation';
import { GiftFlights } from './GiftFlights';
import { GivingAnimation } from './GivingAnimation';

/** The gift that fills the screen. */
export function LargeGift({ room }: { room: Room }) {
  const { playing, finish } = room.gifts.effects.large;
  return (
    <div class="pointer-events-none absolute inset-0 overflow-hidden text-white">
      {playing.value.map((effect) => (
        <LargeEffect key={effect.key} room={room} effect={effect} onEnd={() => finish(effect.key)} />
      ))}
    </div>
  );
}

/** The small gifts whose turn it is, side by side. */
export function SmallGifts({ room }: { room: Room }) {
  const { small, watch } = room.gifts.effects;
  // The function that watch returns becomes the cleanup, so unmounting stops new offers and
  // empties both lanes, the large one too.
  useEffect(watch, []);
  return (
    <>
      {small.playing.value.map((effect) => (
        <SmallEffect
          key={effect.key}
          room={room}
          effect={effect}
          isAlone={small.playing.value.length < 2}
          onEnd={() => small.finish(effect.key)}
        />
      ))}
    </>
  );
}

interface EffectProps {
  room: Room;
  effect: Effect;
  onEnd: () => void;
}

const SURPRISE_MS = 1_500;

/** Nobody knows yet what is in it. */
function useSurprise({ sendGiftInfo }: GivingGift): boolean {
  const [isOpen, setOpen] = useState(sendGiftInfo?.sendGiftType !== GiftType.GIFT_TYPE_MYSTERY);
  // Gifts that are no mystery run this timer as well, but setting true over true changes nothing.
  // The lane's time limit already counts, so the wait is taken out of it.
  useEffect(() => {
    const timer = setTimeout(setOpen, SURPRISE_MS, true);
    return () => clearTimeout(timer);
  }, []);
  return !isOpen;
}

const Surprise = () => (
  <div class="absolute inset-0 grid place-items-center">
    <Picture name="assets/lottie/channel/mystery_gift/mystery_gift.zip" class="size-50 animate-pop-in" />
  </div>
);

/** It flies to those who get it, if they are several, and then shines. */
function LargeEffect({ room, effect: { gift }, onEnd }: EffectProps) {
  const isSurprise = useSurprise(gift);
  // A single receiver counts as landed from the start; with three, the flights come first and
  // their end switches to the animation.
  const [hasLanded, setLanded] = useState(Object.keys(gift.receivers).length < 2);
  if (isSurprise) return <Surprise />;
  if (!hasLanded) return <GiftFlights room={room} given={gift} onEnd={() => setLanded(true)} />;
  return <FlashAnimation given={gift} onEnd={onEnd} />;
}

/** It flies to those who get it; when many come at once, with an animation around it. */
function SmallEffect({ room, effect: { key, gift }, isAlone, onEnd }: EffectProps & { isAlone: boolean }) {
  // Changed in place without a new render. Deleting a part twice gives false, so onEnd is called
  // once, after the last part.
  const [running] = useState(() => new Set(gift.animationLevel > AnimationLevel.NO_ANIMATION ? ['flight', 'giving'] : ['flight']));
  const finish = (part: string) => () => {
    if (running.delete(part) && !running.size) onEnd();
  };
  // Kept from the first render, since the set loses 'giving' while the flight may still need the
  // component around it.
  const [hasGiving] = useState(running.has('giving'));
  if (useSurprise(gift)) return <Surprise />;
  return (
    <>
      {hasGiving && <GivingAnimation room={room} given={gift} onEnd={finish('giving')} />}
      <GiftFlights room={room} given={gift} place={isAlone ? 0 : key} onEnd={finish('flight')} />
    </>
  );
}
