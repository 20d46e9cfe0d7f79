/*
 * Shows the other person's newest post as a small card that opens it. It asks the service for a
 * single entry of their time line and draws nothing until that entry turns out to be a post with
 * text or a picture.
 */
import { mentionPlainText } from '#core/mentions';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { Feeds, GetFeedsRespSchema } from '#proto/ugc/feeds/feeds_pb';
import type { PostInfo } from '#proto/ugc/post_pb';
import { useLastAnswer } from '#ui/lists/useLastAnswer';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

/** Stands over the first message of a conversation: what the other has posted lately, to talk about. */
export function LatestPost({ uid }: { uid: bigint }) {
  // Asks for one entry only, and the uid goes along so that the answer belongs to this person.
  const timeLine = useLastAnswer('message_item_post', GetFeedsRespSchema, uid, () =>
    unaryCall(Feeds.method.getUserTimeLine, { uid, loadMore: { count: 1 } }, { silent: true }),
  );
  const latest = timeLine?.feeds[0]?.content;
  // Becomes false for an entry of another kind, and the check below treats that like a missing
  // one.
  const post = latest?.case === 'post' && latest.value.post;
  if (!post) return null;
  const { id, content, attachments, creator } = post;
  const text = mentionPlainText(content);
  const picture = pictureOf(attachments);
  // A post may have neither words nor a usable picture, and a card with only its heading would say
  // nothing.
  if (!text && !picture) return null;
  // The heading keeps to one line above a text and may take two when it stands alone beside the
  // picture.
  const title = (
    <span class="flex items-center gap-0.5 text-2xs text-ink-quiet">
      <Picture name="assets/im/im_ic_new.webp" class="size-4 shrink-0" />
      <span class={text ? 'truncate' : 'line-clamp-2'}>
        {lookupMessage(creator?.gender === Gender.MALE ? 'im_post_title' : 'im_post_title_she')}
      </span>
    </span>
  );
  return (
    <button
      type="button"
      class="pressable mx-auto my-4 flex w-62.5 shrink-0 items-center gap-2 rounded-card bg-surface p-2 text-start"
      onClick={() => void openPage('ugcPost', { postId: id })}
    >
      <span class="min-w-0 flex-1">
        {title}
        {text && (
          <span dir="auto" class="mt-1 line-clamp-2 border-divider border-t pt-1 text-2xs">
            {text}
          </span>
        )}
      </span>
      {picture && <NetworkImageView address={picture} class="h-8 w-12 shrink-0 rounded-[7px]" />}
    </button>
  );
}

/**
 * The first image or video decides, and other kinds before it are skipped: for a video followed by
 * an image the result is the video's thumbnail.
 */
function pictureOf(attachments: PostInfo['attachments']): string {
  for (const { content } of attachments) {
    // An unset string arrives empty and not undefined, so || is needed to fall back to the full
    // picture.
    if (content.case === 'image') return content.value.thumbnailUrlSmall || content.value.url;
    // A video without a thumbnail ends the search with an empty string, even if an image follows.
    if (content.case === 'video') return content.value.thumbnailUrl;
  }
  return '';
}
