import { lookupMessage } from '#l10n';
import { showActionSheet } from '#ui/overlay';
import { openPictureViewer } from './openPictureViewer';
import { savePicture } from './savePicture';

/** Shows one address, or a JSON list of them, on the whole screen. A picture that is held can be saved. */
export function showPictures(list = '', start = 0): Promise<unknown> {
  const addresses: string[] = list.startsWith('[') ? JSON.parse(list) : [list];
  return openPictureViewer(addresses, {
    start,
    onHold: (index) => void showActionSheet([{ label: lookupMessage('save_image'), action: () => savePicture(addresses[index]!) }]),
  });
}
