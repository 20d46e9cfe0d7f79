/** Where the cover is taken from: the very first picture of a film is often black. */
const COVER_SECOND = 0.1;
const LONGEST_SIDE = 720;

/** A film's length and size, and a picture from its beginning. Fails for a film that this browser can't show. */
export async function readVideo(film: Blob): Promise<{ cover: Blob; seconds: number; width: number; height: number }> {
  const video = document.createElement('video');
  const address = URL.createObjectURL(film);
  const next = (event: 'loadedmetadata' | 'seeked') =>
    new Promise<void>((resolve, reject) => {
      video.addEventListener(event, () => resolve(), { once: true });
      video.addEventListener('error', () => reject(new Error(video.error?.message || 'this film can not be read')), { once: true });
    });
  try {
    Object.assign(video, { muted: true, playsInline: true, preload: 'auto', src: address });
    await next('loadedmetadata');
    const seeked = next('seeked');
    video.currentTime = COVER_SECOND;
    await seeked;
    const scale = Math.min(1, LONGEST_SIDE / Math.max(video.videoWidth, video.videoHeight));
    const canvas = new OffscreenCanvas(Math.round(video.videoWidth * scale), Math.round(video.videoHeight * scale));
    canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height);
    const cover = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.8 });
    const seconds = Number.isFinite(video.duration) ? Math.round(video.duration) : 0;
    return { cover, seconds, width: video.videoWidth, height: video.videoHeight };
  } finally {
    URL.revokeObjectURL(address);
  }
}
