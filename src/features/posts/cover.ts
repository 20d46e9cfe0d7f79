import type { Attachment } from '#proto/ugc/attachment_pb';

interface Cover {
  /** Where it is; empty for a film of which there is no picture */
  readonly address: string;
  /** The same picture, small */
  readonly small: string;
  readonly isFilm: boolean;
}

/** The picture that stands for a post: its first, or one of its film. */
export function coverOf(attachments: readonly Attachment[]): Cover | undefined {
  for (const { content } of attachments) {
    if (content.case === 'image') {
      const { url: address, thumbnailUrlSmall } = content.value;
      return { address, small: thumbnailUrlSmall || address, isFilm: false };
    }
    if (content.case === 'video') {
      const { thumbnailUrl: address } = content.value;
      return { address, small: address, isFilm: true };
    }
  }
  return undefined;
}
