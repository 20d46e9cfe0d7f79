/*
 * Shows a sent picture as a button, which follows the link sent with it or, without one, opens the
 * picture itself.
 */
import { lookupMessage } from '#l10n';
import { openPictures } from '../media/openPictures';
import { SentPicture } from '../media/SentPicture';
import type { CardProps } from './card';
import { openLink } from './MessageText';

/** What the faces and the margins leave of the app's width */
const LONGEST_SIDE = '(100cqw - 151px)';

export function PictureCard({ message, chat, value }: CardProps<'imageMessage'>) {
  // The first address that isn't empty is drawn, the thumbnail before the others. `||` matters: an
  // unset protobuf string is empty rather than undefined, so `??` would stop there.
  const { thumbnailUrl, bigImageUrl, originalImageUrl, imageLink } = value;
  return (
    <button
      type="button"
      aria-label={lookupMessage('im_chat_list_image')}
      class="pressable flex rounded-chip"
      onClick={({ currentTarget }) => void (imageLink ? openLink(imageLink) : openPictures(chat, message, currentTarget))}
    >
      <SentPicture
        message={message}
        source={thumbnailUrl || bigImageUrl || originalImageUrl}
        maxWidth={LONGEST_SIDE}
        maxHeight={LONGEST_SIDE}
      />
    </button>
  );
}
