import { openPictureViewer } from './openPictureViewer';

/** Shows one address, or a JSON list of them, on the whole screen. */
export const showPictures = (list = '', start = 0): Promise<unknown> =>
  openPictureViewer(list.startsWith('[') ? JSON.parse(list) : [list], { start });
