import { setFollow } from '#server/contacts/follows';
import { expect, type Page, test } from './vemo';

async function write(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Say something' }).fill(text);
  await page.getByRole('button', { name: 'Send' }).click();
}

const said = (page: Page, text: string) => page.getByRole('paragraph').filter({ hasText: text });

test('three people talk in a group, and its owner keeps order', async ({ browser, page: anaPage, vemo }) => {
  test.slow(); // three browsers at once
  const pages = [anaPage, await browser.newPage(), await browser.newPage()] as const;
  const [, benPage, cleoPage] = pages;
  const ana = await vemo.signUp(anaPage, { nickname: 'Ana' });
  for (const [page, nickname] of [
    [benPage, 'Ben'],
    [cleoPage, 'Cleo'],
  ] as const) {
    const friend = await vemo.signUp(page, { nickname, open: vemo.address });
    setFollow(vemo, ana.uid, friend.uid);
    setFollow(vemo, friend.uid, ana.uid);
  }

  // Ana makes a group and asks both in.
  await anaPage.goto('/#/create_group');
  await anaPage.getByLabel('Group Name').fill('Night shift');
  await anaPage.getByRole('button', { name: 'Group Category' }).click();
  await anaPage.getByRole('button', { name: 'Just talking' }).click();
  await anaPage.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  await expect(anaPage.getByRole('dialog')).toHaveCount(0); // it slides away, with a button of the same name
  await anaPage.getByRole('button', { name: 'Confirm' }).click();
  await anaPage.getByRole('button', { name: 'Night shift' }).click();
  await anaPage.getByRole('button', { name: 'Group member' }).click();
  await anaPage.getByRole('button', { name: 'Invite members' }).click();
  for (const name of ['Ben', 'Cleo']) await anaPage.getByRole('checkbox', { name }).check();
  await anaPage.getByRole('button', { name: 'Invite', exact: true }).click();

  for (const page of [benPage, cleoPage]) {
    await page.getByRole('navigation').getByRole('button', { name: 'Chat' }).click();
    await page.getByRole('button', { name: 'Ana' }).click();
    await page.getByRole('button', { name: 'Join', exact: true }).click();
  }
  await write(benPage, 'Hello from Ben');
  await expect(said(cleoPage, 'Hello from Ben')).toBeVisible();
  await write(cleoPage, 'And from Cleo');
  await expect(said(benPage, 'And from Cleo')).toBeVisible();

  // Cleo is put out, and can write no more.
  await anaPage.getByRole('button', { name: 'Remove group members' }).click();
  await anaPage.getByRole('checkbox', { name: 'Cleo' }).check();
  await anaPage.getByRole('button', { name: 'OK' }).click();
  await expect(cleoPage.getByRole('button', { name: 'Join', exact: true })).toBeVisible();
  await write(benPage, 'Just us now');
  await expect(said(benPage, 'Just us now')).toBeVisible();
  await expect(said(cleoPage, 'Just us now')).toBeHidden();
});
