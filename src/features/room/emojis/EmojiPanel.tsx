import { EmojiGrid } from '#ui/EmojiGrid';
import type { Room } from '../room';
import { SeatEmojiGrid } from './openSeatEmojis';

/** Below the bar for writing: emojis for the text, and for those on a seat the ones that play there. */
export default function EmojiPanel({ room, onEmoji, onDone }: { room: Room; onEmoji: (emoji: string) => void; onDone: () => void }) {
  return (
    <div class="h-72 overflow-y-auto">
      {room.seats.mine.value && <SeatEmojiGrid room={room} onDone={onDone} />}
      <EmojiGrid onEmoji={onEmoji} class="px-3 pb-4" />
    </div>
  );
}
