import { openPictureViewer } from './openPictureViewer';

/** Shows one address, or a JSON list of them, on the whole screen. */
export async function showPictures(list = '', start = 0): Promise<void> {
  const addresses: string[] = list.startsWith('[') ? JSON.parse(list) : [list].filter(Boolean);
  if (addresses.length) await openPictureViewer(addresses, { start });
}
