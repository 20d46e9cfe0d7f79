import type { Song } from '#server/room/media/studio/score';
import { arabic } from './ar';
import { english } from './en';
import { spanish } from './es';
import { hindi } from './hi';
import { indonesian } from './id';
import { portuguese } from './pt';
import { russian } from './ru';
import { filipino } from './tl';
import { turkish } from './tr';
import { vietnamese } from './vi';
import { chinese } from './zh';

/**
 * Songs that everybody knows and that belong to nobody: whoever wrote their tunes and given words has long been dead, or was
 * never known. People find a song again by its place: new ones go to the end of a language, new languages to the end here.
 */
export const oldSongs: readonly (readonly Song[])[] = [
  english,
  indonesian,
  spanish,
  portuguese,
  turkish,
  russian,
  arabic,
  hindi,
  vietnamese,
  chinese,
  filipino,
];
