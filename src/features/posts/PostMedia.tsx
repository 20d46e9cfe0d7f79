/*
 * Sorts a post's attachments by the case of their content: audio comes first, each as a voice
 * note, then the pictures, or a film if there is no picture. An attachment of another case shows
 * nothing. Pictures go on as one ordered set, of which the grid may show only the first few. A tap
 * hands the viewer the addresses of the whole set with the index tapped, so those left out of the
 * grid can still be reached there.
 */
import { lookupMessage } from '#l10n';
import type { Attachment, Image } from '#proto/ugc/attachment_pb';
import { openPictureViewer, type ViewerOptions } from '#ui/media/openPictureViewer';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { fitSingleMedia } from './mediaSize';
import { PostVideo } from './PostVideo';
import { VoiceNote } from './VoiceNote';

interface PostMediaProps {
  attachments: readonly Attachment[];
  /** How many pictures are shown; the last one tells how many follow. All, unless told otherwise. */
  most?: number | undefined;
  /** Stays with the pictures, or the film, on the whole screen. */
  caption?: ViewerOptions['caption'];
}

/** What a post says and shows: a voice note, then its pictures or its video. */
export function PostMedia({ attachments, most, caption }: PostMediaProps) {
  // The empty array drops what is no picture, so later indexes count pictures and not attachments.
  const pictures = attachments.flatMap(({ mimeType, content }) =>
    content.case === 'image' ? { image: content.value, isMoving: mimeType.endsWith('gif') } : [],
  );
  // Takes the first video only. The empty object lets the destructuring pass when there is none,
  // which leaves film undefined.
  const { content: film } = attachments.find(({ content }) => content.case === 'video') ?? {};
  return (
    <>
      {attachments.map(
        ({ content }) =>
          content.case === 'audio' && (
            <div key={content.value.url} class="mb-2">
              <VoiceNote address={content.value.url} seconds={content.value.durationSec} />
            </div>
          ),
      )}
      {pictures.length > 0 && <Pictures pictures={pictures} most={most ?? pictures.length} caption={caption} />}
      {!pictures.length && film?.case === 'video' && <PostVideo video={film.value} caption={caption} />}
    </>
  );
}

interface PostPicture {
  image: Image;
  isMoving: boolean;
}

interface PicturesProps extends Pick<PostMediaProps, 'caption'> {
  pictures: readonly PostPicture[];
  most: number;
}

function Pictures({ pictures, most, caption }: PicturesProps) {
  const addresses = pictures.map(({ image }) => image.url);
  const isAlone = pictures.length === 1;
  const shown = pictures.slice(0, most);
  // With 9 pictures and most = 4, shown holds 4 and hidden is 5, so the fourth tile carries "+5".
  const hidden = pictures.length - shown.length;
  // Of exactly four tiles the third is sent to the first column, which makes two rows of two in a
  // grid of three columns.
  const tiles = shown.map(({ image, isMoving }, index) => (
    <button
      key={image.url}
      type="button"
      aria-label={`${lookupMessage('my_photo')} ${index + 1} / ${addresses.length}`}
      class={`relative block overflow-hidden rounded-chip bg-fill ${isAlone ? '' : 'aspect-square'} ${shown.length === 4 && index === 2 ? 'col-start-1' : ''}`}
      style={isAlone ? fitSingleMedia(image) : undefined}
      onClick={(event) => void openPictureViewer(addresses, { start: index, from: event.currentTarget, caption })}
    >
      <NetworkImageView
        address={(isAlone && image.thumbnailUrlMiddle) || image.thumbnailUrlSmall || image.url}
        class="size-full object-cover"
        failed={<Picture name="assets/default/ico_failed_picture.webp" class="size-8 text-ink-faint" />}
      />
      {isMoving && <Picture name="assets/ugc/label_gif.webp" class="absolute end-0 bottom-0 h-4.5 w-8" />}
      {hidden > 0 && index === shown.length - 1 && (
        <span class="absolute inset-0 grid place-items-center bg-black/20 font-semibold text-white text-xl" dir="ltr">
          +{hidden}
        </span>
      )}
    </button>
  ));
  return <div class={`mb-2 ${isAlone ? '' : 'grid grid-cols-3 gap-1'}`}>{tiles}</div>;
}
