/*
 * Takes people through rooms: entering, sitting down, being put out, minimising, leaving, asking
 * for a seat and opening the gifts. Rooms are made on the server and opened by link, and the seats
 * and texts on the pages show what each person gets to see. The last test measures the layout with
 * two functions that run inside the browser, so these can use only their argument and the page's
 * globals.
 */
import { createRoom, roomOf } from '#server/room/rooms';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { sitDown } from '#server/world/world';
import { expect, type Page, test, type Vemo } from './vemo';

const seat = (page: Page, place: number) => page.locator(`[data-seat="${place}"]`);
const roomLink = (roomId: bigint) => `/#/channel_live?channel_id=${roomId}`;

test('a third enters with the password after a wrong one, sits down, and the owner puts them out', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: owner.uid, name: 'Tea for three', tabId: 101, password: '4711' });
  await page.goto(roomLink(roomId));
  await expect(seat(page, 1)).toContainText('Olga'); // the owner sits on the host's seat at once

  const third = await browser.newPage();
  await vemo.signUp(third, { nickname: 'Theo', gender: 1, open: roomLink(roomId) });
  const password = third.getByRole('textbox', { name: 'Password' });
  // No button is tapped: filling in the four digits is enough to send them. The next fill replaces
  // the old value instead of adding to it.
  await password.fill('1234');
  await expect(third.getByText('The password is wrong')).toBeVisible();
  await password.fill('4711');
  await seat(third, 4).click();
  await expect(seat(third, 4)).toContainText('Theo');

  await seat(page, 4).click();
  await page.getByRole('button', { name: 'Settings' }).click();
  // Starts watching before the tap, because the notice may be gone again soon after. It is awaited
  // once the tap is done.
  const told = expect(third.getByText('You have been kicked out of the room')).toBeVisible();
  await page.getByRole('button', { name: /kick out/i }).click();
  await told;
  await expect(seat(page, 4)).not.toContainText('Theo');
  await expect(third.getByRole('button', { name: 'Discover' })).toBeVisible();
});

test('a minimised room goes on, and leaving it ends it', async ({ page, vemo }) => {
  const { uid } = await vemo.signUp(page, { nickname: 'Mina' });
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Late talk', tabId: 101 });
  await page.goto(roomLink(roomId));
  await expect(seat(page, 1)).toContainText('Mina');

  await page.getByRole('button', { name: 'Minimize' }).click();
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
  await page.reload();
  // After the reload the room is open again without a tap, although it was minimised.
  await expect(seat(page, 1)).toContainText('Mina');

  await page.getByRole('button', { name: 'Minimize' }).click();
  await page.getByRole('button', { name: 'Discover' }).click();
  await page.getByRole('button', { name: 'Late talk' }).click();
  await expect(seat(page, 1)).toContainText('Mina');

  await page.getByRole('button', { name: 'Exit' }).click();
  // The button that opens the dialog is called Exit as well, so the search stays inside the
  // dialog.
  await page.getByRole('dialog').getByRole('button', { name: 'Exit' }).click();
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
  // Holds at once for an absent element, so it means something only after Discover has shown that
  // the page is back.
  await expect(page.getByRole('button', { name: 'Late talk' })).toBeHidden();
});

test('a listener asks for a seat on the open stage, and the owner gives one', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: owner.uid, name: 'Open stage', tabId: 106 });
  await page.goto(roomLink(roomId));

  const guest = await browser.newPage();
  await vemo.signUp(guest, { nickname: 'Gil', gender: 1, open: roomLink(roomId) });
  await guest.getByRole('button', { name: 'Take the mic' }).click();
  await expect(guest.getByText('1 waiting')).toBeVisible();

  // The guest joined the queue with a button of this name; the owner finds the Invite button
  // behind it.
  await page.getByRole('button', { name: 'Take the mic' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Invite', exact: true }).click();
  await expect(guest.locator('[data-seat]').filter({ hasText: 'Gil' })).toBeVisible();
  // Whoever is given a seat starts with the microphone off.
  await expect(guest.getByRole('button', { name: 'Microphone', pressed: false })).toBeVisible();
});

/** A room in which others sit already. */
function openRoom(vemo: Vemo, name: string, options: { tabId?: number; seatCount?: number } = {}): bigint {
  const host = vemo.newPerson({ nickname: `Host of ${name}` });
  // The options are spread last and win: { tabId: 106 } replaces 101, while { seatCount: 19 }
  // leaves it.
  const id = createRoom(vemo, { ownerUid: host.uid, name, tabId: 101, ...options });
  for (const { uid } of [host, vemo.newPerson({ nickname: 'Amara' })]) {
    // Each person is brought into the room before taking a seat in it.
    vemo.bringInto(id, uid);
    sitDown(vemo, id, uid);
  }
  return id;
}

