/*
 * Checks the home page as a person meets it: entering a room and coming back, a start from what
 * the last visit left behind, creating a room, quick match, friends, and gifts for a newcomer.
 * Each test signs up its own person through the vemo fixture and then acts through the page. Where
 * the page alone can't prove the outcome, the test reads the presence table, and where a friend is
 * needed, the server sets the follows and moves the friend.
 */
import { setFollow } from '#server/contacts/follows';
import { expect, type Page, test } from './vemo';

/**
 * A plain string matches each button whose name contains it, in capitals or not, so first() keeps
 * a click from failing when several buttons fit.
 */
const room = (page: Page, name: string) => page.getByRole('button', { name }).first();
const section = (page: Page, name: string) => page.getByRole('tab', { name });

test('one tap leads into a room, and back to the same place in the list', async ({ page, vemo }) => {
  await vemo.signUp(page, { nickname: 'Ana' });
  await expect(page.locator('ul button').first()).toBeVisible();
  // Wheel events go to whatever lies under the pointer, so the pointer has to be over the list
  // first.
  await page.mouse.move(195, 500);
  await page.mouse.wheel(0, 1500);
  await expect(page.getByRole('button', { name: 'Refresh room' })).toBeVisible();
  await page.locator('html:not([data-scrolls])').waitFor(); // the list has come to rest
  // Takes whichever room the scroll has brought to the point 100, 500, because no fixed room can
  // be relied on to be there. The point is read only once, which is why the list must be at rest
  // by now.
  const name = await page.evaluate(() => document.elementFromPoint(100, 500)?.closest('ul button')?.querySelector('bdi')?.textContent);
  const far = room(page, name!);
  // The box is measured from the edge of the viewport, so an equal box after going back means the
  // same scroll position, not just a room somewhere in view.
  const before = await far.boundingBox();
  await far.click();
  await expect(page.getByText('Room ID')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Room ID')).toBeHidden();
  // This check is repeated until the room is in view, while the box below is read a single time,
  // so the order matters.
  await expect(far).toBeInViewport();
  expect(await far.boundingBox()).toEqual(before);

  await page
    .getByRole('button', { name: 'Back to top' })
    .or(page.getByRole('button', { name: 'Refresh room' }))
    .click();
  await section(page, 'My Room').click();
  await expect(far).toBeVisible();
});

test('who opens the app again sees the rooms at once, and a tap on one counts before the app is there', async ({ page, vemo }) => {
  await vemo.signUp(page, { nickname: 'Ana' });
  // The rooms must have been written to localStorage before the reload, or there would be nothing
  // to show at once.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('last_look'))).toContain('Videoke night');
  let letGo = () => {};
  // Hands its resolve function out as letGo, so that the test decides when the home script may go
  // on its way.
  const held = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  await page.route(/\/assets\/home-.*\.js/, (route) => held.then(() => route.continue()));
  // Returns as soon as the navigation is committed, without waiting for the page to load, so that
  // the tap comes while the script is still held back.
  await page.reload({ waitUntil: 'commit' });
  await page.getByText('Videoke night').click();
  // The script is released only after the one and only tap, so the room can open only if that
  // early tap was kept.
  letGo();
  await expect(page.getByText('Room ID')).toBeVisible();
});

test('a room opened in one browser is found in another', async ({ page, browser, vemo }) => {
  test.slow(); // two apps at once
  await vemo.signUp(page, { nickname: 'Ana' });
  await page.getByRole('button', { name: 'Create Room' }).click();
  await page.getByLabel('Room Name').first().fill('Ana’s kitchen');
  await page.getByRole('button', { name: 'Birthday party' }).click();
  await page.getByRole('button', { name: 'Start' }).click();
  await expect(page.getByText('Ana’s kitchen')).toBeVisible();

  const other = await browser.newPage();
  await vemo.signUp(other, { nickname: 'Ben' });
  await other.getByRole('button', { name: 'Birthday party', exact: true }).last().click();
  await other.mouse.move(195, 500);
  await other.mouse.wheel(0, 2000); // a new room stands behind the fuller ones
  await room(other, 'Ana’s kitchen').click();
  await expect(other.getByText('Room ID')).toBeVisible();
});

test('a match leads to people', async ({ page, vemo }) => {
  const { uid } = await vemo.signUp(page, { nickname: 'Ana' });
  await page.getByRole('region', { name: 'Quick match' }).getByRole('button', { name: 'Make friends' }).click();
  await expect(page.getByText('Looking for rooms that suit you')).toBeVisible();
  await expect(page.getByText('Room ID')).toBeVisible();
  // Counts everybody in the room where Ana is now, herself included: alone she would give 1n and
  // fail, with one other person it is 2n. The count comes back as a bigint.
  const { people } = vemo.database.get<{ people: bigint }>(
    'SELECT count(*) AS people FROM presence WHERE room_id = (SELECT room_id FROM presence WHERE uid = ?)',
    [uid],
  )!;
  expect(people).toBeGreaterThan(1n);
});

test('the rooms of the last visit are there before the service has answered', async ({ page, vemo }) => {
  await vemo.signUp(page, { nickname: 'Ana' });
  const first = room(page, 'Afrobeats birthday');
  await expect(first).toBeVisible();
  await section(page, 'Game').click();
  await expect(room(page, 'Classic only, no stress')).toBeVisible();
  // A routed socket reaches no server unless its handler connects it, so an empty handler is
  // enough. It has to be in place before the reload opens a new socket.
  await page.routeWebSocket(/rpc/, () => {}); // takes every question and never answers
  await page.reload();
  await expect(first).toBeVisible();
});

test('home shows where a friend has gone, and one tap leads there', async ({ page, vemo }) => {
  const { uid: ana } = await vemo.signUp(page, { nickname: 'Ana' });
  const ben = vemo.newPerson({ nickname: 'Ben' });
  // Following goes one way, so it takes two calls for Ana and Ben to follow each other.
  setFollow(vemo, ana, ben.uid);
  setFollow(vemo, ben.uid, ana);
  const friends = page.getByRole('region', { name: 'Friends' });
  await expect(friends.getByRole('button').nth(1)).toBeVisible();
  // Ben moves only after the Friends region is filled, so the open page has to cope with a friend
  // who changes places.
  vemo.bringInto(1n, ben.uid);
  await friends.getByRole('button', { name: 'Ben' }).click();
  await expect(page.getByText('Room ID')).toBeVisible();
  const place = vemo.database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [ana]);
  expect(place?.room_id).toBe(1n);
});

test('a newcomer is given something to wear, and finds it among their things', async ({ page, vemo }) => {
  await vemo.signUp(page, { nickname: 'Ana', offers: true });
  const gifts = page.getByRole('dialog', { name: 'A gift bag for new members!' });
  await expect(gifts.getByText('Spring')).toBeVisible();
  await gifts.getByRole('button', { name: 'Go and see' }).click();
  // The things to wear are shown in a page inside an iframe, which locators on the outer page
  // don't enter by themselves.
  await expect(page.frameLocator('iframe').getByText('Spring').first()).toBeVisible();
});
