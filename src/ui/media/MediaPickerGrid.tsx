/*
 * Shows the files of a MediaPicker as tiles and passes what the person does on to it. The picker
 * owns both lists, the files and the chosen ones, as signals, so the grid draws itself anew when
 * they change. A tap toggles a file, holding it opens the full view, and the first tile brings in
 * more from the device. The picker answers a refusal with a reason, which is turned into text and
 * handed to onRefusal.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { clockText } from '#core/clock';
import { lookupMessage } from '#l10n';
import { useLongPress } from '#ui/press/longPress';
import { Picture } from '../pictures/Picture';
import { acceptedTypes, isVideo, type MediaPicker, type MediaRefusal, refusalText } from './mediaPicker';
import { viewFile } from './viewFile';

interface MediaPickerGridProps {
  picker: MediaPicker;
  /** Told why something can't be chosen. */
  onRefusal: (reason: string) => void;
  /** Told when the person has looked at one on the whole screen and confirms there: it is among the chosen now. */
  onConfirm?: () => void;
}

/** The files at hand in four columns, with the order of those that are chosen, and a way to bring more. */
export function MediaPickerGrid({ picker, onRefusal, onConfirm }: MediaPickerGridProps) {
  // Without a reason nothing was refused, and onRefusal isn't called.
  const tell = (reason: MediaRefusal | undefined) => reason && onRefusal(refusalText(reason, picker.rules));
  function confirm(file: File) {
    // Uses choose and not toggle: a file that is chosen already stays so, where toggle would take
    // it back just as the person confirms it.
    const reason = picker.choose(file);
    if (reason) tell(reason);
    else onConfirm?.();
  }
  // The input is hidden from sight but not from the keyboard, so the label around it shows the
  // focus. A tile's place is its index among the chosen plus one: with two chosen the second shows
  // 2, and it becomes 1 when the first is taken back.
  return (
    <div class="grid grid-cols-4 gap-[1.5px]">
      <label class="pressable relative grid aspect-square place-items-center bg-fill text-ink-quiet outline-2 outline-transparent -outline-offset-2 focus-within:outline-link">
        <Picture name="assets/common/ic_photo_add.webp" label={lookupMessage('my_photo')} class="size-8" />
        <input
          type="file"
          multiple={picker.rules.max > 1}
          accept={acceptedTypes(picker.rules)}
          class="sr-only"
          onChange={(event) => {
            // Copied into an array first, since clearing the input below also empties its file
            // list. Refused files get a tile all the same: the picker takes in everything and
            // answers with the first reason only.
            tell(picker.add([...(event.currentTarget.files ?? [])]));
            // So that the same file can be taken again
            event.currentTarget.value = '';
          }}
        />
      </label>
      {picker.files.value.map((file, i) => (
        <Tile
          key={i}
          file={file}
          place={picker.chosen.value.indexOf(file) + 1}
          onTap={() => tell(picker.toggle(file))}
          onHold={() => void viewFile(file, picker.files.value, { onConfirm: confirm })}
        />
      ))}
    </div>
  );
}

interface TileProps {
  file: File;
  /** Its number among the chosen; 0 when it isn't chosen */
  place: number;
  onTap: () => void;
  /** Held, it is shown in full. */
  onHold: () => void;
}

/**
 * One file with its preview, its number and a mark for films and GIFs. A place of 0 is drawn as an
 * empty ring, as "place || null" keeps the digit 0 from showing.
 */
function Tile({ file, place, onTap, onHold }: TileProps) {
  const press = useLongPress(onHold, onTap);
  // Made once for the life of the tile. Tiles are keyed by index, so this relies on the picker
  // adding files only at the end: a tile then keeps the same file.
  const [address] = useState(() => URL.createObjectURL(file));
  // The browser holds on to the file for as long as the address exists, so it is given back when
  // the tile goes.
  useEffect(() => () => URL.revokeObjectURL(address), [address]);
  // Stays undefined for pictures, and for a film until its metadata has loaded, so the duration
  // appears only then.
  const seconds = useSignal<number | undefined>(undefined);
  // Swaps the preview for a message when the browser can't show the file. The press handlers sit
  // on the button, so the tile can still be chosen.
  const failed = useSignal(false);
  const fail = () => {
    failed.value = true;
  };

  return (
    <button
      type="button"
      aria-pressed={place > 0}
      aria-label={file.name}
      class="relative aspect-square overflow-hidden bg-fill text-white -outline-offset-2"
      {...press}
    >
      {failed.value ? (
        <span class="p-1 text-2xs text-ink-quiet">{lookupMessage('asset_picker_loadFailed')}</span>
      ) : isVideo(file) ? (
        <video
          src={address}
          muted
          playsInline
          preload="metadata"
          class="size-full object-cover"
          onLoadedMetadata={(event) => {
            seconds.value = event.currentTarget.duration;
          }}
          onError={fail}
        />
      ) : (
        <img src={address} alt="" class="size-full object-cover" onError={fail} />
      )}
      <span class={`absolute inset-0 transition-colors duration-300 ${place ? 'bg-accent/30' : 'bg-black/10'}`} />
      {(seconds.value !== undefined || file.type === 'image/gif') && (
        <span class="absolute inset-x-0 bottom-0 bg-linear-to-t from-black/60 px-1.5 py-1 text-start font-semibold text-2xs">
          {seconds.value === undefined ? lookupMessage('asset_picker_gifIndicator') : clockText(seconds.value)}
        </span>
      )}
      <span
        class={`absolute end-1.5 top-1.5 grid size-6 place-items-center rounded-full font-bold text-xs transition-colors duration-300 border-2 border-white ${place ? 'bg-accent text-on-accent' : ''}`}
      >
        {place || null}
      </span>
    </button>
  );
}
