/*
 * Journeys in which something leads from one person to another: an invitation to a room, a post
 * sent to a friend, a number typed into the search. The people and their friendships are set up
 * directly in the service, while sending and opening go through the pages. Since the app learns of
 * friends when it starts, the page is reloaded after the follows are made and before anything is
 * shared.
 */
import { setFollow } from '#server/contacts/follows';
import { peopleIn } from '#server/room/presence';
import { createRoom } from '#server/room/rooms';
import { expect, test } from './vemo';

test('a friend gets an invitation to a room, and it leads there', async ({ page, vemo, browser }) => {
  test.slow(); // two browsers, and friends are synced a few seconds after the start
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  const other = await browser.newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben' });
  // They follow each other, both ways, before Ana looks for Ben among her friends.
  setFollow(vemo, ana.uid, ben.uid);
  setFollow(vemo, ben.uid, ana.uid);
  const room = createRoom(vemo, { ownerUid: ana.uid, name: 'Tea at Ana’s', tabId: 101 });
  await page.reload();

  await page.goto(`/#/channel_live?channel_id=${room}`);
  await page.getByRole('button', { name: 'Share' }).click();
  await page.getByRole('region', { name: 'Friends' }).getByRole('checkbox', { name: 'Ben' }).check();
  await page.getByRole('button', { name: 'Send (1)' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await other.goto('/#/main');
  await other.getByRole('button', { name: 'Chat' }).last().click();
  // The app may keep several pages in the document at once, so the same text can be there unseen.
  // Only what is visible can be tapped.
  await other.getByText('Ana').filter({ visible: true }).first().click();
  await other.getByText('Tea at Ana’s').filter({ visible: true }).first().click();
  // Ana's page never left the room, so the count reaches 2 when Ben has come in. The service is
  // asked repeatedly because his entering takes a moment after the tap.
  await expect.poll(() => peopleIn(vemo, room)).toBe(2);
});

test('a post that was sent to a friend leads to the post', async ({ page, vemo }) => {
  test.slow(); // friends are synced a few seconds after the start
  // Ben needs no browser here, as Ana opens the post from her own side of the chat.
  const { uid: ben } = vemo.newPerson({ nickname: 'Ben' });
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  setFollow(vemo, ana.uid, ben);
  setFollow(vemo, ben, ana.uid);
  await page.reload();
  await page.getByRole('button', { name: 'Discover' }).click();
  await page.getByRole('article').filter({ hasText: 'Lost eleven rounds' }).getByRole('button', { name: 'Share' }).click();
  await page.getByRole('region', { name: 'Friends' }).getByRole('checkbox', { name: 'Ben' }).check();
  await page.getByRole('button', { name: 'Send (1)' }).click();
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await page.goto(`/#/chat?uid=${ben}`);
  await expect(page.getByRole('article')).toHaveCount(0); // the list of posts is out of the way
  await page
    .getByRole('listitem')
    .getByRole('button', { name: /Lost eleven rounds/ })
    .click();
  // The heading belongs to the opened post, so it shows that the message led there and isn't
  // merely a preview.
  await expect(page.getByRole('heading', { name: 'Comments (0)' })).toBeVisible();
});

test('one finds a person by their number, and follows them', async ({ page, vemo }) => {
  const { uid } = vemo.newPerson({ nickname: 'Zoe' });
  // The number people search for is the profile's `username`, which is read from the database
  // because the test knows just the `uid`.
  const { username } = vemo.database.get<{ username: string }>('SELECT username FROM profile WHERE uid = ?', [uid])!;
  await vemo.signUp(page, { nickname: 'Ana' });
  await page.getByRole('button', { name: 'Search' }).first().click();
  await page.getByRole('searchbox').fill(username);
  await page.keyboard.press('Enter');
  // The row is looked up anew each time it is used, so the last check sees it as it is after the
  // tap. 'Following' is a longer word than the button's 'Follow', so the old label can't satisfy
  // it.
  const zoe = page.getByRole('listitem').filter({ hasText: 'Zoe' });
  await zoe.getByRole('button', { name: 'Follow' }).click();
  await expect(zoe).toContainText('Following');
});
