/*
 * Hands the film and cover of a video message to the full-screen viewer, once any voice message
 * has been stopped, together with a way to get new addresses.
 */
import { openVideoViewer } from '#ui/media/openVideoViewer';
import type { ChatMessage } from '../store/message';
import { refreshAddresses } from './freshAddresses';
import { stopVoice } from './voicePlayer';

const filmOf = (message: ChatMessage | undefined) => {
  const { content } = message?.payload ?? {};
  return content?.case === 'videoMessage' ? { url: content.value.videoUrl, poster: content.value.imageUrl } : undefined;
};

/** Plays a film that somebody sent on the whole screen. */
export function openVideo(message: ChatMessage): void {
  const film = filmOf(message);
  if (!film) return;
  stopVoice();
  // When no new addresses can be had, filmOf gets undefined and renew gives undefined, too.
  void openVideoViewer({ ...film, renew: async () => filmOf(await refreshAddresses(message)) });
}
