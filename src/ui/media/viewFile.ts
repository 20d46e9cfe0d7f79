import { isVideo } from './mediaPicker';
import { openPictureViewer } from './openPictureViewer';
import { openVideoViewer } from './openVideoViewer';

/** Shows a file of this device on the whole screen: a film, or a picture among those beside it. `onRemove` lets them be taken away there. */
export async function viewFile(file: File, files: readonly File[], onRemove?: (file: File) => void): Promise<void> {
  const shown = isVideo(file) ? [file] : files.filter((one) => !isVideo(one));
  const addresses = shown.map((one) => URL.createObjectURL(one));
  const remove = onRemove && ((index: number) => onRemove(shown[index]!));
  if (isVideo(file)) await openVideoViewer({ url: addresses[0]!, onRemove: remove && (() => remove(0)) });
  else await openPictureViewer(addresses, { start: shown.indexOf(file), onRemove: remove });
  for (const address of addresses) URL.revokeObjectURL(address);
}
