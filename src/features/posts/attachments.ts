import { shrinkIfNeeded } from '#core/files/shrink';
import { ossUploadFile } from '#core/files/upload';
import { unaryCall } from '#core/rpc';
import { readPictureSize } from '#platform/pictureFiles';
import type { Attachment } from '#proto/ugc/attachment_pb';
import { Ugc } from '#proto/ugc/ugc_pb';

/** Sends the pictures or the video that a post is to show, and gives them as the post's record names them. */
export async function uploadAttachments(files: readonly File[]): Promise<{ attachments: Attachment[]; postId: bigint }> {
  const isVideo = (file: Blob) => file.type.startsWith('video/');
  const ready = await Promise.all(files.map((file) => (isVideo(file) ? file : shrinkIfNeeded(file))));
  const sizes = await Promise.all(ready.map((file) => (isVideo(file) ? { width: 0, height: 0 } : readPictureSize(file))));
  const places = await unaryCall(Ugc.method.prepareAttachments, {
    attachments: ready.map((file, index) => ({
      mimeType: file.type,
      content: { case: isVideo(file) ? ('video' as const) : ('image' as const), value: sizes[index]! },
    })),
  });
  for (const [index, { uploadUrl }] of places.attachments.entries()) {
    const { success, error } = await ossUploadFile(ready[index]!, uploadUrl, { contentType: ready[index]!.type });
    if (!success) throw error ?? new Error('a file did not arrive');
  }
  return { attachments: places.attachments.flatMap(({ attachment }) => attachment ?? []), postId: places.postId };
}
