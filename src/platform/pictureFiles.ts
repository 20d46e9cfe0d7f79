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
  return drawAnew(await createImageBitmap(picture), quality, size);
}

function drawAnew(bitmap: ImageBitmap, quality: number, size?: PictureSize): Promise<Blob> {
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

/** The picture with the app's mark in its lower corner, as PNG. */
export async function withWatermark(picture: Blob): Promise<Blob> {
  const [bitmap, mark] = await Promise.all([createImageBitmap(picture), fetch('/icon-192.png').then((icon) => icon.blob())]);
  const { width, height } = bitmap;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  bitmap.close();

  const side = Math.max(16, Math.round(Math.min(width, height) * 0.07));
  const [x, y] = [width - side * 4, height - side * 1.5];
  context.globalAlpha = 0.85;
  context.drawImage(await createImageBitmap(mark), x, y, side, side);
  context.font = `700 ${side * 0.7}px Poppins, sans-serif`;
  context.textBaseline = 'middle';
  context.fillStyle = '#ffffff';
  context.shadowColor = '#00000080';
  context.shadowBlur = side / 8;
  context.fillText('Vemo', x + side * 1.25, y + side / 2);
  return canvas.convertToBlob({ type: 'image/png' });
}
