/*
 * Ties the handlers of pictures and effects to their address prefixes.
 */
import type { Area } from '#server/base/service';
import { serveEffects } from './effects';
import { servePictures } from './pictures';

export const pictures: Area = { addresses: { '/pictures/': () => servePictures, '/effects/': () => serveEffects } };
