export interface PictureSize {
  width: number;
  height: number;
}

/** Fails for a file that this browser can't show. */
export async function readPictureSize(picture: Blob): Promise<PictureSize> {
  const bitmap = await createImageBitmap(picture);
  const { width, height } = bitmap;
  bitmap.close();
  return { width, height };
}

/** Draws a picture anew as JPEG, in another size if one is given. The quality goes from 0 to 100. */
export async function compressPicture(picture: Blob, quality: number, size?: PictureSize): Promise<Blob> {
  const bitmap = await createImageBitmap(picture);
  const canvas = document.createElement('canvas');
  canvas.width = size?.width ?? bitmap.width;
  canvas.height = size?.height ?? bitmap.height;
  const pen = canvas.getContext('2d')!;
  // JPEG knows no transparency and would make it black.
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return new Promise((resolve, reject) => {
    canvas.toBlob(
      (result) => (result ? resolve(result) : reject(new Error('the picture could not be drawn'))),
      'image/jpeg',
      quality / 100,
    );
  });
}
