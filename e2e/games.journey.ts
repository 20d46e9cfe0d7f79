import { createRoom } from '#server/room/rooms';
import { expect, test } from './vemo';

test('two people play a game in a room', async ({ page, browser, vemo }) => {
  const owner = vemo.newPerson({ nickname: 'Host' });
  const open = `/#/channel_live?channel_id=${createRoom(vemo, { ownerUid: owner.uid, name: 'Ludo', tabId: 301 })}`;
  await vemo.signUp(page, { nickname: 'Ana', open });
  const ana = page.frameLocator('iframe');
  await expect(ana.getByText('Ana')).toBeVisible();

  const other = await (await browser.newContext()).newPage();
  await vemo.signUp(other, { nickname: 'Ben', open: vemo.address + open });
  // Both sit down and join by themselves; the first one starts.
  await ana.getByRole('button', { name: 'Start' }).click();
  await ana.getByRole('button', { name: 'Throw the die' }).click();
  await expect(other.frameLocator('iframe').getByRole('button', { name: 'Throw the die' })).toBeVisible();
});
