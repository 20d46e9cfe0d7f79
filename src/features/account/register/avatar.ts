import { isMoving } from '#core/files/moving';
import { sendFile } from '#core/files/upload';
import { logError, logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId, sessionScope } from '#core/session';
import { lookupMessage } from '#l10n';
import { Profile } from '#proto/profile/profile_pb';
import { framePicture } from '#ui/media/framePicture';
import { pickMedia } from '#ui/media/pickMedia';
import { showActionSheet } from '#ui/overlay';
import { showNewAvatar } from '#ui/pictures/addresses';

const LARGEST_SIDE = 1080;

/**
 * Lets the person take or choose a picture, and say which square of it is shown. One that moves is taken as it is where
 * `mayMove` allows it, which else says why not; without it, every picture stands still.
 */
export function chooseAvatar(use: (picture: File) => void, mayMove?: () => boolean): void {
  const choose = (camera: boolean) => async () => {
    const [picture] = (await pickMedia({ max: 1, camera })) ?? [];
    if (!picture) return;
    if (mayMove && (await isMoving(picture))) {
      if (mayMove()) use(picture);
      return;
    }
    const square = await framePicture(picture, LARGEST_SIDE);
    if (square) use(new File([square], 'avatar.jpg', { type: square.type }));
  };
  void showActionSheet(
    [
      { label: lookupMessage('cartoon_avatar_set_avatar_take_photo_button'), action: choose(true) },
      { label: lookupMessage('cartoon_avatar_set_avatar_album_button'), action: choose(false) },
    ],
    { label: 'my_avatar' },
  );
}

/** Makes the picture the person's avatar. False when it did not arrive, or they have signed out meanwhile. */
export async function uploadAvatar(picture: File): Promise<boolean> {
  const { signal } = sessionScope();
  try {
    const { uploadUrl } = await unaryCall(Profile.method.uploadAvatar, {});
    if (!uploadUrl) throw new Error('the service gave no place for the picture');
    await sendFile(picture, uploadUrl.url, { retries: 3, signal });
    await unaryCall(Profile.method.saveAvatar, { objectKey: uploadUrl.objectKey });
    showNewAvatar('user', currentUserId.value, uploadUrl.objectKey);
    logInfo('avatar', 'uploadAvatar success');
    return true;
  } catch (error) {
    logError('avatar', 'uploadAvatar failed', error);
    return false;
  }
}
