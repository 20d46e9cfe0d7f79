import { lookupMessage } from '#l10n';
import { showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { builtInEmojis, builtInPicture } from './builtIn';

/** Offers the emojis that play over the own seat. */
export const openSeatEmojis = (room: Room): Promise<void> =>
  showSheet((sheet) => <SeatEmojiGrid room={room} onDone={() => sheet.close()} />, {
    name: 'channel_mic_emoji_dialog',
    inRoom: true,
    dimmed: false,
    title: lookupMessage('control_emoji'),
  });

export function SeatEmojiGrid({ room, onDone }: { room: Room; onDone: () => void }) {
  return (
    <div class="grid grid-cols-5 px-3 pb-4">
      {builtInEmojis.map((id) => (
        <button
          key={id}
          type="button"
          class="pressable grid aspect-4/3 place-items-center"
          onClick={() => {
            onDone();
            void room.chat.sendEmoji(id).catch(showRequestError);
          }}
        >
          <Picture name={builtInPicture(id)!} class="size-10" />
        </button>
      ))}
    </div>
  );
}
