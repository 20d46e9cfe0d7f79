/*
 * Replaces a room's picture in steps that build on each other: ask the service for a place to
 * upload, send the file there, note its key locally, then point the room at that key. Any failure
 * skips the remaining steps and ends in a log entry and a message.
 */
import { sendFile } from '#core/files/upload';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import { chooseAvatar } from '#features/account/register/avatar';
import { Channel } from '#proto/channel/channel_pb';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import { noteNewPicture } from '../ground/newPicture';
import type { Room } from '../room';
import { updateRoom } from './updateRoom';

/** Gives the room another picture: the person sees it at once, everybody else when the service has looked at it. */
export const changeRoomPicture = (room: Room): void => chooseAvatar((picture) => void sendRoomPicture(room, picture));

async function sendRoomPicture({ id: channelId }: Room, picture: File): Promise<void> {
  try {
    await runWithLoading(async () => {
      const { uploadUrl } = await unaryCall(Channel.method.uploadChannelAvatar, { channelId });
      await sendFile(picture, uploadUrl?.url ?? '', { retries: 3 });
      // Comes after the upload, so a file that never arrived is not noted as the new picture.
      noteNewPicture(channelId, uploadUrl?.objectKey ?? '');
      await updateRoom(channelId, { roomPictureUrl: uploadUrl?.objectKey });
    });
    // Reached only when all the steps above have succeeded.
    showLocalizedToast('check_content_healthy_uploaded_toast');
  } catch (error) {
    logError('channel_setting', 'upload channel camera avatar failed,', error);
    showRequestError(error);
  }
}
