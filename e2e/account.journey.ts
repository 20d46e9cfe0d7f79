/*
 * Walks through the ways into an account: by phone, through an outside account, with an
 * invitation, and with a new password. The pages are driven as a person would drive them, while
 * codes, inviters and stored addresses come straight from the test server. The Discover button
 * serves throughout as the sign that somebody is in. Further pages check what other tabs and other
 * devices see of a sign-in or sign-out.
 */
import { expect, type Page, test } from './vemo';

// The page before may still be on its way out.
const next = (page: Page) => page.getByRole('button', { name: 'Next' }).last();
const home = (page: Page) => page.getByRole('button', { name: 'Discover' });

/**
 * Without a name the nickname field is left as it is, for when it has been filled in already.
 */
async function fillBasics(page: Page, name?: string) {
  if (name) await page.getByRole('textbox', { name: 'Nickname' }).fill(name);
  await page.getByRole('button', { name: 'Set Avatar' }).click();
  // The wait starts before the click and is awaited after it: begun later it could miss the event,
  // and awaited here it would block the click.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Album' }).click();
  await (await chooser).setFiles('public/icon-512.png');
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Female' }).click();
  await next(page).click();
}

test('a new person registers, comes back, signs out and signs in again', async ({ page, vemo }) => {
  test.slow();
  const phone = '+6281234567890';
  await page.addInitScript(() => localStorage.setItem('offers_are_off', 'true')); // new people are offered much at first
  await page.goto('/');
  await page.getByRole('button', { name: 'Continue with phone' }).click();
  await page.getByRole('textbox', { name: 'Mobile phone number' }).fill(phone);
  await next(page).click();
  const code = page.getByRole('textbox', { name: 'Verification Code' });
  await expect(code).toBeFocused();
  // The code is read once its field shows, after the number was sent.
  await code.fill(vemo.codeFor(phone));
  await page.getByRole('textbox', { name: 'Password' }).fill('secret1');
  await next(page).click();
  await fillBasics(page, 'Ana');

  await page.getByRole('button', { name: 'Yes, show my rank' }).click();
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByRole('button', { name: 'Epic' }).click();
  await page.getByRole('button', { name: 'Roam' }).click();
  await next(page).click();
  await expect(page.getByRole('heading', { name: 'Write what you are looking for' })).toBeVisible();
  // As with `next`, the last match is taken, since the page before had a Skip button too and may
  // still be leaving.
  await page.getByRole('button', { name: 'Skip' }).last().click();
  await expect(page.getByRole('heading', { name: 'MLBB teammates' })).toBeVisible();
  // Nobody was tapped on this page, so the three pressed buttons are the choice it starts with.
  await expect(page.getByRole('button', { pressed: true })).toHaveCount(3);
  await page.getByRole('button', { name: 'Follow' }).click();
  await expect(home(page)).toBeVisible();

  await page.reload();
  await expect(home(page)).toBeVisible();

  // A tab of the same context shares its storage with the first, so it is signed in without being
  // asked.
  const otherTab = await page.context().newPage();
  await otherTab.goto('/');
  await expect(home(otherTab)).toBeVisible();
  await page.getByRole('button', { name: 'Me', exact: true }).click();
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Sign Out' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'Continue with phone' }).click();
  // Nothing was pressed or reloaded in the other tab, so the sign-out has to reach it by itself.
  await expect(otherTab.getByRole('button', { name: 'Continue with phone' })).toBeVisible();
  const number = page.getByRole('textbox', { name: 'Mobile phone number' });
  // The number typed at registration must not be left for whoever signs in next.
  await expect(number).toHaveValue('');
  await number.fill(phone);
  await next(page).click();
  // A known number is asked for its password alone; no verification code is filled in this time.
  await page.getByRole('textbox', { name: 'Password' }).fill('secret1');
  await next(page).click();
  await expect(home(page)).toBeVisible();
  // The other tab follows the sign-in as it followed the sign-out, again without a reload.
  await expect(home(otherTab)).toBeVisible();
});

test('an outside account leads to a new account, and later back to it', async ({ page, browser }) => {
  test.slow();
  const throughTestAccount = async (at: Page) => {
    await at.goto('/');
    // As with the file chooser, the popup is awaited from before the click that opens it.
    const opened = at.waitForEvent('popup');
    await at.getByRole('button', { name: 'Test account' }).click();
    const provider = await opened;
    await provider.getByRole('textbox', { name: 'Name' }).fill('Budi');
    await provider.getByRole('button', { name: 'Continue' }).click();
  };
  await throughTestAccount(page);
  // The name given to the provider already stands in the field, so `fillBasics` gets none below.
  await expect(page.getByRole('textbox', { name: 'Nickname' })).toHaveValue('Budi');
  await fillBasics(page);
  await page.getByRole('button', { name: 'No, go on' }).click();
  await expect(page.getByRole('heading', { name: 'Game tag' })).toBeVisible();
  await page.getByRole('button', { name: 'Skip' }).last().click();
  await expect(page.getByRole('heading', { name: /people who are here now/ })).toBeVisible();
  await page.getByRole('button', { name: 'Skip' }).last().click();
  await expect(home(page)).toBeVisible();

  // A page made by the browser has a context of its own and shares no storage with the first, so
  // the outside account alone leads back to the person.
  const elsewhere = await browser.newPage();
  await throughTestAccount(elsewhere);
  await expect(home(elsewhere)).toBeVisible();
  // The later sign-in ends the earlier one, and the first page says so.
  await expect(page.getByText('Your account was signed in on another device')).toBeVisible();
});

test('a number that needs an invitation gets in with the ID of who invites', async ({ page, vemo }) => {
  const { uid } = vemo.newPerson();
  await page.goto('/#/login/phone');
  // This number leads to a field for an authorization code, where the number of the first journey
  // led to a verification code.
  await page.getByRole('textbox', { name: 'Mobile phone number' }).fill('+672 1 12345');
  await next(page).click();
  await page.getByRole('textbox', { name: 'Authorization code' }).fill('nobody');
  await next(page).click();
  await expect(page.getByText('This invitation code is not valid')).toBeVisible();
  // The inviter's uid, written as text, is the code that is accepted after "nobody" was refused.
  await page.getByRole('textbox', { name: 'Authorization code' }).fill(String(uid));
  await next(page).click();
  await page.getByRole('textbox', { name: 'Password' }).fill('secret1');
  await next(page).click();
  await expect(page.getByRole('heading', { name: 'Welcome to Vemo' })).toBeVisible();
});

test('a forgotten password is replaced with a code from the mailbox', async ({ page, vemo }) => {
  const address = 'ana@vemo.example';
  // The address is written straight into the database, so the mailbox belongs to an existing
  // person before the login page asks for it.
  vemo.database.run('UPDATE account SET email = ? WHERE uid = ?', [address, vemo.newPerson().uid]);
  await page.goto('/#/login/email');
  await page.getByRole('textbox', { name: 'Email address' }).fill(address);
  await next(page).click();
  await page.getByRole('button', { name: 'Forgot password?' }).click();
  const code = page.getByRole('textbox', { name: 'Verification Code' });
  // No button is pressed after this, so the filled field sends the code by itself; a refused one
  // is cleared for the next try.
  await code.fill('000000');
  await expect(page.getByText('This code is wrong or too old')).toBeVisible();
  await expect(code).toHaveValue('');
  await code.fill(vemo.codeFor(address));
  // The new password and the right code go off together with one press of Next.
  await page.getByRole('textbox', { name: 'Password' }).fill('another1');
  await next(page).click();
  await expect(home(page)).toBeVisible();
});
