/*
 * Draws the preview of a linked page in a bubble, and the sender's own words below it. The
 * original message travels inside this one, and its text is split to find out whether it says more
 * than the address. A button over the whole bubble opens the page, and the layers above it let
 * taps through.
 */
import { splitLinks } from '#core/webLinks';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { isGroupMessage } from '../store/message';
import { Bubble } from './Bubble';
import type { CardProps } from './card';
import { MessageText, openLink } from './MessageText';

/** The page that somebody wrote about in short, and below it what they wrote, unless that was only its address. */
export function LinkCard({ message, mine, value }: CardProps<'linkContentMessage'>) {
  const { icon, website, title, description, imgUrl, imgIsVideo, shortLink, longLink, originMsgPayload } = value;
  const written = originMsgPayload?.content;
  // Only plain texts and mentions carry words to repeat; with another kind, or no original at all,
  // the card shows just the preview.
  const text = written?.case === 'textMessage' || written?.case === 'atMessage' ? written.value.content : '';
  const pieces = splitLinks(text);
  // A piece that isn't a string is a link. A message of just an address gives one such piece and
  // isn't repeated; with a word in front of it there are two pieces, and the text is shown.
  const isOnlyLink = pieces.length === 1 && typeof pieces[0] !== 'string';
  // The short link comes first, and an empty one falls back to the long one. If both are empty
  // there is no button.
  const link = shortLink || longLink;
  // The order matters: the button comes first, and what follows lies over it but ignores the
  // pointer. Only links and buttons within the written text take taps again. The group id is
  // passed on just for group messages, where the receiver is the group.
  return (
    <Bubble mine={mine} own="green" class="w-52 max-w-full px-4 py-3">
      {link && (
        <button type="button" aria-label={title || website} class="pressable absolute inset-0" onClick={() => void openLink(link)} />
      )}
      <span class="pointer-events-none relative flex w-full flex-col border-ink/20 border-s-2 ps-1.5">
        {imgUrl && (
          <span class={`relative mb-1 flex w-full rounded-card-small ${imgIsVideo ? 'bg-deep' : ''}`}>
            <NetworkImageView
              address={imgUrl}
              class="aspect-4/3 w-full rounded-card-small bg-fill"
              failed={!imgIsVideo && <Picture name="assets/common/failedpicture.webp" class="size-10 text-ink-faint" />}
            />
            {imgIsVideo && <Picture name="assets/im/play.webp" class="absolute inset-0 m-auto size-9 text-white" />}
          </span>
        )}
        <bdi class="line-clamp-4 font-semibold text-xs">{title}</bdi>
        {description && <bdi class="mt-0.5 line-clamp-4 text-2xs text-ink-quiet">{description}</bdi>}
        <span class="mt-1 flex items-center gap-1 text-2xs text-ink/80">
          {icon && <NetworkImageView address={icon} class="size-4" />}
          {website}
        </span>
      </span>
      {text && !isOnlyLink && (
        <MessageText
          text={text}
          groupId={isGroupMessage(message) ? message.receiver.id : undefined}
          class="pointer-events-none relative mt-1 [&_:is(a,button)]:pointer-events-auto"
        />
      )}
    </Bubble>
  );
}
