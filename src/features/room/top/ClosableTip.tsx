import { lookupMessage } from '#l10n';
import { CompactIconButton } from '#ui/CompactIconButton';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

interface ClosableTipProps {
  text: string;
  /** The ground, and the colour of the text on it */
  class: string;
  closePicture: PictureName;
  onClose: () => void;
}

/** Hangs below something at the end of a row and points at it. */
export const ClosableTip = ({ text, class: className, closePicture, onClose }: ClosableTipProps) => (
  <p
    role="status"
    class={`absolute inset-e-0 top-full z-10 mt-2 flex w-max max-w-[calc(100cqw-32px)] items-center gap-2 rounded-chip py-2 ps-3 pe-2 text-xs before:absolute before:inset-e-6 before:-top-1 before:size-2 before:rotate-45 before:bg-inherit ${className}`}
  >
    <span class="line-clamp-2">{text}</span>
    <CompactIconButton label={lookupMessage('cancel')} onPress={onClose}>
      <Picture name={closePicture} class="size-3" />
    </CompactIconButton>
  </p>
);
