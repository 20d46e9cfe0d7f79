/*
 * Draws an answer to a post of the team wall as two bubbles, the upper one quoting the post and
 * the lower one holding the sender's words. A tap on the quote opens the post itself, or the team
 * wall when the message carries no post id.
 */
import { openPage } from '#core/pages';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { Bubble } from './Bubble';
import type { CardProps } from './card';

/** Somebody answers a card of the team wall: the card in short, and below it their words. */
export function WantedPostCard({ mine, value: { postInfo, stableText, separateText } }: CardProps<'tapWantedMessage'>) {
  // The defaults let the card render without a post: the quote is then empty and the words below
  // still show.
  const { content = '', topicInfo, attachments = [] } = postInfo ?? {};
  const speaks = attachments.some((attachment) => attachment.content.case === 'audio');
  // Takes the first image among the attachments, since other kinds yield an empty list that
  // flatMap drops. The small thumbnail is preferred and the full address used if that is empty;
  // without images the result is undefined and no picture is drawn.
  const picture = attachments.flatMap((attachment) =>
    attachment.content.case === 'image' ? attachment.content.value.thumbnailUrlSmall || attachment.content.value.url : [],
  )[0];
  return (
    <div class={`flex flex-col gap-2 ${mine ? 'items-end' : 'items-start'}`}>
      <Bubble mine={mine} own="white" class="max-w-60 p-2 text-xs">
        <button
          type="button"
          class="pressable flex w-full items-start gap-1 rounded-sm bg-divider p-2 text-start"
          onClick={() => void (postInfo?.id ? openPage('ugcPost', { postId: postInfo.id, source: 'playmateWall' }) : openPage('teamWall'))}
        >
          <span dir="auto" class="line-clamp-4 min-w-0 flex-1">
            {speaks && <Picture name="assets/sound_record/ic_24_play.webp" class="me-1 inline size-4 align-bottom" />}
            {topicInfo?.id ? (
              <span dir="auto" class="me-1.5 text-accent">
                #{topicInfo.name}
              </span>
            ) : null}
            {content}
          </span>
          {picture && <NetworkImageView address={picture} class="size-8 shrink-0 rounded-sm" />}
        </button>
        {stableText && (
          <p dir="auto" class="mt-1">
            {stableText}
          </p>
        )}
      </Bubble>
      <Bubble mine={mine} own="green" class="max-w-55 p-2 text-xs">
        <p dir="auto">{separateText}</p>
      </Bubble>
    </div>
  );
}
