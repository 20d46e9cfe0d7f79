import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callAs } from '#server/testing';
import { expect, test } from './vemo';

test('what concerns somebody is told wherever they are in the app, and leads there', async ({ page, vemo }) => {
  const ben = vemo.newPerson({ nickname: 'Ben' });
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  await page.getByRole('button', { name: 'Discover' }).click();
  const friends = callAs(vemo, Friendship, ben.token);
  // The app listens once it has started in full.
  await expect(async () => {
    await friends.unFollow({ toUid: ana.uid });
    await friends.follow({ toUid: ana.uid });
    await expect(page.getByRole('button', { name: 'Ben Follows you now' })).toBeVisible({ timeout: 2000 });
  }).toPass();
  await callAs(vemo, Messenger, ben.token).sendMessage({
    receiver: { id: ana.uid, type: PeerType.USER },
    payload: { content: { case: 'textMessage', value: { content: 'Shall we play?' } } },
    clientMessageId: 1n,
  });
  await page.getByRole('button', { name: 'Ben Shall we play?' }).click();
  await expect(page.getByRole('textbox')).toBeVisible();
});
