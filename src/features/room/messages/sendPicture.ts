/*
 * Lets a picture through only after two checks, first the room's setting for pictures and then the
 * chat's own permission. Only then does the sheet offer camera or album.
 */
import { pushRouteLink } from '#core/pages';
import { lookupMessage } from '#l10n';
import { pickMedia } from '#ui/media/pickMedia';
import { showActionSheet, showLocalizedToast } from '#ui/overlay';
import type { Room } from '../room';
import { tellUnsent } from './tellUnsent';

/** Lets the person choose a picture, or take one, and shows it to the room. */
export async function sendPictureTo({ chat, info }: Room): Promise<void> {
  // Pictures count as enabled when the setting is absent or not loaded yet.
  const { enableImImg = true, disabledLink } = info.more.peek()?.userChatFeature ?? {};
  // With pictures turned off, the person is led to the link after half a second, or nothing
  // happens if there is none.
  if (!enableImImg) return void (disabledLink && setTimeout(() => void pushRouteLink(disabledLink), 500));
  if (!chat.mayShowPictures.peek()) return showLocalizedToast('channel_forbid_send_image_toast');
  const pick = async (camera: boolean) => {
    // Choosing nothing leaves picture undefined, and nothing is sent.
    const [picture] = (await pickMedia({ max: 1, camera })) ?? [];
    if (picture) await chat.sendPicture(picture).catch(tellUnsent);
  };
  await showActionSheet(
    [
      { label: lookupMessage('cartoon_avatar_set_avatar_take_photo_button'), action: () => pick(true) },
      { label: lookupMessage('cartoon_avatar_set_avatar_album_button'), action: () => pick(false) },
    ],
    { label: 'my_photo', inRoom: true },
  );
}
