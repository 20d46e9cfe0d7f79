import { showSheet } from '#ui/overlay';
import type { Room } from '../room';
import SeatEmojiPanel from './SeatEmojiPanel';

/** Offers the emojis that play over the own seat. */
export const openSeatEmojis = (room: Room): Promise<void> =>
  showSheet((sheet) => <SeatEmojiPanel room={room} onSent={() => room.info.has('singleEmojis') && sheet.close()} />, {
    label: 'control_emoji',
    name: 'channel_mic_emoji_dialog',
    inRoom: true,
    dimmed: false,
  });
