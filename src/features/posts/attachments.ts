import { shrinkIfNeeded } from '#core/files/shrink';
import { sendFile, uploadFile } from '#core/files/upload';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { readPictureSize } from '#platform/pictureFiles';
import { readVideo } from '#platform/videoFiles';
import type { Attachment } from '#proto/ugc/attachment_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { isVideo } from '#ui/media/mediaPicker';

/** Something said for a post */
export interface VoiceClip {
  readonly clip: File;
  readonly seconds: number;
}

/**
 * Sends the pictures or the video of a post, and what is said in it, and gives them as the post's record names them.
 * `onProgress` hears how much of all that has left, from 0 to 1.
 */
export async function uploadAttachments(
  files: readonly File[],
  voice?: VoiceClip,
  onProgress?: (part: number) => void,
): Promise<{ attachments: Attachment[]; postId: bigint }> {
  const ready = await Promise.all(
    files.map(async (file) => {
      if (isVideo(file)) return { file, content: { case: 'video', value: await describeFilm(file) } } as const;
      const picture = await shrinkIfNeeded(file);
      return { file: picture, content: { case: 'image', value: await readPictureSize(picture) } } as const;
    }),
  );
  const said = voice ? [{ file: voice.clip, content: { case: 'audio', value: { durationSec: voice.seconds } } } as const] : [];
  const all = [...ready, ...said];
  const places = await unaryCall(Ugc.method.prepareAttachments, {
    attachments: all.map(({ file, content }) => ({ mimeType: file.type, content })),
  });
  if (places.attachments.length !== all.length) throw new Error(`${places.attachments.length} places for ${all.length} files`);
  const size = all.reduce((sum, { file }) => sum + file.size, 0);
  let sent = 0;
  for (const [index, { uploadUrl }] of places.attachments.entries()) {
    const { file } = all[index]!;
    await sendFile(file, uploadUrl, { onProgress: (done) => onProgress?.((sent + done) / size) });
    sent += file.size;
  }
  return { attachments: places.attachments.flatMap(({ attachment }) => attachment ?? []), postId: places.postId };
}

/** A film's size and a picture from its beginning. A post can do without: other browsers may read what this one can't. */
async function describeFilm(film: File) {
  try {
    const { cover, width, height } = await readVideo(film);
    const { downloadUrl: thumbnailUrl } = await uploadFile(new File([cover], 'cover.jpg', { type: cover.type }));
    return { width, height, thumbnailUrl };
  } catch (error) {
    logWarn('post', 'a film has no cover', error);
    return {};
  }
}
