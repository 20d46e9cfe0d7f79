/*
 * Keeps the chosen picture as a File in a signal owned by the caller, which can therefore read it
 * later. From that file comes an object URL for the preview, released again when the picture
 * changes or the component goes. Choosing runs through picking and framing, and only a finished
 * result reaches the signal.
 */
import { type Signal, useComputed } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { framePicture } from '#ui/media/framePicture';
import { openPictureViewer } from '#ui/media/openPictureViewer';
import { pickMedia } from '#ui/media/pickMedia';
import { Picture } from '#ui/pictures/Picture';

const LARGEST_SIDE = 1080;

interface PictureChoiceProps {
  picture: Signal<File | undefined>;
  /** What is there until another picture is chosen, and where it can be had in large */
  children?: ComponentChildren;
  /**
   * Address of the current picture in full size, used for the viewer until a file is chosen.
   */
  large?: string;
  /** Whoever may not change it only looks. */
  mayChange?: boolean;
}

/** A group's picture: a tap shows it in large, the mark in its corner leads to another one. */
export function PictureChoice({ picture, children, large = '', mayChange = true }: PictureChoiceProps) {
  // Computed, so that a new object URL is made only when the file changes and not on each render.
  const address = useComputed(() => (picture.value ? URL.createObjectURL(picture.value) : ''));
  useEffect(() => {
    // Held in a constant because the cleanup runs after address.value has moved on; it has to
    // release the old URL, not the new one. Revoking the empty string does nothing.
    const shown = address.value;
    return () => URL.revokeObjectURL(shown);
  }, [address.value]);
  async function choose() {
    // Leaving the picker gives no file; then framing is skipped and the former picture stays, as
    // it does when framing gives nothing.
    const [file] = (await pickMedia({ max: 1 })) ?? [];
    const square = file && (await framePicture(file, LARGEST_SIDE));
    if (square) picture.value = new File([square], 'group.jpg', { type: square.type });
  }
  // A newly chosen picture wins over the existing one.
  const shown = address.value || large;
  return (
    <div class="relative mx-auto size-20 shrink-0">
      <button
        type="button"
        aria-label={lookupMessage('word_photo')}
        class="pressable size-full"
        onClick={({ currentTarget }) => void (shown ? openPictureViewer([shown], { from: currentTarget }) : choose())}
      >
        {address.value ? (
          <img src={address.value} alt="" class="size-full rounded-card object-cover" />
        ) : (
          (children ?? <Picture name="assets/group/img_60_my-group.webp" class="size-full" />)
        )}
      </button>
      {mayChange && (
        <button
          type="button"
          aria-label={lookupMessage('my_photo')}
          class="pressable touch-target absolute! -inset-e-1 -bottom-1 grid size-7 place-items-center rounded-full bg-deep text-white ring-2 ring-fill"
          onClick={() => void choose()}
        >
          <Picture name="assets/group/ic_24_profile_eidt.webp" class="size-4" />
        </button>
      )}
    </div>
  );
}
