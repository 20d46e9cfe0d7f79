import type common from './table/common.json';
import type tab from './table/tab.json';

/** Every picture that the app can draw. */
export type PictureName = `assets/common/${keyof typeof common}` | `assets/tab/${keyof typeof tab}`;
