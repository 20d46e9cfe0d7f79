import { type Signal, useComputed } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { framePicture } from '#ui/media/framePicture';
import { pickMedia } from '#ui/media/pickMedia';
import { Picture } from '#ui/pictures/Picture';

const LARGEST_SIDE = 1080;

interface PictureChoiceProps {
  picture: Signal<File | undefined>;
  /** What is there until another picture is chosen */
  children?: ComponentChildren;
}

/** A group's picture, to be tapped for another one. */
export function PictureChoice({ picture, children }: PictureChoiceProps) {
  const address = useComputed(() => (picture.value ? URL.createObjectURL(picture.value) : ''));
  useEffect(() => {
    const shown = address.value;
    return () => URL.revokeObjectURL(shown);
  }, [address.value]);
  async function choose() {
    const [file] = (await pickMedia({ max: 1 })) ?? [];
    const square = file && (await framePicture(file, LARGEST_SIDE));
    if (square) picture.value = new File([square], 'group.jpg', { type: square.type });
  }
  return (
    <button
      type="button"
      aria-label={lookupMessage('my_photo')}
      class="pressable relative mx-auto size-20 shrink-0"
      onClick={() => void choose()}
    >
      {address.value ? (
        <img src={address.value} alt="" class="size-full rounded-card object-cover" />
      ) : (
        (children ?? <Picture name="assets/group/img_60_my-group.webp" class="size-full" />)
      )}
      <span class="absolute -inset-e-1 -bottom-1 grid size-7 place-items-center rounded-full bg-deep text-white ring-2 ring-fill">
        <Picture name="assets/group/ic_24_profile_eidt.webp" class="size-4" />
      </span>
    </button>
  );
}
