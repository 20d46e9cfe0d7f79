import { ossUploadFile } from '#core/files/upload';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { OperateVideoPlayer_CallCensor } from '#proto/channel/video_pb';
import { Media } from '#proto/media/media_pb';

/** Shows the service what is on, when it wants to look at a film that somebody has reported. */
export async function sendPicture(
  { url, objectKey }: OperateVideoPlayer_CallCensor,
  channelId: bigint,
  videoId: string,
  picture: Blob | undefined,
): Promise<void> {
  if (!picture) return logInfo('channel_video', 'nobody can take a picture of this film');
  const { success } = await ossUploadFile(picture, url, { contentType: picture.type });
  if (success) await unaryCall(Media.method.uploadVideoCensorInfo, { channelId, videoId, objectKey }, { silent: true });
}
