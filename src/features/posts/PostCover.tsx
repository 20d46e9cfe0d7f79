/*
 * Draws the small cover that coverOf picks from a post's attachments, with a play mark over a
 * film. Without a cover, or without a small address for it, nothing is drawn; the caller's class
 * gives the size.
 */
import type { Attachment } from '#proto/ugc/attachment_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { coverOf } from './cover';

/** A post's picture in little; nothing for a post without any. */
export function PostCover({ attachments, class: className }: { attachments: readonly Attachment[]; class: string }) {
  const cover = coverOf(attachments);
  if (!cover?.small) return null;
  return (
    <span class={`relative grid shrink-0 place-items-center ${className}`}>
      <NetworkImageView address={cover.small} class="absolute! inset-0 rounded-chip" />
      {cover.isFilm && <Picture name="assets/ugc/ic_topic_top_post_play.webp" class="relative size-6 text-white" />}
    </span>
  );
}
