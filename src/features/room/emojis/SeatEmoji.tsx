/*
 * Looks a person up in the room's map of playing emojis and draws the entry over the avatar, or
 * nothing without one. Only an animation that plays once reports its end from here; the other
 * kinds carry a length, after which a timer in the room's store removes them.
 */
import { Animation } from '#ui/animation/Animation';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import type { SeatEmoji as Playing } from './seatEmojis';

interface SeatEmojiProps {
  room: Room;
  uid: bigint;
  avatar: number;
  /** In pixels, when the avatar is too small for the emoji to stand out */
  side?: number;
}

/** The emoji that plays over a person's avatar now, if any. */
export function SeatEmoji({ room, uid, avatar, side }: SeatEmojiProps) {
  const emoji = room.seatEmojis.playing.value.get(uid);
  if (!emoji) return null;
  // A given side is used as it is. Otherwise an avatar of 40 gives 30, raised to 32, so 40 for a
  // still emoji and 56 for the rest.
  const size = side ?? Math.max(avatar - 10, 32) * (emoji.kind === 'still' ? 1.25 : 1.75);
  return (
    <span class="pointer-events-none absolute inset-0 z-1 grid place-content-center">
      <span key={emoji.key} class="grid shrink-0 animate-pop-in drop-shadow-lg *:size-full" style={{ width: size, height: size }}>
        <Look emoji={emoji} onEnd={() => room.seatEmojis.end(uid, emoji)} />
      </span>
    </span>
  );
}

function Look({ emoji, onEnd }: { emoji: Playing; onEnd: () => void }) {
  switch (emoji.kind) {
    case 'still':
      return <Picture name={emoji.picture} />;
    case 'moving':
      return <Animation name={emoji.picture} />;
    case 'sticker':
      return emoji.isAnimation ? <Animation address={emoji.address} /> : <NetworkImageView address={emoji.address} fit="contain" />;
    // This kind has no length and so no timer: without the call on failure, a broken one would
    // stay in the map.
    case 'animation':
      return <Animation address={emoji.address} loop={false} onComplete={onEnd} onFailed={onEnd} />;
  }
}
