/*
 * Opens the pictures of a conversation in the viewer and offers to save or delete one of them.
 * openPictures keeps an array of messages in the same order as the addresses it gives to the
 * viewer, so that an index from the viewer leads back to its message. Addresses of files that are
 * still on this device belong to a scope, which ends once the viewer is done or the picture is
 * saved.
 */
import { createScope, watch } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { lookupMessage } from '#l10n';
import { Emoji } from '#proto/messenger/basic_contents_pb';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { savePicture } from '#ui/media/savePicture';
import { showActionSheet, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { Conversation } from '../conversation/conversation';
import { removeMessage } from '../sending/sending';
import type { ChatMessage } from '../store/message';
import { addressOf } from './files';
import { isGone } from './freshAddresses';

/** The best picture that a message has; empty for one without a picture to look at. */
function pictureOf({ payload }: ChatMessage): string {
  const { content } = payload;
  if (isGone(payload)) return '';
  if (content.case === 'imageMessage') {
    const { originalImageUrl, bigImageUrl, thumbnailUrl } = content.value;
    return originalImageUrl || bigImageUrl || thumbnailUrl;
  }
  // Besides images only a powerEmoji can have a picture to look at, and one of this type has none.
  if (content.case !== 'powerEmoji' || content.value.emojiType === Emoji.EMOJI_LOTTIE_INTIMACY) return '';
  const { rawImageUrl, staticImageUrl, detailImageUrl, thumbnailUrl } = content.value;
  // A raw address that ends in .zip or .json is no plain image, so the static one is preferred
  // there. Otherwise the detail image comes first, then the thumbnail; the raw address itself is
  // never returned.
  return (/\.(zip|json)$/.test(rawImageUrl) && staticImageUrl) || detailImageUrl || thumbnailUrl;
}

/** Shows a picture of a conversation on the whole screen, with the others beside it. */
export async function openPictures(chat: Pick<Conversation, 'messages'>, message: ChatMessage, from: Element): Promise<void> {
  // Messages that come in after this look are added through follow below.
  const pictures = chat.messages.peek().filter(pictureOf);
  const start = pictures.findIndex(({ key }) => key === message.key);
  if (start < 0) return; // it has none
  const scope = createScope('pictures of a conversation');
  await openPictureViewer(await Promise.all(pictures.map((picture) => addressOf(pictureOf(picture), scope))), {
    start,
    from,
    follow(add, until) {
      watch(until, () => {
        // Reading the signal's value, not peeking, makes the watch run again whenever the messages
        // change; those already in the array are left out by key.
        const later = chat.messages.value.filter((one) => pictureOf(one) && !pictures.some(({ key }) => key === one.key));
        // They are added before any address is awaited, so that another run in the meantime
        // doesn't take the same messages twice.
        pictures.push(...later);
        void (async () => {
          for (const one of later) add(await addressOf(pictureOf(one), scope));
        })();
        return undefined;
      });
    },
    onHold: (index, close) => offerActions(pictures[index]!, close),
  });
  scope.end();
}

function offerActions(message: ChatMessage, close: () => void) {
  void showActionSheet(
    [
      { label: lookupMessage('save_image'), action: () => saveSentPicture(message) },
      {
        label: lookupMessage('my_delete'),
        danger: true,
        action: () => {
          close();
          void removeMessage(message).catch(showRequestError);
        },
      },
    ],
    { label: 'my_photo' },
  );
}

export async function saveSentPicture(message: ChatMessage): Promise<void> {
  const { content } = message.payload;
  const expiry = content.case === 'imageMessage' ? content.value.expire : 0n;
  // The expiry is in seconds and the clock in milliseconds: at 1700000001500 ms the floor is
  // 1700000001, so an expiry of 1700000000 is over. Zero means that none is known. The marker for
  // gone files is larger than any such time, so it needs the check of its own.
  if (isGone(message.payload) || (expiry && expiry < BigInt(Math.floor(correctedNow() / 1000))))
    return showLocalizedToast('save_image_expired_toast');
  const scope = createScope('saving a picture');
  await savePicture(await addressOf(pictureOf(message), scope));
  scope.end();
}
