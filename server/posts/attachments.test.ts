/*
 * Follows files from preparation through upload and posting to removal, against one running
 * service that both tests share. A file is sent with PUT to the address that `prepareAttachments`
 * returned, and the same address is later fetched to see whether it still exists. `removeUnused`
 * must run in between, since the tests expect files to be gone only after it.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { removeUnused } from '#server/files/uploads';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();

test('a post shows pictures that were sent here, none from elsewhere, and takes them along when it goes', async () => {
  const ugc = callAs(service, Ugc, signedInPerson(service).token);
  const wish = { mimeType: 'image/gif', content: { case: 'image', value: {} } } as const;
  const { attachment, uploadUrl } = (await ugc.prepareAttachments({ attachments: [wish] })).attachments[0]!;
  // The place is prepared but nothing was sent to it yet, so the post is refused.
  await expect(ugc.createPost({ attachments: [attachment!] })).rejects.toThrow('did not arrive');
  await fetch(service.address + uploadUrl, { method: 'PUT', body: 'GIF89a' });
  const { postInfo } = await ugc.createPost({ attachments: [attachment!] });
  expect(postInfo?.attachments).toHaveLength(1);

  // Only one thumbnail changes while the main file stays valid, so the refusal shows that
  // thumbnails are checked too.
  Object.assign(attachment!.content.value!, { thumbnailUrlMiddle: 'https://elsewhere.example/who-looks.gif' });
  await expect(ugc.createPost({ attachments: [attachment!] })).rejects.toThrow('did not arrive');

  await ugc.deletePost({ postId: postInfo!.id });
  // A copy of the service with its clock two days ahead (2 × 86,400,000 ms) spares the test the
  // wait.
  removeUnused({ ...service, now: () => Date.now() + 2 * 86_400_000 });
  expect((await fetch(service.address + uploadUrl)).status).toBe(404);
});

test('a team card that is put up anew keeps the files that it still shows, and no others', async () => {
  const ana = signedInPerson(service, {}, { ugc: Ugc, wall: Friendship });
  const wish = { mimeType: 'image/gif', content: { case: 'image', value: {} } } as const;
  const { attachments } = await ana.ugc.prepareAttachments({ attachments: [wish, wish] });
  for (const { uploadUrl } of attachments) await fetch(service.address + uploadUrl, { method: 'PUT', body: 'GIF89a' });
  const show = (...shown: typeof attachments) => {
    const value = { connectionId: 'mobile_legends', content: 'Who plays?', attachments: shown.map(({ attachment }) => attachment!) };
    return ana.wall.operatePlaymateWanted({ operation: { case: 'postPlaymateWanted', value } });
  };
  await show(...attachments);
  // The second card replaces the first and shows only the first file, which must outlive the
  // release of the old card's files.
  await show(attachments[0]!);
  removeUnused({ ...service, now: () => Date.now() + 2 * 86_400_000 });
  const found = await Promise.all(attachments.map(async ({ uploadUrl }) => (await fetch(service.address + uploadUrl)).status));
  expect(found).toEqual([200, 404]);
});
