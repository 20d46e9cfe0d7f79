/*
 * Tests the chat of a room from both sides: writing, mentioning and closing it with two people,
 * then reading back through a long talk with one. The first test types on the pages, while the
 * second lets the server say the lines, so that it decides exactly when a new one arrives.
 */
import { createPerson } from '#server/account/accounts';
import { sayInRoom } from '#server/room/chat';
import { createRoom } from '#server/room/rooms';
import { expect, type Page, test } from './vemo';

const write = async (page: Page, text: string) => {
  // The text field appears only after this button is tapped, so the room must be in front and its
  // chat open.
  await page.getByRole('button', { name: 'Hi~' }).click();
  await page.getByRole('textbox', { name: 'Say something' }).pressSequentially(text);
  await page.keyboard.press('Enter');
};

test('two people write in a room and mention each other, and the owner closes the chat', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Olga' });
  const open = `/#/channel_live?channel_id=${createRoom(vemo, { ownerUid: owner.uid, name: 'Tea', tabId: 101 })}`;
  await page.goto(open);
  const guest = await browser.newPage();
  await vemo.signUp(guest, { nickname: 'Theo', open });
  const [mine, theirs] = [page.getByRole('log'), guest.getByRole('log')];

  await write(page, 'Who wants a cup?');
  await expect(theirs.getByText('Who wants a cup?')).toBeVisible();
  await theirs.getByRole('button', { name: 'Olga', exact: true }).last().click({ delay: 700 });
  await guest.getByRole('textbox', { name: 'Say something' }).pressSequentially('me!');
  await guest.keyboard.press('Enter');
  await expect(mine.getByText('@Olga me!')).toBeVisible();

  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Close the chat' }).click();
  await expect(theirs.getByText('The public chat of this room is closed')).toBeVisible();
  await guest.getByRole('button', { name: 'Hi~' }).click();
  // The log holds the same sentence, so this looks only at the notice that answers the tap.
  await expect(guest.getByRole('status').getByText('The public chat of this room is closed')).toBeVisible();
  await expect(guest.getByRole('textbox', { name: 'Say something' })).toBeHidden();
});

test('whoever reads older lines is not moved, and is told of new ones', async ({ page, vemo }) => {
  const uid = createPerson(vemo, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Long talk', tabId: 101 });
  const say = (message: string) => sayInRoom(vemo, roomId, uid, { content: { case: 'text', value: { message } } });
  // Said before Olga signs up, so she finds a full log that opens at its end.
  for (let line = 1; line <= 60; line++) say(`Line ${line}.`);
  await vemo.signUp(page, { open: `/#/channel_live?channel_id=${roomId}` });
  const log = page.getByRole('log');
  await expect(log.getByText('Line 60.')).toBeInViewport({ timeout: 30_000 });

  await log.hover();
  const read = log.getByText('Line 48.');
  // Older lines are drawn on the way up to them.
  await expect(async () => {
    await page.mouse.wheel(0, -300);
    await expect(read).toBeInViewport({ timeout: 500 });
  }).toPass();
  await expect(page.locator('html:not([data-scrolls])')).toBeAttached(); // the list rests
  // The box is compared exactly below, so any scrolling still going on would spoil it.
  const before = await read.boundingBox();
  say('Something new.');
  const news = page.getByRole('button', { name: 'New message' });
  // The button proves that the new line has arrived; measuring earlier could pass before anything
  // had a chance to move.
  await expect(news).toBeVisible();
  expect(await read.boundingBox()).toEqual(before);
  await news.click();
  await expect(log.getByText('Something new.')).toBeInViewport();
});
