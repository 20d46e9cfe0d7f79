/*
 * Plays two meetings between strangers, each person in a browser page of their own. In the first,
 * Ben finds Ana's card on the wall and greets her; in the second, he joins her tournament team
 * through the link that her page shares. What one page does has to show on the other or in the
 * service's database.
 */
import { expect, test } from './vemo';

test('one looks for a team on the wall, another finds the card and says hi', async ({ page, browser, vemo }) => {
  test.slow(); // two apps at once
  const ana = await vemo.signUp(page, { nickname: 'Ana the roamer', open: '/#/teamWall' });
  await page.getByRole('button', { name: 'Post your team card' }).click();
  await page.getByRole('button', { name: 'Just for fun' }).click();
  // The box gets a text by itself. Typing before it is there would risk being overwritten by it.
  await expect(page.getByRole('textbox')).not.toHaveValue('');
  await page.getByRole('textbox').fill('Need a calm mid lane');
  // Names match by part unless `exact` is set, and 'Post' is also the beginning of 'Post your team
  // card'.
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(page.getByRole('article').filter({ hasText: 'Ana the roamer' })).toContainText('Need a calm mid lane');

  const other = await browser.newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben', open: '/#/teamWall' });
  const card = other.getByRole('article').filter({ hasText: 'Need a calm mid lane' });
  await card.getByRole('button', { name: 'Say hi', exact: true }).click();
  await other.getByRole('button', { name: 'Shall we play together?' }).click();
  await expect(card.getByRole('button', { name: 'Chat' })).toBeVisible();
  // Counts what Ben has sent to Ana. It is polled, since the button on his card may change before
  // the row can be seen here.
  const letters = () => vemo.database.all('SELECT 1 FROM message WHERE sender = ? AND receiver = ?', [ben.uid, ana.uid]).length;
  await expect.poll(letters).toBe(1);
});

test('a player signs up for the tournament, and another joins by the link', async ({ page, browser, vemo }) => {
  test.slow(); // two apps at once
  await vemo.signUp(page, { nickname: 'Ana', open: '/#/championship' });
  // The first game may close before the other player comes.
  await page.getByRole('button', { name: 'Register', exact: true }).last().click();
  await page.getByRole('button', { name: 'YES' }).click();
  // Listening starts before the tap and is awaited after it, so a quick download isn't missed.
  const saved = page.waitForEvent('download');
  await page.getByRole('dialog').getByRole('button', { name: 'Open' }).click();
  expect((await saved).suggestedFilename()).toBe('vemo.ics');
  await page.getByRole('button', { name: 'Create your team' }).click();
  await expect(page.getByText('Please invite friends')).toBeVisible();
  // The phone's own share sheet, which a test can't open, keeps the link on the page.
  await page.evaluate(() => {
    const value = async ({ url = '' }: ShareData) => document.body.setAttribute('data-shared', url);
    Object.defineProperty(navigator, 'share', { value });
  });
  await page.getByRole('dialog').getByRole('button', { name: 'More' }).click();
  // This waits until the link has been shared. `getAttribute` below doesn't wait for the attribute
  // and could give null.
  await expect(page.locator('body')).toHaveAttribute('data-shared', /join_team/);
  const link = await page.locator('body').getAttribute('data-shared');

  const other = await browser.newPage();
  // The shared link is a full address, but `open` takes a path like '/#/championship' above, so
  // the service's address is cut off.
  await vemo.signUp(other, { nickname: 'Ben', open: link!.replace(vemo.address, '') });
  await other.getByRole('button', { name: 'YES' }).click();
  await expect(other.getByRole('button', { name: 'Ana', exact: true })).toBeVisible();
  await expect(other.getByRole('button', { name: 'Ben', exact: true })).toBeVisible();
});
