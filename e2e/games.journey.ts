import { setFollow } from '#server/contacts/follows';
import { createRoom } from '#server/room/rooms';
import { expect, test } from './vemo';

test('somebody invites a friend into a room, and they play', async ({ page, browser, vemo }) => {
  test.slow(); // two browsers, a room and a game
  const owner = vemo.newPerson({ nickname: 'Host' });
  const room = createRoom(vemo, { ownerUid: owner.uid, name: 'Ludo night', tabId: 301 });
  const other = await (await browser.newContext({ viewport: page.viewportSize() })).newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben', open: vemo.address });
  const ana = await vemo.signUp(page, { nickname: 'Ana', open: `/#/channel_live?channel_id=${room}` });
  setFollow(vemo, ana.uid, ben.uid);
  setFollow(vemo, ben.uid, ana.uid);

  // She sits down and joins by herself.
  const game = page.frameLocator('iframe');
  await expect(game.getByText('Ana')).toBeVisible({ timeout: 30_000 });
  await page.getByRole('button', { name: 'Invite', exact: true }).click();
  const sheet = page.getByRole('dialog');
  await sheet.getByRole('button', { name: 'Invite', exact: true }).click();
  await other.getByRole('button', { name: 'Ludo night' }).click();
  await expect(sheet.getByRole('button', { name: 'Invited' })).toBeVisible();
  await page.goBack();

  await game.getByRole('button', { name: 'Start' }).click();
  await game.getByRole('button', { name: 'Throw the die' }).click();
  await expect(other.frameLocator('iframe').getByRole('button', { name: 'Throw the die' })).toBeVisible();
});
