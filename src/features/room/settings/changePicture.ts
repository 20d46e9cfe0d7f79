import { sendFile } from '#core/files/upload';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import { chooseAvatar } from '#features/account/register/avatar';
import { Channel } from '#proto/channel/channel_pb';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { Room } from '../room';
import { updateRoom } from './updateRoom';

/** Gives the room another picture, which everybody sees at once: in the room, and in lists when they next load. */
export const changeRoomPicture = (room: Room): void => chooseAvatar((picture) => void sendRoomPicture(room, picture));

async function sendRoomPicture({ id: channelId }: Room, picture: File): Promise<void> {
  try {
    await runWithLoading(async () => {
      const { uploadUrl } = await unaryCall(Channel.method.uploadChannelAvatar, { channelId });
      await sendFile(picture, uploadUrl?.url ?? '', { retries: 3 });
      await updateRoom(channelId, { roomPictureUrl: uploadUrl?.objectKey });
    });
    showLocalizedToast('channel_setting_success_toast');
  } catch (error) {
    logError('channel_setting', 'upload channel camera avatar failed,', error);
    showRequestError(error);
  }
}