test('two quick taps on the gifts give nothing, and another room is entered from the one before', async ({ page, vemo }) => {
  const [tea, coffee] = [openRoom(vemo, 'Tea'), openRoom(vemo, 'Coffee')];
  const { uid } = await vemo.signUp(page, { open: roomLink(tea), patient: true });
  // With an empty purse, the unchanged balance below would prove nothing.
  moveCoins(vemo, { requestId: 'pocket', to: uid, amount: 500, reason: 'top up' });
  // The second tap comes while the gifts' code is still on its way.
  await page.route(/\/GiftPanel-/, async (route) => {
    await new Promise((arrived) => setTimeout(arrived, 1500));
    await route.continue();
  });
  // The delay applies to each press and to the pause between them, so the taps end at about 650
  // and 1950 ms. Code asked for by the first one is held for 1500 ms, until about 2150.
  await page.getByRole('button', { name: 'Gift', exact: true }).click({ clickCount: 2, delay: 650 });
  await expect(page.getByRole('button', { name: /Rose/ })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Minimize' }).click();
  expect(balanceOf(vemo, uid)).toBe(500n);

  await page.getByRole('button', { name: 'Discover' }).waitFor();
  await page.goto(roomLink(coffee));
  await expect(page.getByRole('log')).toContainText('Host of Coffee');
});

/** Whether the whole bar can be seen and tapped. */
const isInSight = (bar: Element): boolean =>
  [...bar.querySelectorAll('button')].every((button) => {
    const { top, left, right, bottom, width } = button.getBoundingClientRect();
    // A button without width is not drawn and does not count. In a window 390 wide, one from 350
    // to 398 fails. A bar without buttons passes.
    return !width || (top >= 0 && left >= 0 && right <= innerWidth && bottom <= innerHeight);
  });

/** The buttons that something else lies over, by their names. */
function coveredButtons(room: Element): string[] {
  const isInPlace = (button: Element, x: number, y: number) => {
    for (let frame = button.parentElement; frame; frame = frame.parentElement) {
      const { left, right, top, bottom } = frame.getBoundingClientRect();
      // A point outside a frame that clips its content is merely scrolled away, not covered.
      // Frames with visible overflow clip nothing and are passed over.
      if (getComputedStyle(frame).overflow !== 'visible' && (x < left || x > right || y < top || y > bottom)) return false;
    }
    return true;
  };
  // Leaves out buttons inside an inert part and those that carry aria-hidden themselves.
  return [...room.querySelectorAll('button:not([inert] *, [aria-hidden])')].flatMap((button) => {
    const { left, top, width, height } = button.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    // Tests the centre: left 100 and width 40 give x = 120. The topmost element there may be the
    // button or something inside it, such as an icon. Outside the window it is null, which no
    // button contains, so that button is reported.
    const isFree = !width || !isInPlace(button, x, y) || button.contains(document.elementFromPoint(x, y));
    return isFree ? [] : (button.ariaLabel ?? button.textContent);
  });
}

test('microphone, chat and gifts are at hand in every room on every screen', async ({ page, vemo }) => {
  test.slow();
  await vemo.signUp(page);
  for (const options of [{ seatCount: 19 }, { tabId: 106 }, { tabId: 202 }, { tabId: 301 }]) {
    const id = openRoom(vemo, 'Crowded', options);
    vemo.database.run('UPDATE room SET counts_charm = 1 WHERE id = ?', [id]);
    await page.goto(roomLink(id));
    // Rooms from earlier rounds may still be in the document, and all have the same name, so the
    // display id picks the right one.
    const room = page.locator('[data-page="channel_live"][data-state=shown]:not([inert])', {
      hasText: String(roomOf(vemo, id).display_id),
    });
    await expect(room.locator('[data-seat]').first()).toBeVisible();
    // Comparing with an empty list makes a failure name the covered buttons. From the second round
    // on, the window still has the last size set below, 195 x 422.
    await expect.poll(() => room.evaluate(coveredButtons)).toEqual([]);
    for (const [width, height] of [
      [390, 664],
      [844, 390],
      [320, 640],
      [195, 422],
    ] as const) {
      await page.setViewportSize({ width, height });
      await expect.poll(() => page.locator('footer').evaluate(isInSight), `${width} x ${height}`).toBe(true);
    }
    await page.locator('footer').getByRole('button', { name: 'Gift' }).click();
    // Checked at the smallest of the sizes, which the loop above left; a tenth of the button may
    // be cut off.
    await expect(page.getByRole('button', { name: /^Send/ })).toBeInViewport({ ratio: 0.9 });
    await page.keyboard.press('Escape');
  }
});
