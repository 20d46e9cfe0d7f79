/*
 * Lets two people who follow each other exchange a picture and a voice message, each on a browser
 * page of their own. Ana sends a file from her album and Ben opens it full screen; then Ben
 * records and Ana listens. The follows are set directly on the server, which is why both pages
 * reload before anything is sent.
 */
import { setFollow } from '#server/contacts/follows';
import { atLeast, expect, type Page, test } from './vemo';

const chatWith = (page: Page, uid: bigint) => page.goto(`/#/chat?session=${uid}_1`);

test('two people show and tell each other something', async ({ page: anas, vemo, browser }) => {
  const ana = await vemo.signUp(anas, { nickname: 'Ana' });
  const bens = await browser.newPage();
  const ben = await vemo.signUp(bens, { nickname: 'Ben', open: `/#/chat?session=${ana.uid}_1` });
  setFollow(vemo, ana.uid, ben.uid);
  setFollow(vemo, ben.uid, ana.uid);
  await chatWith(anas, ben.uid);
  for (const page of [anas, bens]) await page.reload(); // they are friends now

  // A picture arrives, and fills the screen when it is tapped.
  await anas.getByRole('button', { name: 'Photo', exact: true }).click();
  // The listener for the file chooser must exist before the button that opens it is pressed.
  const chooser = anas.waitForEvent('filechooser');
  await anas.getByRole('button', { name: 'Album' }).click();
  await (await chooser).setFiles('public/icon-512.png');
  const picture = bens.getByRole('button', { name: '[photo]' }).locator('img[src^="/files/"]');
  await picture.click();
  await expect(bens.locator('.pswp__img').first()).toBeVisible();
  await bens.keyboard.press('Escape');
  await expect(bens.locator('.pswp')).toBeHidden();

  // So does a voice message, which can be heard.
  await bens.getByRole('button', { name: 'Voice message', exact: true }).click();
  await expect(bens.getByRole('timer')).toHaveText(atLeast(4)); // so that one can look while it plays
  await bens.getByRole('button', { name: 'Send' }).click();
  const voice = anas.getByRole('button', { name: /Voice message \d+"/ });
  await voice.click();
  await expect(voice).toHaveAttribute('aria-pressed', 'true');
  // Nobody taps the button a second time, so its return to false means that the message has played
  // to its end.
  await expect(voice).toHaveAttribute('aria-pressed', 'false');
});
