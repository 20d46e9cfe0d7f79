import type { Signal } from '@preact/signals';
import { showToast } from '../overlay';
import { isVideo, type MediaRules, refusalText } from './mediaPicker';
import { AddTile, PictureTile } from './PictureTile';
import { pickMedia } from './pickMedia';
import { viewFile } from './viewFile';

interface FileTilesProps extends Pick<MediaRules, 'max' | 'videos' | 'videoMegabytes'> {
  files: Signal<readonly File[]>;
}

/** A film that nothing may stand beside */
const isAlone = ({ files, videos }: FileTilesProps) => videos !== 'beside' && files.value.some(isVideo);

/** The device gives the same file anew each time that it is picked. */
const keyOf = ({ name, size, lastModified }: File) => `${name} ${size} ${lastModified}`;

/** Lets the person add files to those that are chosen. */
export async function addFiles(chosen: FileTilesProps): Promise<void> {
  const { files, ...rules } = chosen;
  if (isAlone(chosen)) return showToast(refusalText('mixed', rules));
  if (files.value.length >= rules.max) return showToast(refusalText('count', rules));
  const picked = await pickMedia({ ...rules, beside: files.value });
  const known = new Set(files.value.map(keyOf));
  if (picked) files.value = [...files.value, ...picked.filter((file) => !known.has(keyOf(file)))];
}

/** The files that will go with a text, each to be taken away again, and a way to add more: in lines of three, or in one line. */
export function FileTiles({ line, ...chosen }: FileTilesProps & { line?: boolean }) {
  const { files, max } = chosen;
  return (
    <ul class={line ? 'scrollbar-none flex gap-2 overflow-x-auto *:size-24 *:shrink-0' : 'grid grid-cols-3 gap-2'}>
      {files.value.map((file) => (
        <li key={keyOf(file)} class="relative aspect-square">
          <PictureTile
            picture={file}
            onTap={() => void viewFile(file, files.value, { onRemove: (each) => without(files, each) })}
            onRemove={() => without(files, file)}
          />
        </li>
      ))}
      {files.value.length < max && !isAlone(chosen) && (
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
