import type { MessageInitShape } from '@bufbuild/protobuf';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { mentionTag } from '#core/mentions';
import type { AttachmentSchema } from '#proto/ugc/attachment_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { type RunningService, startService } from '#server/service';
import { callAs, signedInPerson } from '#server/testing';

type Attachment = MessageInitShape<typeof AttachmentSchema>;

let service: RunningService;
beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());
const signIn = () => callAs(service, Ugc, signedInPerson(service).token);

async function upload(attachment: Attachment, bytes: Uint8Array<ArrayBuffer>): Promise<Attachment> {
  const { attachments } = await signIn().prepareAttachments({ attachments: [attachment] });
  const { uploadUrl, attachment: placed } = attachments[0]!;
  const answer = await fetch(service.address + uploadUrl, { method: 'PUT', body: bytes });
  expect(answer.ok).toBe(true);
  return placed!;
}

test('a post shows only files that have arrived here', async () => {
  const { createPost } = signIn();
  const png = Uint8Array.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  const picture = await upload({ mimeType: 'image/png', content: { case: 'image', value: { width: 1, height: 1 } } }, png);
  const { postInfo } = await createPost({ attachments: [picture] });
  expect(postInfo?.attachments).toMatchObject([picture]);

  const { value } = picture.content as { value: object };
  const elsewhere = 'https://elsewhere.example/x.png';
  for (const change of [{ url: elsewhere }, { thumbnailUrlMiddle: elsewhere }]) {
    const changed: Attachment = { mimeType: 'image/png', content: { case: 'image', value: { ...value, ...change } } };
    await expect(createPost({ attachments: [changed] })).rejects.toThrow('did not arrive');
  }
});

test('what stands behind a mentioned name does not count as text', async () => {
  const { createPost } = signIn();
  const names = Array.from({ length: 60 }, (_, index) => mentionTag(BigInt(index), 'Mia')).join(' ');
  expect((await createPost({ content: names })).postInfo?.content).toBe(names);
  await expect(createPost({ content: 'a'.repeat(2001) })).rejects.toThrow('at most');
});

test('only its writer can delete a post', async () => {
  const writer = signIn();
  const { postInfo } = await writer.createPost({ content: 'Mine' });
  await expect(signIn().deletePost({ postId: postInfo!.id })).rejects.toThrow('Only its writer');
  await writer.deletePost({ postId: postInfo!.id });
  await expect(writer.getPostById({ id: postInfo!.id })).rejects.toThrow('deleted');
});
