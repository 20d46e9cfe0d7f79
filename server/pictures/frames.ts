import { drawPixels } from '#ui/pictures/plugin/pixels';

/** What stands before the picture itself in a WebP file without transparency. */
const WEBP_HEADER = 20;

/** A drawing as a picture of a film. A lossy WebP picture is a key frame of VP8, which browsers play. */
export const keyFrameOf = async (svg: string, quality: number): Promise<Uint8Array> =>
  (await drawPixels({ svg, quality })).subarray(WEBP_HEADER);
