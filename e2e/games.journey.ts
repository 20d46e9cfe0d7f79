/*
 * Plays three games of a room through the browser: Ludo, drawing and guessing, and a lucky wheel.
 * Rooms, follows and coins are set up directly on the service, and from then on people act only
 * through their pages. A game runs in an iframe, so its buttons are reached through a frame
 * locator while chat, invitations and leaving belong to the page around it. In the first two tests
 * a second browser page shows what the other player gets to see.
 */
import { setFollow } from '#server/contacts/follows';
import { createRoom } from '#server/room/rooms';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { expect, test } from './vemo';

test('somebody invites a friend into a room, and they play', async ({ page, browser, vemo }) => {
  test.slow(); // two browsers, a room and a game
  const owner = vemo.newPerson({ nickname: 'Host' });
  const room = createRoom(vemo, { ownerUid: owner.uid, name: 'Ludo night', tabId: 301 });
  const other = await browser.newPage();
  // Ben is signed up without an address of the room: he is to get there by the invitation alone.
  const ben = await vemo.signUp(other, { nickname: 'Ben' });
  const ana = await vemo.signUp(page, { nickname: 'Ana', open: `/#/channel_live?channel_id=${room}` });
  // Followed both ways before the list of people to invite is opened.
  setFollow(vemo, ana.uid, ben.uid);
  setFollow(vemo, ben.uid, ana.uid);

  // She sits down and joins by herself.
  const game = page.frameLocator('iframe');
  await expect(game.getByText('Ana')).toBeVisible({ timeout: 60_000 });
  await page.getByRole('button', { name: 'Invite', exact: true }).click();
  const sheet = page.getByRole('dialog');
  // Here exact matters: once Ben is asked, the button reads Invited, which a loose match would
  // find as well.
  await sheet.getByRole('button', { name: 'Invite', exact: true }).click();
  await other.getByRole('button', { name: 'Ludo night' }).click();
  await expect(sheet.getByRole('button', { name: 'Invited' })).toBeVisible();
  await page.goBack();

  await game.getByRole('button', { name: 'Start' }).click();
  await game.getByRole('button', { name: 'Throw the die' }).click();
  const bens = other.frameLocator('iframe');
  // Ana has thrown, and the turn has to reach the other browser.
  await expect(bens.getByRole('button', { name: 'Throw the die' })).toBeVisible();

  // The match goes on while she looks at home, and she is asked before she leaves it.
  await page.getByRole('button', { name: 'Minimize' }).click();
  await page.getByRole('button', { name: 'Ludo night', exact: true }).click();
  await expect(game.getByRole('button', { name: 'Throw the die' })).toBeVisible();
  await page.getByRole('button', { name: 'Exit', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Exit' }).click();
  // Leaving takes three buttons named Exit. The text tells the last question from the dialog
  // before it, which may still be sliding away.
  await page.getByRole('dialog').filter({ hasText: 'the others play on without you' }).getByRole('button', { name: 'Exit' }).click();
  // Two were playing, so with Ana gone there is nothing left for Ben to throw.
  await expect(bens.getByRole('button', { name: 'Throw the die' })).toBeHidden();
});

test('one draws, the other finds the word, and then it is their turn', async ({ page, browser, vemo }) => {
  test.slow();
  const owner = vemo.newPerson({ nickname: 'Host' });
  const room = createRoom(vemo, { ownerUid: owner.uid, name: 'Art class', tabId: 302 });
  const open = `/#/channel_live?channel_id=${room}`;
  const other = await browser.newPage();
  await vemo.signUp(page, { nickname: 'Ana', open });
  const game = page.frameLocator('iframe');
  // Ana has to be in the game before Ben comes, else it would be chance who draws first.
  await expect(game.getByText('Ana')).toBeVisible({ timeout: 60_000 });
  await vemo.signUp(other, { nickname: 'Ben', open });
  const bens = other.frameLocator('iframe');
  await game.getByRole('button', { name: 'Start' }).click();

  await expect(game.locator('#paper')).toBeVisible();
  await game.locator('#paper').waitFor();
  const paper = (await game.locator('#paper').boundingBox())!;
  await page.mouse.move(paper.x + 60, paper.y + 60);
  await page.mouse.down();
  // A line of 140 by 100 px in ten moves, as a single jump would give the game just one point to
  // draw to.
  await page.mouse.move(paper.x + 200, paper.y + 160, { steps: 10 });
  await page.mouse.up();
  // A canvas nobody has drawn on holds only zeros, so one byte above zero shows that the line has
  // arrived at Ben's.
  const isDrawnOn = () =>
    bens.locator('#paper').evaluate((canvas: HTMLCanvasElement) =>
      canvas
        .getContext('2d')!
        .getImageData(0, 0, 1000, 1000)
        .data.some((value) => value > 0),
    );
  await expect.poll(isDrawnOn).toBe(true);
  // The one who draws sees no chat.
  await expect(page.getByRole('log')).toBeHidden();

  // Read from the drawer's frame, as the word differs from game to game. Ben then types it into
  // the page, outside the iframe.
  const word = await game.locator('#word').textContent();
  await other.getByPlaceholder('What is it?').fill(word!);
  await other.getByPlaceholder('What is it?').press('Enter');
  // Now it is his turn.
  await expect(bens.getByRole('button', { name: 'Wipe' })).toBeVisible();
  // The parts are swapped: the field to guess in, which Ben used a moment ago, is now Ana's.
  await expect(page.getByPlaceholder('What is it?')).toBeVisible();
});

test('somebody tries their luck at the wheel of a room, and what it shows is what they have', async ({ page, vemo }) => {
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  // The uid makes the request id one of her own, apart from those of other people.
  moveCoins(vemo, { requestId: `pocket money ${ana.uid}`, to: ana.uid, amount: 500, reason: 'top up' });
  const room = createRoom(vemo, { ownerUid: ana.uid, name: 'Fair', tabId: 101 });
  await page.goto(`/#/channel_live?channel_id=${room}`);
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Lucky wheel' }).click();
  const game = page.getByRole('dialog').frameLocator('iframe');
  await game.getByRole('radio', { name: '100' }).click();
  await game.getByRole('button', { name: 'Spin' }).click();
  // The balance below is read just once, when the expectation is built, so the payment has to be
  // booked before. Read too early it would be 500, and the page would be compared with an old
  // number.
  await expect.poll(() => vemo.database.get("SELECT 1 FROM payment WHERE reason = 'lucky wheel'")).toBeTruthy();
  // The prize is up to chance, so the number comes from the wallet: with a stake of 100 and
  // nothing won, the button would read "400 +".
  await expect(game.getByRole('button', { name: 'Recharge' })).toHaveText(`${balanceOf(vemo, ana.uid)} +`);
  await game.getByRole('button', { name: '×' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
});
