/*
 * Plays a chat between two people and a chat in a room, and checks what a screen reader is told
 * and whether the keyboard leads through. What others write is sent by calling the server's
 * functions, while what Ana writes goes through the page. A recorder placed in the page before it
 * loads gathers the added paragraphs, and both journeys compare that record as a whole at the end.
 */
import { PeerType } from '#proto/messenger/peer_pb';
import { createPerson } from '#server/account/accounts';
import { sendMessage } from '#server/chat/messages';
import { sayInRoom } from '#server/room/chat';
import { createRoom } from '#server/room/rooms';
import { expect, type Page, test } from './vemo';

/** Keeps what a screen reader is told of by itself. */
async function listenTo(page: Page): Promise<() => Promise<string[]>> {
  // The script runs before the page's own scripts, so `attachShadow` is already replaced when the
  // app first calls it.
  await page.addInitScript(() => {
    const told: string[] = [];
    Object.assign(window, { told });
    const { attachShadow } = Element.prototype;
    // An observer on the document doesn't see into shadow roots, so a root gets its own as it is
    // attached.
    Element.prototype.attachShadow = function (init) {
      const root = attachShadow.call(this, init);
      const hear = (changes: MutationRecord[]) => {
        // A paragraph counts when it is itself the added node; one inside an added wrapper would
        // be missed.
        for (const { addedNodes } of changes) for (const node of addedNodes) if (node.nodeName === 'P') told.push(node.textContent ?? '');
      };
      new MutationObserver(hear).observe(root, { childList: true, subtree: true });
      return root;
    };
  });
  // This hands over a copy of the list as it stands at the call, which is why the tests poll it.
  return () => page.evaluate(() => (window as unknown as { told: string[] }).told);
}

test('new messages are told once and in order, and what can be done with one opens by keyboard', async ({ page, vemo }) => {
  const told = await listenTo(page);
  const olivia = createPerson(vemo, { nickname: 'Olivia' });
  const me = await vemo.signUp(page, { nickname: 'Ana' });
  const end = (id: bigint) => ({ type: PeerType.USER, id });
  const say = (content: string) =>
    sendMessage(vemo, { sender: end(olivia), receiver: end(me.uid), payload: { content: { case: 'textMessage', value: { content } } } });
  // Sent before the chat is open, so it belongs to the history and is missing from the list
  // expected below.
  say('Good morning!');
  await page.goto(`/#/chat?uid=${olivia}`);
  await expect(page.getByText('Good morning!')).toBeVisible();
  say('It rains.');
  await expect(page.getByText('It rains.')).toBeVisible();
  await page.getByRole('textbox').fill('Here, too');
  await page.keyboard.press('Enter');
  // The whole list is compared, so a line told twice or in the wrong order fails too.
  await expect.poll(told).toEqual(['Olivia: It rains.', 'Here, too']);

  await page.getByRole('log').focus();
  // Of the three messages, two steps up from the log reach the one before the last, "It rains."
  for (const key of ['ArrowUp', 'ArrowUp', 'Enter']) await page.keyboard.press(key);
  await expect(page.getByRole('button', { name: 'Copy' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('group').filter({ hasText: 'It rains.' })).toBeFocused();
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Reply' }).press('Enter');
  await expect(page.getByRole('textbox')).toBeFocused();
});

test('a room’s chat is told in the same way, and who writes by keyboard comes back to where they were', async ({ page, vemo }) => {
  const told = await listenTo(page);
  const uid = createPerson(vemo, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Long talk', tabId: 101 });
  const say = (message: string) => sayInRoom(vemo, roomId, uid, { content: { case: 'text', value: { message } } });
  // These forty lines are there before Ana enters, and none of them may be told.
  for (let line = 1; line <= 40; line++) say(`Line ${line}.`);
  await vemo.signUp(page, { nickname: 'Ana', open: `/#/channel_live?channel_id=${roomId}` });
  const log = page.getByRole('log');
  await expect(log.getByText('Line 40.')).toBeVisible();
  await expect(page).toHaveTitle('Long talk · Vemo');
  say('Something new.');
  await expect(log.getByText('Something new.')).toBeVisible();
  const write = page.getByRole('button', { name: 'Hi~' });
  await write.press('Enter');
  await expect(page.getByRole('textbox', { name: 'Say something' })).toBeFocused();
  await page.keyboard.type('Hello!');
  await page.keyboard.press('Enter');
  await expect(log.getByText('Hello!')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(write).toBeFocused();
  await expect.poll(told).toEqual(['Olga: Something new.', 'Ana: Hello!']);
});
