/*
 * Turns picked files and a recorded clip into message contents and hands them to sendMessage.
 * Every blob first goes through keepOnDevice, so the address fields hold paths on this device
 * until the upload replaces them. sendFiles reports a file that fails and goes on with the next,
 * while sendVoice leaves a failure to store the clip to its caller.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { logError } from '#core/log';
import { tellWhenFull } from '#core/store/trouble';
import { readVideo } from '#platform/videoFiles';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { isVideo } from '#ui/media/mediaPicker';
import { showLocalizedToast } from '#ui/overlay';
import type { ChatPeer } from '../store/session';
import { sendMessage } from './sending';
import { keepOnDevice } from './uploads';

/** Sends pictures and films in their order. Each shows at once. */
export async function sendFiles(peer: ChatPeer, files: readonly File[]): Promise<void> {
  for (const file of files) {
    try {
      // Only contentOf is awaited: a file is stored before the next one begins, which keeps the
      // order, and no file waits until the one before it has arrived.
      void sendMessage(peer, { content: await contentOf(file) });
    } catch (error) {
      logError('chat_input', 'this file can not be read, or kept until it is sent', error);
      showLocalizedToast(tellWhenFull(error) ? 'am_fix_translation_77' : 'asset_picker_unSupportedAssetType');
    }
  }
}

async function contentOf(file: File): Promise<MessageInitShape<typeof PayloadSchema>['content']> {
  if (!isVideo(file)) return { case: 'imageMessage', value: { originalImageUrl: await keepOnDevice(file) } };
  const { cover, seconds: duration } = await readVideo(file);
  const [imageUrl, videoUrl] = [await keepOnDevice(cover), await keepOnDevice(file)];
  return { case: 'videoMessage', value: { imageUrl, videoUrl, duration, canPlay: true } };
}

export async function sendVoice(peer: ChatPeer, clip: Blob, seconds: number): Promise<boolean> {
  return sendMessage(peer, { content: { case: 'audioMessage', value: { url: await keepOnDevice(clip), duration: seconds } } });
}
