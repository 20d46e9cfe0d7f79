import type { Attachment, Image } from '#proto/ugc/attachment_pb';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { PostVideo } from './PostVideo';
import { VoiceNote } from './VoiceNote';

/** What a post shows and says: its pictures as a grid or its video, and a voice note. */
export function PostMedia({ attachments }: { attachments: readonly Attachment[] }) {
  const images = attachments.flatMap(({ content }) => (content.case === 'image' ? content.value : []));
  return (
    <>
      {attachments.map(({ content }) => {
        if (content.case === 'audio')
          return <VoiceNote key={content.value.url} address={content.value.url} seconds={content.value.durationSec} />;
        return content.case === 'video' && <PostVideo key={content.value.url} video={content.value} />;
      })}
      <Pictures images={images} />
    </>
  );
}

function Pictures({ images }: { images: readonly Image[] }) {
  if (!images.length) return null;
  const addresses = images.map(({ url }) => url);
  if (images.length === 1)
    return <Tile image={images[0]!} addresses={addresses} index={0} class="mt-2 w-3/5" ratio={ratioOf(images[0]!)} />;
  const columns = images.length === 2 || images.length === 4 ? 'grid-cols-2 w-2/3' : 'grid-cols-3';
  return (
    <div class={`mt-2 grid gap-1 ${columns}`}>
      {images.map((image, index) => (
        <Tile key={image.url} image={image} addresses={addresses} index={index} ratio={1} />
      ))}
    </div>
  );
}

const ratioOf = ({ width, height }: Image) => (width && height ? Math.min(Math.max(width / height, 0.6), 1.8) : 1);

interface TileProps {
  image: Image;
  addresses: readonly string[];
  index: number;
  ratio: number;
  class?: string;
}

function Tile({ image, addresses, index, ratio, class: className = '' }: TileProps) {
  return (
    <button
      type="button"
      aria-label={`${index + 1} / ${addresses.length}`}
      class={`block overflow-hidden rounded-chip bg-fill ${className}`}
      style={{ aspectRatio: ratio }}
      onClick={(event) => void openPictureViewer(addresses, { start: index, from: event.currentTarget })}
    >
      <NetworkImageView address={image.thumbnailUrlMiddle || image.url} class="size-full object-cover" />
    </button>
  );
}
