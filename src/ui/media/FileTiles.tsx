import type { Signal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '../pictures/Picture';
import { isVideo } from './mediaPicker';
import { pickMedia } from './pickMedia';
import { viewFile } from './viewFile';

interface FileTilesProps {
  files: Signal<readonly File[]>;
  max: number;
  /** Whether a video may be chosen in place of pictures */
  videos?: boolean;
}

/** Lets the person add files to those that are chosen: pictures, or one video. */
export async function addFiles({ files, max, videos = false }: FileTilesProps): Promise<void> {
  const free = max - files.value.length;
  if (free < 1 || files.value.some(isVideo)) return;
  const picked = await pickMedia({ max: free, videos: videos && !files.value.length });
  if (picked) files.value = [...files.value, ...picked];
}

/** The files that will go with a text, each to be taken away again, and a way to add more: in lines of three, or in one line. */
export function FileTiles({ line, ...chosen }: FileTilesProps & { line?: boolean }) {
  const { files, max } = chosen;
  const hasVideo = files.value.some(isVideo);
  return (
    <ul class={line ? 'scrollbar-none flex gap-2 overflow-x-auto *:size-24 *:shrink-0' : 'grid grid-cols-3 gap-2'}>
      {files.value.map((file) => (
        <li key={`${file.name}${file.lastModified}`} class="relative aspect-square">
          <Thumbnail file={file} onTap={() => void viewFile(file, files.value, (each) => without(files, each))} />
          <button
            type="button"
            aria-label={lookupMessage('control_remove')}
            class="touch-target absolute end-1 top-1"
            onClick={() => without(files, file)}
          >
            <Picture name="assets/my/ico_Photoalbum_delete.webp" class="size-5" />
          </button>
        </li>
      ))}
      {files.value.length < max && !hasVideo && (
        <li class="aspect-square">
          <button
            type="button"
            aria-label={lookupMessage('game_card_add_photo')}
            class="pressable grid size-full place-items-center rounded-card-small bg-fill"
            onClick={() => void addFiles(chosen)}
          >
            <Picture name="assets/ugc/ico_photo_add.webp" class="size-8 text-ink-faint" />
          </button>
        </li>
      )}
    </ul>
  );
}

const without = (files: Signal<readonly File[]>, file: File) => {
  files.value = files.value.filter((other) => other !== file);
};

function Thumbnail({ file, onTap }: { file: File; onTap: () => void }) {
  const address = useMemo(() => URL.createObjectURL(file), [file]);
  useEffect(() => () => URL.revokeObjectURL(address), [address]);
  const look = 'size-full rounded-card-small bg-fill object-cover';
  return (
    <button type="button" aria-label={lookupMessage('asset_picker_preview')} class="size-full" onClick={onTap}>
      {isVideo(file) ? <video src={address} muted class={look} /> : <img src={address} alt="" class={look} />}
    </button>
  );
}
