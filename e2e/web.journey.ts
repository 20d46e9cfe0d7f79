import { giftOf } from '#server/gifts/giftList';
import { keepRecord } from '#server/gifts/giving';
import { expect, test } from './vemo';

test('a web page knows who looks at it, and leads to pages of the app', async ({ page, vemo }) => {
  const { uid: star } = vemo.newPerson({ nickname: 'Stella' });
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  const receivers = [{ uid: star, nickname: 'Stella', gender: 2 }];
  keepRecord(vemo, { data: giftOf(1n)!, amount: 1, price: 1, sender: ana.uid, receivers });
  await page.getByRole('button', { name: 'Ranking' }).click();
  const ranking = page.frameLocator('iframe');
  await ranking.getByRole('link', { name: 'Stella' }).click();
  await expect(page.getByText('Stella').first()).toBeVisible();
  await expect(page).toHaveURL(/myHome/);
});
