/*
 * Plays the life of a group in several browsers: founding it, inviting, talking, putting somebody
 * out, and letting somebody in on request. The first test does it through the pages and uses the
 * service only for people and follows; the second makes the group on the service and starts at the
 * closed door. What one person does is checked on the page of another, which isn't loaded again in
 * between, so the tests also show that news arrives by itself.
 */
import { MemberRole, ValidationSetting } from '#proto/group/enums_pb';
import { setFollow } from '#server/contacts/follows';
import { createGroup, letIn } from '#server/groups/membership';
import { expect, type Page, test } from './vemo';

async function write(page: Page, text: string) {
  await page.getByRole('textbox', { name: 'Say something' }).fill(text);
  await page.getByRole('button', { name: 'Send' }).click();
}

/**
 * Only paragraphs, so a text that still stands in the input field doesn't count as said.
 */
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
    const friend = await vemo.signUp(page, { nickname });
    // Both ways and before the group exists, as Ana picks the two from a list of people she can
    // invite.
    setFollow(vemo, ana.uid, friend.uid);
    setFollow(vemo, friend.uid, ana.uid);
  }

  // Ana makes a group and asks both in.
  await anaPage.goto('/#/create_group');
  await anaPage.getByLabel('Group Name').fill('Night shift');
  await anaPage.getByRole('button', { name: 'Group Category' }).click();
  await anaPage.getByRole('button', { name: 'Just talking' }).dblclick();
  await anaPage.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  await expect(anaPage.getByRole('dialog')).toHaveCount(0); // it slides away, with a button of the same name
  await anaPage.getByRole('button', { name: 'Confirm' }).click();
  // The new group is opened from the page that follows, and from there Ana goes to the list of
  // members, where she stays until Cleo is put out.
  await anaPage.getByRole('button', { name: 'Night shift' }).click();
  await anaPage.getByRole('button', { name: 'Group member' }).click();
  await anaPage.getByRole('button', { name: 'Invite members' }).click();
  for (const name of ['Ben', 'Cleo']) await anaPage.getByRole('checkbox', { name }).check();
  await anaPage.getByRole('button', { name: 'Invite', exact: true }).click();

  // Neither opens the group by its address: they find the invitation in their chat with Ana and
  // join from there.
  for (const page of [benPage, cleoPage]) {
    await page.getByRole('navigation').getByRole('button', { name: 'Chat' }).click();
    await page.getByRole('main').getByRole('button', { name: 'Ana' }).click(); // a banner tells of her message too
    await page.getByRole('button', { name: 'Join', exact: true }).click();
  }
  await write(benPage, 'Hello from Ben');
  // Checked on the other's page, in both directions, so each has shown that they can write and
  // read.
  await expect(said(cleoPage, 'Hello from Ben')).toBeVisible();
  await write(cleoPage, 'And from Cleo');
  await expect(said(benPage, 'And from Cleo')).toBeVisible();

  // Cleo is put out, and can write no more.
  await anaPage.getByRole('button', { name: 'Remove group members' }).click();
  await anaPage.getByRole('checkbox', { name: 'Cleo' }).check();
  await anaPage.getByRole('button', { name: 'OK' }).click();
  // Waits until the removal has reached Cleo's page. If Ben wrote earlier, his message could still
  // rightly get to her.
  await expect(cleoPage.getByRole('button', { name: 'Join', exact: true })).toBeVisible();
  await write(benPage, 'Just us now');
  // Ben's own copy comes first, as the check for Cleo passes at once as long as nothing is there.
  await expect(said(benPage, 'Just us now')).toBeVisible();
  await expect(said(cleoPage, 'Just us now')).toBeHidden();
});

test('somebody asks to be let into a group, and a manager answers', async ({ browser, page: anaPage, vemo }) => {
  const benPage = await browser.newPage();
  const owner = vemo.newPerson({ nickname: 'Owen' });
  // The owner has no browser. With the setting on, Join doesn't let people in but asks them for a
  // reason.
  const groupId = createGroup(vemo, { owner: owner.uid, name: 'Night bakers', validation: BigInt(ValidationSetting.SETTING_ON) });
  const ana = await vemo.signUp(anaPage, { nickname: 'Ana' });
  letIn(vemo, groupId, ana.uid);
  // Written straight into the table, after letIn has made the row that is changed here.
  vemo.database.run('UPDATE group_member SET role = ? WHERE group_id = ? AND uid = ?', [MemberRole.ROLE_MANAGER, groupId, ana.uid]);

  const chat = `/#/chat?session=${groupId}_3`;
  await vemo.signUp(benPage, { nickname: 'Ben', open: chat });
  // Used twice: it can succeed again only if Join has come back after the refusal.
  async function ask(reason: string) {
    await benPage.getByRole('button', { name: 'Join', exact: true }).click();
    await benPage.getByRole('dialog').getByRole('textbox').fill(reason);
    await benPage.getByRole('button', { name: 'Apply' }).click();
    await expect(benPage.getByRole('button', { name: 'Applied' })).toBeVisible();
  }
  await ask('Let me in');
  await anaPage.goto(chat);
  await anaPage.getByRole('button', { name: 'Group application' }).click();
  await anaPage.getByRole('button', { name: 'Reject', exact: true }).click();
  // The refusal has to arrive before Ben asks again. The text may stand in more than one place,
  // and the first will do.
  await expect(benPage.getByText('Your request to join was declined').first()).toBeVisible();
  await ask('I bake bread at night'); // arrives while the list is open
  await expect(anaPage.getByText('I bake bread at night')).toBeVisible();
  // A click wants exactly one match, so the refused request must no longer offer this button.
  await anaPage.getByRole('button', { name: 'Approve', exact: true }).click();

  // Needs no reload: the field is waited for, and comes to Ben with the approval.
  await write(benPage, 'Fresh rolls!');
  // From the list of applications back to the chat, where Ben's message is to be seen.
  await anaPage.goBack();
  await expect(said(anaPage, 'Fresh rolls!')).toBeVisible();
  await anaPage.getByRole('button', { name: 'Welcome' }).click();
  // The greeting names the newcomer, and it is on his page that it has to appear.
  await expect(said(benPage, '@Ben')).toBeVisible();
});
