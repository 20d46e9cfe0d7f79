import { expect, test } from './vemo';

test('a web page knows who looks at it, and leads to pages of the app', async ({ page, vemo }) => {
  const { uid: star } = vemo.newPerson({ nickname: 'Stella' });
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  vemo.database.run('INSERT INTO gift_record (gift_id, amount, price, sender, receiver, at) VALUES (1, 1, 1, ?, ?, ?)', [
    ana.uid,
    star,
    vemo.now(),
  ]);
  await page.getByRole('button', { name: 'Ranking' }).click();
  const ranking = page.frameLocator('iframe');
  await ranking.getByRole('link', { name: 'Stella' }).click();
  await expect(page.getByText('Stella').first()).toBeVisible();
  await expect(page).toHaveURL(/myHome/);
});
