import type { ComponentChild } from 'preact';
import { lookupMessage } from '#l10n';
import { Emoji } from '#proto/messenger/basic_contents_pb';
import { Animation } from '#ui/animation/Animation';
import { GameThrow } from '#ui/GameThrow';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { TapGuard } from '#ui/TapGuard';
import { openPictures } from '../media/openPictures';
import { facesOf } from '../stickers/stickers';
import type { CardProps } from './card';

const LONGEST_SIDE = 120;

/** As large as it is, and 120 pixels at most. */
export function stickerSize({ width, height }: { width: number; height: number }) {
  if (!width || !height) return { width: LONGEST_SIDE, height: LONGEST_SIDE };
  const scale = Math.min(1, LONGEST_SIDE / Math.max(width, height));
  return { width: width * scale, height: height * scale };
}

export function StickerCard({ message, chat, value }: CardProps<'powerEmoji'>) {
  const { thumbnailUrl, staticImageUrl, emojiType, resourceUrl } = value;
  if (emojiType === Emoji.EMOJI_LOTTIE_INTIMACY) {
    const draw = (size: string) => <Animation address={resourceUrl} slots={facesOf(message.sender.id, message.receiver.id)} class={size} />;
    return (
      <TapGuard label={lookupMessage('im_chat_list_emoji_lottie_intimacy')} class="flex" onTap={() => openLarge(draw('size-full'))}>
        {draw('size-30')}
      </TapGuard>
    );
  }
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

/** Fills the screen with an animation until it is tapped. */
function openLarge(animation: ComponentChild): void {
  void showAppDialog(
    (dialog) => (
      <button type="button" aria-label={lookupMessage('cancel')} class="size-[100cqw]" onClick={() => dialog.close()}>
        {animation}
      </button>
    ),
    { name: 'ShowReplaceAvatarEmoji' },
  );
}

export const ThrowCard = ({ message, value: { imageId, randomValue, needPlay } }: CardProps<'gifEmojiMessage'>) => (
  <GameThrow id={message.key} game={imageId === '2' ? 'hands' : 'dice'} result={randomValue} playing={needPlay} class="size-12" />
);
