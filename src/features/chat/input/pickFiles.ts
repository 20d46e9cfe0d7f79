import { lookupMessage } from '#l10n';
import { pickMedia } from '#ui/media/pickMedia';
import { showActionSheet } from '#ui/overlay';
import { sendFiles } from '../sending/media';
import type { ChatPeer } from '../store/session';

const AT_ONCE = 9;

/** Lets the person take a photo, or choose pictures or a film, and sends them. */
export function pickFilesToSend(peer: ChatPeer): void {
  const sendFrom = (camera: boolean) => async () =>
    sendFiles(peer, (await pickMedia({ max: camera ? 1 : AT_ONCE, camera, videos: !camera })) ?? []);
  void showActionSheet(
    [
      { label: lookupMessage('cartoon_avatar_set_avatar_album_button'), action: sendFrom(false) },
      { label: lookupMessage('cartoon_avatar_set_avatar_take_photo_button'), action: sendFrom(true) },
    ],
    { label: 'my_photo' },
  );
}
