/** Whether the browser can take a picture of what another app or window shows. Phones can't. */
export const canPhotographScreens = (view: Window = window): boolean => Boolean(view.navigator.mediaDevices?.getDisplayMedia);

/** One picture of what a camera sees, or a screen shows. */
export async function photographFilm(stream: MediaStream, page = document): Promise<File> {
  const film = Object.assign(page.createElement('video'), { srcObject: stream, muted: true, playsInline: true });
  await film.play();
  const canvas = new OffscreenCanvas(film.videoWidth, film.videoHeight);
  canvas.getContext('2d')!.drawImage(film, 0, 0);
  const type = 'image/jpeg';
  return new File([await canvas.convertToBlob({ type, quality: 0.9 })], 'picture.jpg', { type });
}

/**
 * Lets the person choose a window or screen, and takes one picture of it. Nothing when they think better of it. `view` is
 * the window that was tapped: only that one may ask.
 */
export async function photographScreen(view: Window): Promise<File | undefined> {
  let stream: MediaStream;
  try {
    stream = await view.navigator.mediaDevices.getDisplayMedia({ video: true });
  } catch (error) {
    if (error instanceof Error && error.name === 'NotAllowedError') return undefined;
    throw error;
  }
  try {
    return await photographFilm(stream, view.document);
  } finally {
    for (const track of stream.getTracks()) track.stop();
  }
}
