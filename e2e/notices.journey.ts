import { Friendship } from '#proto/friendship/friendship_pb';
import { callAs } from '#server/testing';
import { expect, test } from './vemo';

test('who is followed hears of it wherever they are in the app, and finds the other with a tap', async ({ page, vemo }) => {
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  await page.getByRole('button', { name: 'Discover' }).click();
  // The app listens once it has started in full, and nobody's follow is told twice.
  await expect(async () => {
    const ben = vemo.newPerson({ nickname: 'Ben' });
    await callAs(vemo, Friendship, ben.token).follow({ toUid: ana.uid });
    await page.getByRole('button', { name: 'Ben Follows you now' }).click({ timeout: 3000 });
  }).toPass();
  await expect(page.getByRole('heading', { name: 'Ben' })).toBeVisible();
});
