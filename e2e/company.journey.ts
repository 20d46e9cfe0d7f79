/*
 * Lets a new user open a room alone in the browser and waits until someone answers her in the
 * chat. The duties that bring company and talk are run by a timer in the test itself, on a copy of
 * the service whose clock runs faster.
 */
import { talkWithGuests } from '#server/room/life/conversation';
import { keepCompany } from '#server/room/life/visits';
import { keepBeat } from '#server/world/life';
import { expect, test } from './vemo';

/** Time in the world of the service, where people otherwise stand still, passes so many times as fast. */
const HASTE = 4;

test('somebody who opens a room alone soon has company, and is answered', async ({ page, vemo }) => {
  const began = Date.now();
  // Only the clock is replaced, the spread keeps the rest: two real seconds after began read as
  // eight.
  const hasty = { ...vemo, now: () => began + (Date.now() - began) * HASTE };
  const duties = keepBeat(hasty, [{ besideGuests: keepCompany }, { besideGuests: talkWithGuests }]);
  const beat = setInterval(() => {
    for (const duty of duties) duty(hasty);
  }, 500);
  try {
    await vemo.signUp(page, { nickname: 'Mia', language: 'en', open: '/#/createRoomAndPost' });
    await page.getByRole('button', { name: 'Start', exact: true }).click();
    const chat = page.getByRole('log');
    await expect(chat.getByText(/Mia/).first()).toBeVisible();
    await page.getByRole('button', { name: 'Hi~' }).click();
    await page.getByRole('textbox', { name: 'Say something' }).pressSequentially('Hello! Are you a real person?');
    await page.keyboard.press('Enter');
    await expect(chat.getByText(/own people, not a real one|played by Vemo|Not a real person/)).toBeVisible();
  } finally {
    // Also when an expectation fails, else the timer would go on calling the duties.
    clearInterval(beat);
  }
});
