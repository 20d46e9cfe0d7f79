/*
 * Lets each text in room.flyingTexts.lanes cross the room once, in the row of its lane. A Flight
 * measures its card, animates it from one edge to the other and then calls end with its text. An
 * empty lane draws nothing and the others keep their height.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { userBadges } from '#features/people/badges';
import { UserAvatar } from '#features/people/UserAvatar';
import { wantsStillness } from '#ui/motion';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';
import type { FlyingText } from './flying';

/**
 * The same for every card, so a wider one moves a little faster.
 */
const CROSSING_MS = 9_000;
/**
 * In pixels: lane 2 lies 120 below lane 0.
 */
const LANE_HEIGHT = 60;

/** Texts that somebody has paid for, on their way across the room. */
export function FlyingTexts({ room }: { room: Room }) {
  if (room.isClean.value) return null;
  return (
    <div class="pointer-events-none absolute inset-x-0 top-[calc(env(safe-area-inset-top)+52px)] h-0">
      {room.flyingTexts.lanes.value.map((text, lane) => text && <Flight key={text.key} room={room} text={text} top={lane * LANE_HEIGHT} />)}
    </div>
  );
}

function Flight({ room, text, top }: { room: Room; text: FlyingText; top: number }) {
  const card = useRef<HTMLButtonElement>(null);
  // A layout effect, so the card is measured and moved out of view before the browser paints it at
  // the left edge.
  useLayoutEffect(() => {
    const { offsetWidth, parentElement } = card.current!;
    const way = parentElement!.offsetWidth;
    const isRtl = getComputedStyle(parentElement!).direction === 'rtl';
    // In a room 360 wide, a card of 200 goes from 360 to -200, and from -200 to 360 in a
    // right-to-left layout.
    const [from, to] = isRtl ? [-offsetWidth, way] : [way, -offsetWidth];
    // Standing still is also an animation of full length, so onfinish ends the text after the same
    // time.
    const translate = wantsStillness() ? ['16px 0', '16px 0'] : [`${from}px 0`, `${to}px 0`];
    const crossing = card.current!.animate({ translate }, { duration: CROSSING_MS, fill: 'both' });
    crossing.onfinish = () => room.flyingTexts.end(text);
    // Cancelling doesn't fire onfinish, so a card that is removed early doesn't call end.
    return () => crossing.cancel();
  }, [text]);
  const { uid, nickname, headImageUrl = '', vipLevel, numerical } = text.sender;
  return (
    <button
      ref={card}
      type="button"
      class="pressable pointer-events-auto absolute left-0 flex w-max max-w-70 items-center gap-2 rounded-card-small border border-gold-pale bg-linear-to-r from-[#8A4B12CC] to-[#D9791ECC] px-2 py-1.25 text-start"
      style={{ top }}
      onClick={() => void openUserCard(room, uid)}
    >
      <UserAvatar uid={uid} size={30} frame={headImageUrl} />
      <span class="flex min-w-0 flex-col">
        <span class="flex items-center gap-1">
          <span dir="auto" class="max-w-20 truncate font-semibold text-2xs text-[#FFF1B8]">
            {nickname}
          </span>
          {userBadges(vipLevel ? { vipLevel, medals: [] } : { numerical, medals: [] })}
        </span>
        <span dir="auto" class="line-clamp-2 break-words text-2xs text-white">
          {text.text}
        </span>
      </span>
    </button>
  );
}
