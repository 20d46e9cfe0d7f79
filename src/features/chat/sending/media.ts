import type { ChatPeer } from '../store/session';
import { sendMessage } from './sending';
import { keepOnDevice } from './uploads';

/** Sends a picture file; it shows at once. */
export async function sendPictureFile(peer: ChatPeer, picture: Blob): Promise<boolean> {
  return sendMessage(peer, { content: { case: 'imageMessage', value: { originalImageUrl: await keepOnDevice(picture) } } });
}

export async function sendVoice(peer: ChatPeer, clip: Blob, seconds: number): Promise<boolean> {
  return sendMessage(peer, { content: { case: 'audioMessage', value: { url: await keepOnDevice(clip), duration: seconds } } });
}

/** `cover` is the picture that stands for the film until it plays. */
export async function sendVideo(peer: ChatPeer, film: Blob, cover: Blob, seconds: number): Promise<boolean> {
  const [videoUrl, imageUrl] = await Promise.all([keepOnDevice(film), keepOnDevice(cover)]);
  return sendMessage(peer, { content: { case: 'videoMessage', value: { videoUrl, imageUrl, duration: seconds, canPlay: true } } });
}
