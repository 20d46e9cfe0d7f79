/*
 * Offers the picker five painted squares as soon as the module loads, two more than its max of
 * three, so the limit matters before anybody picks a file.
 */
import { signal } from '@preact/signals';
import { MediaPickerGrid } from '#ui/media/MediaPickerGrid';
import { createMediaPicker } from '#ui/media/mediaPicker';
import { Specimen } from './Specimen';

const picker = createMediaPicker({ max: 3, videos: true });
const refusal = signal('');

function paint(hue: number) {
  const svg = document.createElement('canvas');
  // Comes before the drawing, because setting the size wipes a canvas.
  svg.width = svg.height = 80;
  const pen = svg.getContext('2d')!;
  pen.fillStyle = `hsl(${hue} 70% 60%)`;
  pen.fillRect(0, 0, 80, 80);
  return new Promise<File>((resolve) => svg.toBlob((blob) => resolve(new File([blob!], `${hue}.png`, { type: 'image/png' }))));
}
// Promise.all keeps the order of the hues, whichever blob is ready first.
Promise.all([20, 80, 160, 220, 300].map(paint)).then((files) => picker.add(files));

export function Media() {
  return (
    <Specimen name="MediaPickerGrid, three at most" class="grid gap-2">
      <MediaPickerGrid
        picker={picker}
        onRefusal={(reason) => {
          refusal.value = reason;
        }}
      />
      <p class="text-danger text-xs">{refusal}</p>
    </Specimen>
  );
}
