/*
 * Follows conversations between two people: messages with and without a network, the many kinds of
 * message, blocking, an invitation to a game, and becoming a couple. Some journeys use two browser
 * pages; in others the second person exists on the server alone and acts through its functions.
 * Results are read from the pages, and for rooms and couples also from the server's own state.
 */
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { sendEveryKind } from '#server/chat/testing';
import { partnerOf } from '#server/contacts/couples';
import { bringCloser } from '#server/contacts/intimacy';
import { peopleIn } from '#server/room/presence';
import { createRoom } from '#server/room/rooms';
import { callAs } from '#server/testing';
import { expect, test } from './vemo';

test.use({ serviceWorkers: 'allow' }); // the app starts without a network here

test('two people write to each other, and what is written without a network arrives later, once', async ({ page, browser, vemo }) => {
  test.slow(); // two browsers, and one of them starts again without a network
  const ben = await vemo.signUp(page, { nickname: 'Ben' });
  const other = await browser.newPage();
  const ana = await vemo.signUp(other, { nickname: 'Ana', open: `/#/chat?uid=${ben.uid}` });
  const write = async (on: typeof page, text: string) => {
    await on.getByRole('textbox').fill(text);
    await on.keyboard.press('Enter');
    await expect(on.getByRole('textbox')).toBeEmpty(); // the text stands among the messages only
  };

  await write(other, 'Hi Ben!');
  await page.goto(`/#/chat?uid=${ana.uid}`);
  await expect(page.getByText('Hi Ben!')).toBeVisible();
  await write(page, 'Hello Ana');
  await expect(other.getByText('Hello Ana')).toBeVisible();

  // This has to hold before the network goes: until '/' is stored the match gives undefined, and
  // the reload below would have no page to show.
  await expect.poll(() => page.evaluate(async () => Boolean(await caches.match('/')))).toBe(true); // it can start again
  await page.context().setOffline(true);
  await write(page, 'Are you there?');
  await expect(page.getByText('Are you there?')).toBeVisible();
  // Ana writes while Ben is cut off, so his page can get this only after it is connected again.
  await write(other, 'Tea at five?');
  await page.reload();
  // This browser believes itself online after a reload, until it is told once more.
  const network = await page.context().newCDPSession(page);
  // The -1 values set no limit on the speed; `offline` alone does the cutting.
  await network.send('Network.emulateNetworkConditions', { offline: true, latency: 0, downloadThroughput: -1, uploadThroughput: -1 });
  await expect(page.getByText('No connection')).toBeVisible();
  await expect(page.getByText('Hello Ana')).toBeVisible({ timeout: 20_000 });

  // The network was cut twice, by this session and by the context, so both cuts are undone.
  await network.detach();
  await page.context().setOffline(false);
  await expect(page.getByText('Tea at five?')).toBeVisible({ timeout: 20_000 });
  await expect(other.getByText('Are you there?')).toBeVisible();
  // Picks the four messages out of the list items: three hold a question or exclamation mark, and
  // "Hello Ana" is found by its word.
  const texts = (on: typeof page) =>
    on
      .getByRole('listitem')
      .getByText(/\?|!|Hello/)
      .allTextContents();
  // Ana's list is read once, when all four messages are known to be there, and Ben's is polled
  // until it agrees.
  await expect.poll(() => texts(page)).toEqual(await texts(other));
  // "Are you there?" was written before "Tea at five?" but stands after it, as it reached the
  // server later. A message sent twice would make the list too long.
  expect(await texts(other)).toEqual(['Hi Ben!', 'Hello Ana', 'Tea at five?', 'Are you there?']);
});

