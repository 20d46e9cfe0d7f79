/*
 * Shows a film in the chat as its cover with a play sign and hands the whole message to openVideo
 * on a tap. The message's status decides whether that tap is possible.
 */
import { clockText } from '#core/clock';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { openVideo } from '../media/openVideo';
import { SentPicture } from '../media/SentPicture';
import { MessageStatus } from '../store/message';
import type { CardProps } from './card';

/** A film's cover with its length. It plays once it has arrived. */
export function VideoCard({ message, value: { imageUrl, duration } }: CardProps<'videoMessage'>) {
  // With any other status the button is disabled and the length at the corner is left out, while
  // the cover stays visible. The class disabled:opacity-100 keeps the picture at full strength
  // during that time.
  const hasArrived = message.status === MessageStatus.normal;
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('channel_video_btn_play_text')} ${clockText(duration)}`}
      disabled={!hasArrived}
      class="pressable relative flex overflow-hidden rounded-card-small disabled:opacity-100"
      onClick={() => void openVideo(message)}
    >
      <SentPicture message={message} source={imageUrl} maxWidth="220px" maxHeight="180px" />
      <span class="absolute inset-0 grid place-items-center">
        <Picture name="assets/im/btn_48_videoplay.webp" class="size-9 text-white drop-shadow" />
      </span>
      {hasArrived && (
        <span class="absolute end-1 bottom-1 rounded-full bg-white/50 px-1 font-semibold text-2xs text-white [text-shadow:0_0_2px_rgb(0_0_0/0.8)]">
          {clockText(duration)}
        </span>
      )}
    </button>
  );
}
