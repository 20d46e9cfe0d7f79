import { MicMode } from '#proto/core/enums_pb';
import { showSheet } from '#ui/overlay';
import type { Room } from '../room';
import { SeatEmojiPanel } from './SeatEmojiPanel';

/** Where people rarely send several in a row. */
const brief: readonly MicMode[] = [MicMode.LOBBY_MODE, MicMode.MINI_GAME_MODE];

/** Offers the emojis that play over the own seat. */
export const openSeatEmojis = (room: Room): Promise<void> =>
  showSheet((sheet) => <SeatEmojiPanel room={room} onSent={() => brief.includes(room.info.micMode.peek()) && sheet.close()} />, {
    label: 'control_emoji',
    name: 'channel_mic_emoji_dialog',
    inRoom: true,
    dimmed: false,
  });
