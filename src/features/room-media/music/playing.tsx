/*
 * Puts a seat check in front of toggling a song: the toggle is sent only after needSeat has
 * answered true. Without a seat nothing is requested from the music, and a toggle that fails is
 * shown, so playSong doesn't reject because of it.
 */
import type { Room } from '#features/room/room';
import { holdMic } from '#features/room/seats/holdMic';
import { lookupMessage } from '#l10n';
import type { SongInfo } from '#proto/channelmusic/channel_music_pb';
import { showActionSheet, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

/** Songs come with the voice of somebody on a seat: whoever has none is offered one. */
export async function needSeat(room: Room): Promise<boolean> {
  if (room.seats.mine.peek()) return true;
  let isSeated = false;
  await showActionSheet(
    [
      {
        label: lookupMessage('hold_mic'),
        icon: <Picture name="assets/channel/channel_mic_op_voice_on.webp" class="size-6" />,
        action: async () => {
          // A refused or failed request is shown here and counts as no seat, so isSeated stays
          // false and no song is toggled.
          isSeated = await holdMic(room).catch((error) => {
            showRequestError(error);
            return false;
          });
        },
      },
    ],
    { name: 'channel_music_seat', label: 'channel_music', inRoom: true },
  );
  return isSeated;
}

export const playSong = async (room: Room, { songId }: Pick<SongInfo, 'songId'>): Promise<void> => {
  if (await needSeat(room)) await room.music.toggle(songId).catch(showRequestError);
};
