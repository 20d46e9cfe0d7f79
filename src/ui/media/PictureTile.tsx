import { useEffect, useMemo } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { Picture } from '../pictures/Picture';
import { isVideo } from './mediaPicker';

interface PictureTileProps {
  /** A picture or film of this device, or the address of one that is stored */
  picture: File | string;
  onTap: () => void;
  /** Without it, the picture can't be taken away now. */
  onRemove?: () => void;
  /** It is on its way. */
  busy?: boolean;
}

/** A chosen picture, or film, in a square: a tap shows it in full, and its cross takes it away. */
export function PictureTile({ picture, onTap, onRemove, busy }: PictureTileProps) {
  const address = useMemo(() => (typeof picture === 'string' ? picture : URL.createObjectURL(picture)), [picture]);
  useEffect(() => () => URL.revokeObjectURL(address), [address]);
  const look = 'size-full rounded-card-small bg-fill object-cover';
  return (
    <>
      <button type="button" aria-label={lookupMessage('asset_picker_preview')} class="size-full" onClick={onTap}>
        {typeof picture !== 'string' && isVideo(picture) ? (
          <video src={address} muted class={look} />
        ) : (
          <img src={address} alt="" class={look} />
        )}
      </button>
      {busy && (
        <span class="absolute inset-0 grid place-items-center rounded-card-small bg-black/30 text-white">
          <LoadingMark size={24} />
        </span>
      )}
      {onRemove && (
        <button type="button" aria-label={lookupMessage('control_remove')} class="touch-target absolute end-1 top-1" onClick={onRemove}>
          <Picture name="assets/my/ico_Photoalbum_delete.webp" class="size-5" />
        </button>
      )}
    </>
  );
}

/** The place of the next picture. */
export const AddTile = ({ onTap }: { onTap: () => void }) => (
  <button
    type="button"
    aria-label={lookupMessage('game_card_add_photo')}
    class="pressable grid size-full place-items-center rounded-card-small bg-fill"
    onClick={onTap}
  >
    <Picture name="assets/ugc/ico_photo_add.webp" class="size-8 text-ink-faint" />
  </button>
);
