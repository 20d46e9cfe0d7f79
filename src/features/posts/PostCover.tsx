import type { Attachment } from '#proto/ugc/attachment_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';

/** The picture that stands for a post in little, and whether it is one of a film; an empty address for a post without any. */
export function coverOf(attachments: readonly Attachment[]): { address: string; isFilm: boolean } {
  const picture = attachments.flatMap(({ content }) => (content.case === 'image' ? content.value : []))[0];
  const film = attachments.flatMap(({ content }) => (content.case === 'video' ? content.value : []))[0];
  return { address: picture?.thumbnailUrlSmall || picture?.url || film?.thumbnailUrl || '', isFilm: !picture && film !== undefined };
}

export function PostCover({ attachments, class: className }: { attachments: readonly Attachment[]; class: string }) {
  const { address, isFilm } = coverOf(attachments);
  if (!address) return null;
  return (
    <span class={`relative grid shrink-0 place-items-center ${className}`}>
      <NetworkImageView address={address} class="absolute! inset-0 rounded-chip" />
      {isFilm && <Picture name="assets/ugc/ic_topic_top_post_play.webp" class="relative size-6 text-white" />}
    </span>
  );
}
