import type { Signal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '../pictures/Picture';
import { pickMedia } from './pickMedia';

interface FileTilesProps {
  files: Signal<readonly File[]>;
  max: number;
  /** Whether a video may be chosen in place of pictures */
  videos?: boolean;
}

/** The files that will go with a text, each to be taken away again, and a way to add more. */
export function FileTiles({ files, max, videos = false }: FileTilesProps) {
  const hasVideo = files.value.some(isVideo);
  async function add() {
    const picked = await pickMedia({ max: max - files.value.length, videos: videos && !files.value.length });
    if (picked) files.value = [...files.value, ...picked];
  }
  return (
    <ul class="grid grid-cols-3 gap-2">
      {files.value.map((file) => (
        <li key={`${file.name}${file.lastModified}`} class="relative aspect-square">
          <Thumbnail file={file} />
          <button
            type="button"
            aria-label={lookupMessage('control_remove')}
            class="touch-target absolute end-1 top-1"
            onClick={() => {
              files.value = files.value.filter((other) => other !== file);
            }}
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
            onClick={() => void add()}
          >
            <Picture name="assets/ugc/ico_photo_add.webp" class="size-8 text-ink-faint" />
          </button>
        </li>
      )}
    </ul>
  );
}

const isVideo = (file: File) => file.type.startsWith('video/');

function Thumbnail({ file }: { file: File }) {
  const address = useMemo(() => URL.createObjectURL(file), [file]);
  useEffect(() => () => URL.revokeObjectURL(address), [address]);
  const look = 'size-full rounded-card-small bg-fill object-cover';
  return isVideo(file) ? <video src={address} muted class={look} /> : <img src={address} alt="" class={look} />;
}
