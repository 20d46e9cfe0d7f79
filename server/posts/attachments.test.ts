import { expect, test } from 'vitest';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();

test('a post shows pictures that were sent here, and none from elsewhere', async () => {
  const ugc = callAs(service, Ugc, signedInPerson(service).token);
  const wish = { mimeType: 'image/gif', content: { case: 'image', value: {} } } as const;
  const { attachment, uploadUrl } = (await ugc.prepareAttachments({ attachments: [wish] })).attachments[0]!;
  await expect(ugc.createPost({ attachments: [attachment!] })).rejects.toThrow('did not arrive');
  await fetch(service.address + uploadUrl, { method: 'PUT', body: 'GIF89a' });
  expect((await ugc.createPost({ attachments: [attachment!] })).postInfo?.attachments).toHaveLength(1);

  Object.assign(attachment!.content.value!, { thumbnailUrlMiddle: 'https://elsewhere.example/who-looks.gif' });
  await expect(ugc.createPost({ attachments: [attachment!] })).rejects.toThrow('did not arrive');
});
