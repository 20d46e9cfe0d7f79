import type { Room } from '../room';
import { SeatEmojiGrid } from './openSeatEmojis';

const faces = Array.from(
  new Intl.Segmenter().segment('😀😁😂🤣😊😇🙂😉😍🥰😘😋😜🤪🤔🤗🤩🥳😎😏😴😢😭😤😡🤯😱🥺🙈👍👎👏🙏💪👋🤝✌️👌❤️💔🔥🎉🎁🎤🎧🎮🏆⭐'),
  ({ segment }) => segment,
);

/** Below the bar for writing: emojis for the text, and for those on a seat the ones that play there. */
export default function EmojiPanel({ room, onEmoji, onDone }: { room: Room; onEmoji: (emoji: string) => void; onDone: () => void }) {
  return (
    <div class="h-72 overflow-y-auto">
      {room.seats.mine.value && <SeatEmojiGrid room={room} onDone={onDone} />}
      <div class="grid grid-cols-8 px-3 pb-4">
        {faces.map((face) => (
          <button key={face} type="button" class="pressable grid h-11 place-items-center text-2xl" onClick={() => onEmoji(face)}>
            {face}
          </button>
        ))}
      </div>
    </div>
  );
}
