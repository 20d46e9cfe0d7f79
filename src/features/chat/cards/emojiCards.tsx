/*
 * Draws stickers, animations of two people and thrown dice or hands. StickerCard chooses by emoji
 * type between a plain picture and PairAnimation, which puts the faces of sender and receiver into
 * the animation. isForPair and showPairLarge are exported as a pair: the first tells whether a
 * message has such an animation, the second shows it large.
 */
import { lookupMessage } from '#l10n';
import { Emoji } from '#proto/messenger/basic_contents_pb';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/press/TapGuard';
import { GameThrow } from '#ui/tell/GameThrow';
import { openPictures } from '../media/openPictures';
import { facesOf } from '../stickers/stickers';
import type { ChatMessage } from '../store/message';
import { savePayload } from '../store/messageStore';
import type { CardProps } from './card';

const LONGEST_SIDE = 120;

/** As large as it is, and 120 pixels at most. */
function stickerSize({ width, height }: { width: number; height: number }) {
  // A sticker with an unknown side gets the full square, which also keeps the division below away
  // from zero.
  if (!width || !height) return { width: LONGEST_SIDE, height: LONGEST_SIDE };
  // The 1 in the minimum prevents enlarging. A picture of 240 by 180 gets the scale 0.5 and
  // becomes 120 by 90, while one of 60 by 40 keeps its size.
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  return { width: width * scale, height: height * scale };
}

export function StickerCard({ message, chat, value }: CardProps<'powerEmoji'>) {
  const { thumbnailUrl, staticImageUrl, emojiType, resourceUrl } = value;
  if (emojiType === Emoji.EMOJI_LOTTIE_INTIMACY) {
    return (
      <TapGuard
        label={lookupMessage('im_chat_list_emoji_lottie_intimacy')}
        class="flex"
        onTap={() => isForPair(message) && showPairLarge(message)}
      >
        <PairAnimation message={message} address={resourceUrl} class="size-30" />
      </TapGuard>
    );
  }
  // Such an address leads to an animation package, which a picture view can't show, so the static
  // image takes its place if there is one.
  const isPackage = /\.(zip|json)$/.test(thumbnailUrl);
  const size = stickerSize(value);
  return (
    <button
      type="button"
      aria-label={lookupMessage('im_chat_list_sticker')}
      class="pressable flex"
      onClick={({ currentTarget }) => void openPictures(chat, message, currentTarget)}
    >
      <NetworkImageView
        address={(isPackage && staticImageUrl) || thumbnailUrl}
        fit="contain"
        class="rounded-chip"
        style={size}
        placeholder={staticImageUrl && <NetworkImageView address={staticImageUrl} fit="contain" style={size} />}
        failed={staticImageUrl && <NetworkImageView address={staticImageUrl} fit="contain" style={size} />}
      />
    </button>
  );
}

/** Two people together, with their own faces */
const PairAnimation = ({
  message: { sender, receiver },
  address,
  class: size,
}: {
  message: ChatMessage;
  address: string;
  class: string;
}) => <Animation address={address} slots={facesOf(sender.id, receiver.id)} class={size} />;

/** Whether a message shows its two people together. */
export const isForPair = ({ payload: { content } }: ChatMessage): boolean =>
  content.case === 'powerEmoji' && content.value.emojiType === Emoji.EMOJI_LOTTIE_INTIMACY && content.value.resourceUrl !== '';

/** Fills the screen with the animation of two people until it is tapped. */
export function showPairLarge(message: ChatMessage): void {
  const { content } = message.payload;
  // Other contents would give an empty address, so callers ask isForPair first, as StickerCard
  // does on a tap.
  const address = content.case === 'powerEmoji' ? content.value.resourceUrl : '';
  void showAppDialog(
    (dialog) => (
      <button type="button" aria-label={lookupMessage('cancel')} class="size-[100cqw]" onClick={() => dialog.close()}>
        <PairAnimation message={message} address={address} class="size-full" />
      </button>
    ),
    { name: 'ShowReplaceAvatarEmoji', label: lookupMessage('control_emoji') },
  );
}

/** A throw falls once: whoever opens the conversation again finds it lying there. */
export function ThrowCard({ message, value }: CardProps<'gifEmojiMessage'>) {
  const { imageId, randomValue, needPlay } = value;
  // Runs once the throw has been played and stores the message with needPlay off. Message and
  // payload are copied rather than changed in place, and a local message isn't saved at all.
  const keep = () => {
    const content = { case: 'gifEmojiMessage', value: { ...value, needPlay: false } } as const;
    if (!message.isLocal) void savePayload({ ...message, payload: { ...message.payload, content } });
  };
  return (
    <GameThrow
      id={message.key}
      game={imageId === '2' ? 'hands' : 'dice'}
      result={randomValue}
      playing={needPlay}
      onPlayed={keep}
      class="size-12"
    />
  );
}
