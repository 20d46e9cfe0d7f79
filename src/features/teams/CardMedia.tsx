/*
 * Shows the picture or film of a card as a small square, or a button to add one where there is
 * none. A newly picked file goes before the media of the published post. Both open in a viewer and
 * can be removed there or on the square itself, but a new file is dropped from the card's signal,
 * while removing kept media is left to the parent.
 */
import { useEffect, useMemo } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import type { Attachment } from '#proto/ugc/attachment_pb';
import { isVideo } from '#ui/media/mediaPicker';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { openVideoViewer } from '#ui/media/openVideoViewer';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { OwnCard } from './ownCard';

interface CardMediaProps {
  card: OwnCard;
  kept: readonly Attachment[];
  onRemoveKept: () => void;
  onAdd: () => Promise<void>;
}

/** The picture or film of the card: the new one, the one that is up, or a place for one. */
export function CardMedia({ card: { file }, kept, onRemoveKept, onAdd }: CardMediaProps) {
  const chosen = file.value;
  // An object URL holds on to its file until it is revoked. So one is made per file rather than
  // per render, and the effect below revokes it when the file changes or the square goes away.
  const address = useMemo(() => chosen && URL.createObjectURL(chosen), [chosen]);
  useEffect(() => () => address && URL.revokeObjectURL(address), [address]);
  // Only the first image or film counts; voice and other attachments are passed over.
  const [present] = kept.flatMap(({ content }) => (content.case === 'image' || content.case === 'video' ? content : []));
  if (!chosen && !present) {
    return (
      <button
        type="button"
        aria-label={lookupMessage('game_card_add_photo')}
        class="pressable grid size-24 shrink-0 place-items-center rounded-card-small bg-white/10"
        onClick={() => void onAdd()}
      >
        <Picture name="assets/play_wall/ic_add.webp" class="size-7" />
      </button>
    );
  }
  function remove() {
    // Dropping a new file uncovers the kept media, if there is some. Removing once more then takes
    // that away as well.
    if (chosen) file.value = undefined;
    else onRemoveKept();
  }
  const isFilm = chosen ? isVideo(chosen) : present?.case === 'video';
  const url = address ?? present?.value.url ?? '';
  const view = () => (isFilm ? openVideoViewer({ url, onRemove: remove }) : openPictureViewer([url], { onRemove: remove }));
  // An image without a middle thumbnail falls back to its full address. A film has only its
  // thumbnail to offer here, as its own address is no picture.
  const small = present?.case === 'image' ? present.value.thumbnailUrlMiddle || present.value.url : present?.value.thumbnailUrl;
  return (
    <span class="relative size-24 shrink-0 overflow-hidden rounded-card-small bg-white/10">
      <button type="button" aria-label={lookupMessage('asset_picker_preview')} class="size-full" onClick={() => void view()}>
        {chosen && isFilm ? (
          <video src={address} muted class="size-full object-cover" />
        ) : (
          <NetworkImageView address={address ?? small ?? ''} class="size-full object-cover" />
        )}
        {isFilm && <Picture name="assets/play_wall/ic_video_play.webp" class="absolute inset-0 m-auto size-9" />}
      </button>
      <button type="button" aria-label={lookupMessage('control_remove')} class="touch-target absolute end-1 top-1" onClick={remove}>
        <Picture name="assets/my/ico_Photoalbum_delete.webp" class="size-5" />
      </button>
    </span>
  );
}
