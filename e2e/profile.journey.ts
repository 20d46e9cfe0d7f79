/*
 * Checks what one person sees of another and can do about them: gifts, follow, report, block,
 * visits, photos, tags, voice and the room they are in. People who only need to exist are made
 * with vemo.newPerson, while those who act sign up on a page. Data that would take long to produce
 * by hand is written to the database before the page that shows it is opened.
 */
import { createRoom } from '#server/room/rooms';
import { expect, test } from './vemo';

test('one sees what somebody was given, reports them, and blocks them', async ({ page, vemo }) => {
  const { uid: ben } = vemo.newPerson({ nickname: 'Ben' });
  // ?1 is bound once and used twice, so Ben is both sender and receiver and no third person is
  // needed. The amount is 3 but the page must say "Collected: 1", so it does not add up the
  // pieces.
  vemo.database.run('INSERT INTO gift_record (gift_id, amount, price, sender, receiver, at) VALUES (1, 3, 3, ?1, ?1, ?2)', [
    ben,
    vemo.now(),
  ]);
  await vemo.signUp(page, { nickname: 'Ana', open: `/#/myHome?uid=${ben}` });
  await expect(page.getByText('Collected: 1')).toBeVisible();
  await page.getByRole('button', { name: 'Follow', exact: true }).click();
  // Without exact, a button with "follow" inside a longer name would be counted as well.
  await expect(page.getByRole('button', { name: 'Follow', exact: true })).toHaveCount(0);
  await page.getByRole('button', { name: 'More' }).click();

  await page.getByRole('button', { name: 'Report' }).click();
  await page.getByRole('radio').first().click();
  await page.getByRole('textbox').fill('Sings too loud');
  await page.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Your report has been sent')).toBeVisible();

  // More is not tapped again, so Block must be within reach once the report is sent.
  await page.getByRole('button', { name: 'Block' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByText('Added to the blacklist')).toBeVisible();
  await page.goto('/#/mySettingBlackList');
  // A click fails if several elements match, so this relies on Ben being the only entry.
  await page.getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByText('Nobody', { exact: true })).toBeVisible();
});

test('a page that was opened in a tunnel says so, and fills itself at its end; one that is gone says why', async ({ page, vemo }) => {
  const [ben, eve] = [vemo.newPerson({ nickname: 'Ben' }), vemo.newPerson({ nickname: 'Eve' })];
  await vemo.signUp(page, { open: `/#/myHome?uid=${ben.uid}` });
  // Ben's page is complete before the connection goes, so the app's code for such a page is
  // already there.
  await expect(page.getByText('Nothing posted yet')).toBeVisible();
  await page.context().setOffline(true);
  // Only the part after # changes, so no document is fetched and the goto works offline; just
  // Eve's data cannot arrive.
  await page.goto(`/#/myHome?uid=${eve.uid}`);
  await expect(page.getByText('Please check your network connection').last()).toBeVisible();
  await page.context().setOffline(false);
  // Nothing is tapped or reloaded after the connection returns; the page has to try again by
  // itself.
  await expect(page.getByRole('heading', { name: 'Eve' }).last()).toBeVisible();

  await page.goto('/#/ugcPost?postId=404');
  // A post that cannot be found must be told apart from the lost connection above.
  await expect(page.getByText('This post was deleted')).toBeVisible();
});

test('people change how others see them, and who has looked', async ({ page, vemo, browser }) => {
  const { uid } = await vemo.signUp(page, { nickname: 'Ana', open: '/#/my?source=edit' });
  await page.getByRole('button', { name: 'Nickname' }).click();
  await page.getByRole('textbox').fill('Ana Maria');
  await page.getByRole('button', { name: 'Confirm' }).click();
  // The button holds its label and the value, hence contain. Ben comes only after the new name is
  // shown.
  await expect(page.getByRole('button', { name: 'Nickname' })).toContainText('Ana Maria');

  const other = await browser.newPage();
  await vemo.signUp(other, { nickname: 'Ben', open: `/#/myHome?uid=${uid}` });
  // Opening the profile is the visit. Its heading is awaited before Ana looks at her visitors.
  await expect(other.getByRole('heading', { name: 'Ana Maria' }).last()).toBeVisible();
  await page.goto('/#/myVisitors');
  await expect(page.getByRole('button', { name: 'Ben' })).toBeVisible();
});

test('somebody shows who they are by photos, tags and voice; another sees it all, and follows them into a room', async ({
  page,
  browser,
  vemo,
}) => {
  const { uid } = await vemo.signUp(page, { nickname: 'Ana', open: '/#/my' });
  await page.getByRole('button', { name: 'Photo album' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add photo' }).click();
  // A path is resolved against the directory the tests run from.
  await (await chooser).setFiles('public/icon-512.png');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Others will see it after approval')).toBeVisible();
  await page.goBack();
  await page.getByRole('button', { name: 'Personality tag' }).click();
  for (const tag of ['Night owl', 'Singing']) await page.getByRole('button', { name: tag, exact: true }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  // No step back is needed after this Save, unlike after the album. The tags are listed in the
  // order they were tapped.
  await expect(page.getByRole('button', { name: 'Personality tag' })).toContainText('Night owl, Singing');
  // The 7 comes back as the 7" on the button that Ben sees.
  vemo.database.run("INSERT INTO voice_card VALUES (?, 'audio/ana.m4a', 7)", [uid]);
  // Has to happen before Ben opens the profile, where he must find the photo.
  vemo.database.run('UPDATE album_photo SET at = 0 WHERE uid = ?', [uid]); // approved
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Tea for two', tabId: 101 });
  await page.goto(`/#/channel_live?channel_id=${roomId}`);
  // Ana must have entered before Ben looks, or his page would have no room to lead him to.
  await expect(page.getByText('Tea for two').first()).toBeVisible();

  const other = await browser.newPage();
  await vemo.signUp(other, { nickname: 'Ben', open: `/#/myHome?uid=${uid}` });
  await expect(other.getByRole('button', { name: 'Preview' }).first()).toBeVisible();
  await expect(other.getByRole('button', { name: /7"/ })).toBeVisible();
  await other.getByRole('tab', { name: 'Information' }).click();
  await expect(other.getByRole('button', { name: /Night owl/ })).toBeVisible();
  await other.getByRole('button', { name: 'In a room' }).click();
  await expect(other.getByText('Tea for two').first()).toBeVisible();
  await expect(page.getByText('Ben').first()).toBeVisible();
});
