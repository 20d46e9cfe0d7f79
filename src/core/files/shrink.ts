import { logInfo } from '#core/log';
import { ServiceError, StatusCode } from '#core/rpc';
import { compressPicture, type PictureSize, readPictureSize } from '#platform/pictureFiles';

const MEGABYTE = 1024 * 1024;
const GIF_LIMIT = 10 * MEGABYTE;

/** Counts the area, so that a long screenshot can still be read. */
const MOST_PIXELS = 4_000_000;
const QUALITY = 75;

export interface ShrinkOptions {
  /** Compresses also what is small enough. */
  force?: boolean;
}

/** What has to be done with a picture: nothing, or drawing it anew with this quality and, if it is too large, in this size. */
export function planShrink(
  { width, height }: PictureSize,
  bytes: number,
  { force = false }: ShrinkOptions = {},
): { quality: number; size?: PictureSize } | undefined {
  const scale = Math.sqrt(MOST_PIXELS / (width * height));
  const isSmall = bytes <= MEGABYTE && !force;
  if (scale >= 1) return isSmall ? undefined : { quality: QUALITY };
  return {
    quality: isSmall ? 100 : QUALITY,
    size: { width: Math.trunc(width * scale), height: Math.trunc(height * scale) },
  };
}

/** Redraws a picture that is larger than wanted, in bytes or along its longest side, as JPEG of this quality. */
export async function shrinkTo(picture: File, { bytes, side, quality }: { bytes: number; side: number; quality: number }): Promise<File> {
  const { width, height } = await readPictureSize(picture);
  const scale = Math.min(1, side / Math.max(width, height));
  if (scale === 1 && picture.size <= bytes) return picture;
  const smaller = await compressPicture(picture, quality, { width: Math.trunc(width * scale), height: Math.trunc(height * scale) });
  return new File([smaller], picture.name, { type: smaller.type });
}

/** Gives a picture that is fit to be sent: the same file, or a smaller copy. Fails with a text for the person. */
export async function shrinkIfNeeded(picture: File, options: ShrinkOptions = {}): Promise<File> {
  if (picture.type === 'image/gif') {
    if (picture.size < GIF_LIMIT) return picture;
    throw new ServiceError(StatusCode.refusedByApp, 'gif is too big', { reason: 'GIF_TOO_BIG' });
  }
  const size = await readPictureSize(picture).catch((cause) => {
    throw new ServiceError(StatusCode.refusedByApp, 'this is no picture', { reason: 'FILE_TYPE', cause });
  });
  const isForeign = !['image/jpeg', 'image/png', 'image/webp'].includes(picture.type);
  const plan = planShrink(size, picture.size, { ...options, force: options.force || isForeign });
  if (!plan) return picture;
  const smaller = await compressPicture(picture, plan.quality, plan.size);
  logInfo('image_util', `compressed ${picture.size} bytes, ${size.width} × ${size.height}, to ${smaller.size}`);
  return new File([smaller], picture.name.replace(/\.\w+$/, '.jpg'), { type: smaller.type });
}
