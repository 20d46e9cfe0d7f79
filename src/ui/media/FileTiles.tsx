import type { Signal } from '@preact/signals';
import { showToast } from '../overlay';
import { isVideo, refusalText } from './mediaPicker';
import { AddTile, PictureTile } from './PictureTile';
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
  const isFull = files.value.length >= max || files.value.some(isVideo);
  if (isFull) return showToast(refusalText(files.value.some(isVideo) ? 'mixed' : 'count', { max, videos }));
  const picked = await pickMedia({ max, videos, beside: files.value });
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
          <PictureTile
            picture={file}
            onTap={() => void viewFile(file, files.value, { onRemove: (each) => without(files, each) })}
            onRemove={() => without(files, file)}
          />
        </li>
      ))}
      {files.value.length < max && !hasVideo && (
        <li class="aspect-square">
          <AddTile onTap={() => void addFiles(chosen)} />
        </li>
      )}
    </ul>
  );
}

const without = (files: Signal<readonly File[]>, file: File) => {
  files.value = files.value.filter((other) => other !== file);
};
