import { uploadFile } from '#core/files/upload';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';

export const PHOTOS = 5;
const EVERY_MS = 1000;

interface Check {
  photograph(): Promise<File>;
  /** Told after each second how many have passed */
  onTick(taken: number): void;
  signal: AbortSignal;
}

/** Takes five photos, one a second, without any tap. One that can't be taken is left out. */
export async function takePhotos({ photograph, onTick, signal }: Check): Promise<readonly File[]> {
  const photos: File[] = [];
  for (let taken = 1; taken <= PHOTOS; taken++) {
    await new Promise((resolve) => setTimeout(resolve, EVERY_MS));
    if (signal.aborted) return [];
    try {
      photos.push(await photograph());
    } catch (error) {
      logWarn('camera_check', 'a photo could not be taken', error);
    }
    onTick(taken);
  }
  return photos;
}

/** Sends the photos that arrive as proof, and gives the address of the last one. Fails when none does, or the service says no. */
export async function sendProof(photos: readonly File[]): Promise<string> {
  const uploads = await Promise.allSettled(photos.map((photo) => uploadFile(photo)));
  const realInfo = uploads.flatMap((upload) => (upload.status === 'fulfilled' ? upload.value.downloadUrl : []));
  const last = realInfo.at(-1);
  if (!last) throw new Error('all files upload failed');
  await unaryCall(Anchor.method.uploadAgentOwnerRealInfoApi, { realInfo });
  return last;
}