test('whatever one can send shows on the other phone', async ({ page, vemo }) => {
  const ana = vemo.newPerson({ nickname: 'Ana' });
  const ben = await vemo.signUp(page, { nickname: 'Ben' });
  await sendEveryKind(vemo, ana.uid, ben.uid);
  await page.goto(`/#/chat?uid=${ana.uid}`);
  const conversation = page.locator('[data-page=chat]');
  await expect(conversation.getByText('Tea friends')).toBeVisible({ timeout: 20_000 });
  // One of the messages is an order, which may ask for its answer now.
  const request = page.getByRole('dialog', { name: 'You have a new order' });
  // The wheel scrolls what lies under the mouse, so the mouse has to rest on the conversation
  // first.
  await page.mouse.move(200, 400);
  const shown = [
    'You saw each other for the first time',
    'Shall we play together?',
    'A gift for you',
    'What is a confidant?',
    'I do',
    'Ranking of the week',
    'Which do you like better?',
    'I follow you now!',
  ];
  for (const text of shown) {
    // The order's dialog may come up at any moment, so a try begins by closing it. If the text
    // isn't there yet, the try scrolls up by 300 and soon gives way to the next.
    await expect(async () => {
      if (await request.isVisible()) await page.keyboard.press('Escape');
      const message = conversation.getByText(text, { exact: true });
      if (!(await message.isVisible())) await page.mouse.wheel(0, -300);
      // Checked at every place scrolled to, so a kind of message the app can't draw fails the test
      // even if its text isn't in the list above.
      await expect(conversation.getByText("This version can't show")).toBeHidden();
      await expect(message).toBeVisible({ timeout: 500 });
    }).toPass();
  }
});

test('one blocks who is a nuisance from the conversation, and lets them come near again', async ({ page, vemo }) => {
  const eve = vemo.newPerson({ nickname: 'Eve' });
  await vemo.signUp(page, { nickname: 'Ben', open: `/#/chat?uid=${eve.uid}&name=Eve` });
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Block' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  // Ben writes to the person he has just blocked; the message is held back, and the reason beside
  // it is a button that leads to the blacklist.
  await page.getByRole('textbox').fill('One more thing');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: "can't be sent because" }).click();
  const blacklist = page.locator('[data-page=mySettingBlackList]');
  await blacklist.getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  await expect(blacklist.getByRole('button', { name: 'Eve' })).toBeHidden();
});

test('two who are close call each other to a game', async ({ page, browser, vemo }) => {
  test.slow(); // two browsers and a room
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  const other = await browser.newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben', open: `/#/chat?uid=${ana.uid}` });
  // The closeness is set on the server before Ana opens the conversation in which she looks for
  // the invitation.
  bringCloser(vemo, ana.uid, ben.uid, 1000);
  const room = createRoom(vemo, { ownerUid: ana.uid, name: 'Board games', tabId: 101 });
  await page.goto(`/#/chat?uid=${ben.uid}`);
  await page.getByRole('button', { name: 'Team Invitation' }).click();
  await page.getByRole('button', { name: 'Ludo' }).click();
  // The card is found by the room's name followed by the game's, so both must stand in it.
  await other.getByRole('button', { name: /Board games.*Ludo/s }).click();
  // The server counts who is in the room: Ana and Ben make 2, so the invitation must have brought
  // both there.
  await expect.poll(() => peopleIn(vemo, room)).toBe(2);
});

test('somebody says yes to being a couple, and parts again', async ({ page, vemo }) => {
  const ben = vemo.newPerson({ nickname: 'Ben' });
  const ana = await vemo.signUp(page, { nickname: 'Ana', open: `/#/chat?uid=${ben.uid}&name=Ben` });
  // Ben has no page here, so his invitation goes through the service with his token, while Ana's
  // conversation is already open to receive it.
  await callAs(vemo, Friendship, ben.token).inviteRelation({ targetUid: ana.uid, type: RelationShipType.RelationType_CP });
  await page.getByRole('button', { name: /I want to be your.*Check/s }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Accept' }).click();
  await expect(page.getByText('I have accepted your invitation')).toBeVisible();
  await expect(page.getByRole('button', { name: 'CP LV.1' })).toBeVisible();

  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'End relationship' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByText('Relationship ended')).toBeVisible();
  // The server is asked as well, so that the bond is gone there and not just on the page.
  expect(partnerOf(vemo, ana.uid)).toBeUndefined();
});
