/*
 * Takes a bestie bond from invitation to end, with a browser page for each of the two people. The
 * server makes them follow each other first; all else is done through the pages. Steps alternate
 * between the two, and what one does is then looked for on the other's page.
 */
import { setFollow } from '#server/contacts/follows';
import { expect, test } from './vemo';

test('two become besties, both profiles show it, and one ends it', async ({ browser, page: anaPage, vemo }) => {
  const benPage = await browser.newPage();
  const ana = await vemo.signUp(anaPage, { nickname: 'Ana' });
  const ben = await vemo.signUp(benPage, { nickname: 'Ben' });
  // A call sets one direction, so it takes two before Ana looks for Ben in the list of people to
  // invite.
  setFollow(vemo, ana.uid, ben.uid);
  setFollow(vemo, ben.uid, ana.uid);

  // Ana asks from a free place on her own profile.
  await anaPage.goto(`/#/myHome?uid=${ana.uid}`);
  await anaPage.getByRole('button', { name: 'Invite Bestie' }).click();
  await anaPage.getByRole('listitem').filter({ hasText: 'Ben' }).getByRole('button', { name: 'Invite' }).click();
  await anaPage.getByRole('button', { name: 'Confirm' }).click();

  // Ben finds it in the conversation.
  await benPage.goto(`/#/chat?uid=${ana.uid}`);
  await benPage.getByRole('button', { name: /Bestie Check/ }).click();
  await benPage.getByRole('button', { name: 'Accept' }).click();
  await expect(anaPage.getByText('I have accepted your invitation!')).toBeVisible();

  // The name must begin with the person and the first day, as in "Ben 1d", so a button that merely
  // mentions Ben doesn't match.
  const bond = (name: string) => ({ name: new RegExp(`^${name} 1d`) });
  // Ana was reading the answer in the conversation; one step back is her profile.
  await anaPage.goBack();
  await expect(anaPage.getByRole('button', bond('Ben'))).toBeVisible();
  await benPage.goto(`/#/myHome?uid=${ben.uid}`);
  await expect(benPage.getByRole('button', bond('Ana'))).toBeVisible();

  await anaPage.goto(`/#/visitUserSetting?uid=${ben.uid}&name=Ben`);
  await anaPage.getByRole('button', { name: 'End relationship' }).click();
  await anaPage.getByRole('button', { name: 'Confirm' }).click();
  // Ben's page still shows his own profile and isn't reloaded, so the freed place has to appear by
  // itself.
  await expect(benPage.getByRole('button', { name: 'Invite Bestie' })).toBeVisible();
  await benPage.goto(`/#/chat?uid=${ana.uid}`);
  await expect(benPage.getByText('This relationship has ended: Bestie').last()).toBeVisible();
});
