/*
 * Runs the chat feature end to end against a service in the test process: one side is the app
 * itself, signed in as "me", the other is Ben, who calls the service directly. Messages travel
 * from sendMessage or the service's own store through syncing into the device's database, and the
 * tests read them back from the conversation, the list of chats and the service. Every test starts
 * with two new people and a running session. Since news arrives on its own time, expectations
 * about it are wrapped in until, while those right after an awaited action are not.
 */
import '#freshIndexedDb';
import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { database, openUserDatabase } from '#core/database/database';
import { mentionTag } from '#core/mentions';
import { keepPersonalPush } from '#core/push/pushStream';
import { isOnline } from '#core/rpc';
import { forgetCounts } from '#core/rpc/burst';
import { appScope, endSession, sessionScope, startSession } from '#core/session';
import { forgetPerson } from '#core/store/forgetPerson';
import { storageTrouble } from '#core/store/trouble';
import { checkRelation, keepContacts } from '#features/contacts/following';
import { loadPrivacy, setPrivacyChoice } from '#features/profile/settings/privacy';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Group } from '#proto/group/group_pb';
import { CallVideoRecordPeerStatus as CallOutcome, type TextMessage } from '#proto/messenger/basic_contents_pb';
import { PayloadSchema, MessageStatus as QuoteStatus } from '#proto/messenger/message_pb';
import { Messenger, SendMessageSource } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { ChoiceValueVal, PrivacyTypeTyp } from '#proto/profile/privacy_pb';
import { deleteForOneself } from '#server/chat/deleting';
import { sendMessage as storeMessage, user } from '#server/chat/messages';
import { markNewcomer, unmarkNewcomer, wholeReward } from '#server/contacts/rewards';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { type Conversation, conversation } from './conversation/conversation';
import { createChatLimit } from './limits/chatLimit';
import { deleteConversation, markAllGreetingsRead } from './list/actions';
import { allChats, receivedGreetings, sentGreetings, unreadTotal } from './list/chatList';
import { findChatRecords } from './search/chatSearch';
import { sendFiles } from './sending/media';
import { isAnythingUnsent, removeMessage, resendMessage, sendMessage } from './sending/sending';
import { sendText } from './sending/sendText';
import { chats, getChatInfo, togglePinned } from './store/chats';
import { isMine, MessageStatus } from './store/message';
import { countUnread, loadOlderThan, savePayload } from './store/messageStore';
import { markChatRead } from './store/reading';
import { storeMessages } from './store/receive';
import { groupPeer, userPeer } from './store/session';
import { writtenText } from './store/writtenText';
import { keepGroupMessages, startMessaging } from './syncing/messaging';

const service = await connectToService();
beforeAll(async () => {
  // Bound to the scope of the app and not of a session, so it is set up once and outlasts the
  // sign-outs within the tests.
  keepPersonalPush(appScope);
});

/**
 * The calls that come with a person go straight to the service under their own token, past the
 * app's sending queue and its database.
 */
const newPerson = (nickname: string) => signedInPerson(service, { nickname }, { calls: Messenger });
let me: ReturnType<typeof newPerson>;
let ben: ReturnType<typeof newPerson>;

/**
 * The order counts: the person's database has to be open before messaging starts, and
 * sessionScope() has to be asked for after startSession, so that messaging is tied to the new
 * session. Tests call this again to play a restart.
 */
async function signIn() {
  await openUserDatabase(me.uid);
  startSession(me.uid, me.token);
  await startMessaging(sessionScope());
}
// New people for each test keep the messages, unread counts and relations of one test out of the
// next, although the service is shared by all of them.
beforeEach(async () => {
  [me, ben] = [newPerson('Ana'), newPerson('Ben')];
  await signIn();
});

/**
 * The const assertion keeps the case a literal, which is what lets the payload match one branch of
 * the message's oneof.
 */
const text = (content: string) => ({ content: { case: 'textMessage', value: { content } } }) as const;
/**
 * Counts on through the whole run, so no two messages sent with it share a client id.
 */
let clientMessageId = 0n;
/**
 * Addresses a person; tests that write to a group spread this and put their own receiver after it,
 * which then wins.
 */
const letterTo = (id: bigint, content: string) => ({
  receiver: { id, type: PeerType.USER },
  payload: text(content),
  clientMessageId: ++clientMessageId,
});
/**
 * Resolves once the service has taken the message, which says nothing yet about the app having
 * received it. Hence the until that usually follows.
 */
const hear = (content: string) =>
  ben.calls.sendMessage({ receiver: { id: me.uid, type: PeerType.USER }, payload: text(content), clientMessageId: ++clientMessageId });
/**
 * Takes the scope of the session at the moment of the call, so after signing in again a test has
 * to open the conversation anew instead of using the old one.
 */
const open = () => conversation(userPeer(ben.uid), sessionScope());
/**
 * Anything but a plain text is given by the name of its case, so a reply shows up as
 * 'replyMessage' in the expected lists.
 */
const texts = ({ messages }: Conversation) =>
  messages.value.map(({ payload: { content } }) => (content.case === 'textMessage' ? content.value.content : content.case));
const ids = (list: typeof allChats) => list.value.map(({ sessionId }) => sessionId);
/**
 * Looks at the first message shown and no other. A message that is no reply gives [undefined,
 * undefined], so a check for the deleted status also proves that there is a reply.
 */
const quoteIn = ({ messages }: Conversation) => {
  const { content } = messages.value[0]!.payload;
  const quoted = content.case === 'replyMessage' ? content.value.originMessage : undefined;
  return [quoted?.payload, quoted?.messageStatus];
};
const states = ({ messages }: Conversation) => messages.value.map(({ status }) => status);

test('what the device could not write when it came is fetched again', async () => {
  await hear('1');
  await until(() => expect(chats.value.get(`${ben.uid}_1`)?.unreadCount).toBe(1));
  // From here every transaction on the device's database is rejected, so the second message
  // arrives but can't be stored.
  const writing = vi.spyOn(database, 'transaction').mockRejectedValue(new Error('no room'));
  await hear('2');
  // Without this wait the database could be working again before the second message comes, and
  // there would be no gap to fill.
  await until(() => expect(writing).toHaveBeenCalled());
  writing.mockRestore();
  await hear('3');
  // Reads the device's store, not the screen: three ids mean that the second message was fetched
  // again once the third came.
  await until(async () => expect((await loadOlderThan(`${ben.uid}_1`, undefined, 10)).map(({ serverId }) => serverId)).toHaveLength(3));
});

test('what is written shows at once, arrives in order, and is there after a restart', async () => {
  const chat = open();
  // All three are started without waiting in between, so their order has to come from the app and
  // not from the test.
  const sent = ['1', '2', '3'].map((content) => sendMessage(userPeer(ben.uid), text(content)));
  await until(() => expect(texts(chat)).toEqual(['1', '2', '3']));
  expect(await Promise.all(sent)).toEqual([true, true, true]);
  await hear('4');
  await until(() => expect(texts(chat)).toEqual(['1', '2', '3', '4']));
  // Status 0 is what a message has once it has arrived; those still waiting have 1, as the test
  // without a network shows.
  expect(states(chat)).toEqual([0, 0, 0, 0]);
  expect((await ben.calls.sync({ sequenceId: 0n })).syncMessages).toHaveLength(4);
  // Four messages but one unread: the three of one's own don't count.
  expect(chats.value.get(`${ben.uid}_1`)).toMatchObject({ title: 'Ben', unreadCount: 1 });

  endSession();
  // Nobody is signed in on the device now, so this one can only come through the syncing of the
  // next start. With the '4' from before it makes two unread.
  await hear('5');
  await signIn();
  const later = open();
  await until(() => expect(texts(later)).toEqual(['1', '2', '3', '4', '5']));
  await until(() => expect(chats.value.get(`${ben.uid}_1`)?.unreadCount).toBe(2));
});

test('a call that was answered is no news, whatever else waits; a missed one is', async () => {
  await hear('1');
  for (const status of [CallOutcome.STATUS_OK, CallOutcome.STATUS_NOT_CONNECTED]) {
    // Stored on the service directly, the answered call before the missed one. The count goes from
    // one for the text to two for the missed call, and the answered call adds nothing.
    const payload = { content: { case: 'callRecord', value: { receiver: { status } } } } as const;
    storeMessage(service, { sender: user(ben.uid), receiver: user(me.uid), payload });
  }
  const missed = { content: { value: { receiver: { status: CallOutcome.STATUS_NOT_CONNECTED } } } };
  await until(() => expect(chats.value.get(`${ben.uid}_1`)).toMatchObject({ payload: missed, unreadCount: 2 }));
});

test('who signs out and in again finds their conversations', async () => {
  await hear('1');
  await until(() => expect(chats.value.size).toBe(1));
  await togglePinned(chats.value.get(`${ben.uid}_1`)!);
  endSession();
  // Drops what the device holds of this person, so both the message and the pin have to come back
  // from the service.
  await forgetPerson(me.uid);
  await signIn();
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['1']));
  expect(chats.value.get(`${ben.uid}_1`)?.isPinned).toBe(true);
});

test('five messages written without a network leave by themselves, and never change their order', async () => {
  const chat = open();
  // Collects each different order the screen has shown. A set drops repeats, so a single entry at
  // the end proves that no reordering flashed by.
  const orders = new Set<string>();
  // Takes the first character alone, so the text of 501 threes counts as '3' and the whole row
  // reads '12345'.
  const own = () => chat.messages.value.filter(isMine).map(({ payload: { content } }) => (content.value as TextMessage).content[0]);
  isOnline.value = false;
  const write = (contents: string[]) => contents.map((content) => sendMessage(userPeer(ben.uid), text(content)));
  const sent = write(['1', '2', '3'.repeat(501)]); // the third is too long: the service refuses it
  // Status 1 is that of a message waiting to be sent.
  await until(() => expect(states(chat)).toEqual([1, 1, 1]));
  await hear('Are you there?');
  await until(() => expect(texts(chat)).toHaveLength(4));
  sent.push(...write(['4', '5']));
  await until(() => expect(own().join('')).toBe('12345'));
  expect(isAnythingUnsent()).toBe(true);
  // A subscriber to a signal is called at once with the present value and then at each change, so
  // the order before the network returns is recorded too. The session's scope owns the
  // subscription and ends it.
  sessionScope().own(chat.messages.subscribe(() => void orders.add(own().join(''))));
  isOnline.value = true;
  // The refused third gives false and doesn't hold up the fourth and fifth behind it.
  expect(await Promise.all(sent)).toEqual([true, true, false, true, true]);
  expect(isAnythingUnsent()).toBe(false);
  expect([...orders]).toEqual(['12345']);
  // The service had Ben's message before any of the five, so it stands above them, though three
  // were written earlier.
  expect(texts(chat)[0]).toBe('Are you there?');
});

test('a message that fails says so, and arrives once when it is sent again', async () => {
  const chat = open();
  // Makes the service's own database refuse every new message, so the request gets through but
  // fails there. The trigger has to be dropped before the message is sent again.
  service.database.run('CREATE TRIGGER closed BEFORE INSERT ON message BEGIN SELECT RAISE(ABORT, "closed"); END');
  expect(await sendMessage(userPeer(ben.uid), text('Hi'))).toBe(false);
  service.database.run('DROP TRIGGER closed');
  expect(states(chat)).toEqual([MessageStatus.failed]);
  // The failed message itself is handed back rather than its text, so the list keeps one entry
  // that turns from failed to normal.
  expect(await resendMessage(chat.messages.value[0]!)).toBe(true);
  expect([texts(chat), states(chat)]).toEqual([['Hi'], [MessageStatus.normal]]);
  expect((await ben.calls.sync({ sequenceId: 0n })).syncMessages).toHaveLength(1);
});

test('whose device has no room for a picture is told so', async () => {
  // Fails the first put only; later writes, also those of other tests, reach the real store again.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await sendFiles(userPeer(ben.uid), [new File(['png'], 'a.png', { type: 'image/png' })]);
  expect(storageTrouble.value).toBe('full');
});

test('a message deleted on one device goes on the other, and takes the quotes of it along', async () => {
  await hear('Look!');
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['Look!']));
  chat.draft.setReferredMessage(chat.messages.value[0]);
  await sendText(chat, 'Wow');
  // Quoted once more but not sent, so the deletion has to clear two places: the reply already in
  // the conversation and the quote still in the draft.
  chat.draft.setReferredMessage(chat.messages.value[0]);
  const elsewhere = callAs(service, Messenger, me.token, 'other device');
  await elsewhere.deleteMessage({ target: { target: { case: 'msgId', value: chat.messages.value[0]!.serverId } } });
  await until(() => expect(texts(chat)).toEqual(['replyMessage']));
  // The reply stays, but the quote in it loses its payload and carries the deleted status instead.
  expect(quoteIn(chat)).toEqual([undefined, QuoteStatus.MESSAGE_STATUS_DELETE]);
  expect(chat.draft.quoted.value).toBeUndefined();
});

test('a conversation deleted on one device is gone on the others too, whichever way its past is fetched', async () => {
  await hear('The secret recipe');
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['The secret recipe']));
  await callAs(service, Messenger, me.token, 'other device').deleteMessage({ target: { target: { case: 'uid', value: ben.uid } } });
  await until(() => expect(chats.value.size).toBe(0));
  // The conversation was open all the while and has to empty itself, not just leave the list.
  expect(texts(chat)).toEqual([]);
  const isFound = async () => (await findChatRecords('recipe', 3)).length > 0;
  expect(await isFound()).toBe(false);

  // On a new device the deletion comes first, and what it deleted a page later.
  endSession();
  await forgetPerson(me.uid);
  const own = user(me.uid);
  for (let i = 0; i < 100; i++) storeMessage(service, { sender: own, receiver: own, payload: letterTo(me.uid, `Note ${i}`).payload });
  await signIn();
  // Checked without until: when signIn has resolved, neither the list nor the search may know the
  // old conversation, not even for a moment.
  expect([chats.value.has(`${ben.uid}_1`), await isFound()]).toEqual([false, false]);
  await hear('Hello again');
  // One and not two: the deleted message must not be counted when its conversation begins again.
  await until(() => expect(chats.value.get(`${ben.uid}_1`)?.unreadCount).toBe(1));
  const later = open();
  await until(() => expect(texts(later)).toEqual(['Hello again']));
});

test('what somebody deletes in a group is gone from their devices alone, and so is a group whose conversation they delete', async () => {
  const { groupId } = await callAs(service, Group, ben.token).createGroup({ name: 'Tea' });
  await callAs(service, Group, me.token).joinGroupWithValidation({ groupId });
  const say = (content: string) =>
    ben.calls.sendMessage({ ...letterTo(groupId, content), receiver: { id: groupId, type: PeerType.GROUP } });
  // Keeps to the plain texts, so that any other kind of message in the group doesn't upset the
  // expected lists.
  const said = (shown: Conversation) =>
    shown.messages.value.filter(({ kind }) => kind === 'textMessage').map(({ payload }) => writtenText(payload));
  keepGroupMessages(groupId, sessionScope());
  // One after the other, because the order of the three is checked below.
  for (const word of ['One', 'Two', 'Three']) await say(word);
  const chat = conversation(groupPeer(groupId), sessionScope());
  await until(() => expect(said(chat)).toEqual(['One', 'Two', 'Three']));
  await removeMessage(chat.messages.value.find(({ payload }) => writtenText(payload) === 'Two')!);
  expect(said(chat)).toEqual(['One', 'Three']);
  const one = chat.messages.value.find(({ payload }) => writtenText(payload) === 'One')!;
  const elsewhere = callAs(service, Messenger, me.token, 'other device');
  await elsewhere.deleteMessage({ target: { target: { case: 'msgId', value: one.serverId } } });
  await until(() => expect(said(chat)).toEqual(['Three']));
  // Asks the service what this person would get, leaving out messages that carry a status such as
  // deleted. Ben still has all three; for me 'Two' went here and 'One' on the other device, which
  // leaves one.
  const seenBy = async ({ calls }: typeof ben) =>
    (await calls.syncGroupMessage({ group: { groupId } })).result!.syncMessages.filter(
      ({ message }) => message?.payload?.content.case === 'textMessage' && !message.messageStatus,
    ).length;
  expect([await seenBy(ben), await seenBy(me)]).toEqual([3, 1]);

  // Session ids in these tests are the id of the other side followed by _1 for a person and _3 for
  // a group.
  await deleteConversation(chats.value.get(`${groupId}_3`)!);
  expect([said(chat), chats.value.size]).toEqual([[], 0]);
  endSession();
  await signIn();
  keepGroupMessages(groupId, sessionScope());
  await say('Four');
  const later = conversation(groupPeer(groupId), sessionScope());
  // Listening starts afresh after the restart, yet only what was said after the deletion may
  // appear.
  await until(() => expect(said(later)).toEqual(['Four']));
});

test('a group whose chat is deleted right after the start keeps nothing of it here', async () => {
  const { groupId } = await callAs(service, Group, ben.token).createGroup({ name: 'Tea' });
  await callAs(service, Group, me.token).joinGroupWithValidation({ groupId });
  keepGroupMessages(groupId, sessionScope());
  await ben.calls.sendMessage({ ...letterTo(groupId, 'One'), receiver: { id: groupId, type: PeerType.GROUP } });
  await until(() => expect(chats.value.get(`${groupId}_3`)?.unreadCount).toBe(1));
  endSession();
  await signIn();
  // Follows the sign-in at once, with the group neither listened to nor opened in this session, so
  // the deletion has to work on what the device kept from before.
  await deleteConversation(chats.value.get(`${groupId}_3`)!);
  expect(await loadOlderThan(`${groupId}_3`, undefined, 10)).toEqual([]);
});

test('who deletes one message after the other finds those before them, in the list of chats too', async () => {
  const ids = Array.from(
    { length: 40 },
    (_, i) => storeMessage(service, { sender: user(ben.uid), receiver: user(me.uid), payload: text(`${i}`) }).messageId,
  );
  // Deletes numbers 3 to 39, which is 37 of the 40 and far more than the ten asked for below. The
  // three oldest can only turn up if the gap is skipped.
  for (const id of ids.slice(3)) deleteForOneself(service, me.uid, id);
  await until(async () =>
    expect((await loadOlderThan(`${ben.uid}_1`, undefined, 10)).map(({ serverId }) => serverId)).toEqual(ids.slice(0, 3)),
  );
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['0', '1', '2']));
  // The row in the list has to fall back to the third message, ids[2], and count the three that
  // are left as unread.
  expect(chats.value.get(`${ben.uid}_1`)).toMatchObject({ serverMsgId: ids[2], unreadCount: 3 });
});

test('what nobody is shown does not hide what was said before', async () => {
  const letter = { sender: user(ben.uid), receiver: user(me.uid) };
  storeMessage(service, { ...letter, payload: text('Hi') });
  const hidden = { content: { case: 'notShowMessage', value: {} } } as const;
  // Ends up as the id of the newest hidden message, which is used both to see that all have
  // arrived and to mark them read.
  let last = 0n;
  for (let i = 0; i < 70; i++) last = storeMessage(service, { ...letter, payload: hidden }).messageId;
  await until(async () => expect((await loadOlderThan(`${ben.uid}_1`, undefined, 1))[0]?.serverId).toBe(last));
  await me.calls.read({ target: ben.uid, msgid: last }); // else it opens where the unread ones begin
  await until(() => expect(chats.value.get(`${ben.uid}_1`)?.unreadCount).toBe(0));
  const chat = open();
  // The 70 newest messages are of a kind that isn't shown, so the conversation has to reach past
  // them to find the one text.
  await until(() => expect(texts(chat)).toEqual(['Hi']));
});

test('what a newcomer can bring still stands beside their chat after a restart, until it is offered no more', async () => {
  const award = () => chats.value.get(`${ben.uid}_1`)?.newcomerAward;
  await hear('Hi');
  markNewcomer(service, me.uid, ben.uid);
  await until(() => expect(award()).toBe(wholeReward));
  endSession();
  await signIn();
  // No until here: the award has to be known as soon as signIn resolves, from what the device
  // kept.
  expect(award()).toBe(wholeReward);
  unmarkNewcomer(service, me.uid, ben.uid, false);
  // Accepts both a missing award and one of zero.
  await until(() => expect(award()).toBeFalsy());
});

test('a failed message that is deleted leaves the list of chats as it was before', async () => {
  await hear('Hi');
  await until(() => expect(chats.value.get(`${ben.uid}_1`)?.lastText).toBe('Hi'));
  const chat = open();
  // One character over the 500 that pass, so the service refuses it. sendMessage resolves to false
  // then and doesn't throw, which lets the test go on.
  await sendMessage(userPeer(ben.uid), text('x'.repeat(501)));
  expect(chats.value.get(`${ben.uid}_1`)?.status).toBe(MessageStatus.failed);
  await removeMessage(chat.messages.value.at(-1)!);
  // The row goes back to Ben's message in full: its text, its sender and its status, not the text
  // alone.
  expect(chats.value.get(`${ben.uid}_1`)).toMatchObject({ status: MessageStatus.normal, lastText: 'Hi', senderUid: ben.uid });
});

test('what somebody has begun to write stays in the list when the only message goes', async () => {
  await sendMessage(userPeer(ben.uid), text('Hi'));
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['Hi']));
  chat.draft.text.value = 'How are';
  // The draft has to have reached the list before the message is removed, otherwise nothing would
  // hold the row there.
  await until(() => expect(getChatInfo(`${ben.uid}_1`).draft).toBe('How are'));
  await removeMessage(chat.messages.value[0]!);
  // The row now lives by its draft alone, with no messages counted; emptying the draft takes it
  // away.
  await until(() => expect(allChats.value).toMatchObject([{ draft: 'How are', msgCount: 0 }]));
  chat.draft.text.value = '';
  await until(() => expect(allChats.value).toEqual([]));
});

test('who has read where they are mentioned is not called there again by what follows', async () => {
  const { groupId } = await callAs(service, Group, ben.token).createGroup({ name: 'Tea' });
  await callAs(service, Group, me.token).joinGroupWithValidation({ groupId });
  keepGroupMessages(groupId, sessionScope());
  const content = { case: 'atMessage', value: { content: `${mentionTag(me.uid, 'Ana')} look!` } } as const;
  const receiver = { id: groupId, type: PeerType.GROUP };
  await ben.calls.sendMessage({ ...letterTo(groupId, ''), receiver, payload: { content } });
  await ben.calls.sendMessage({ ...letterTo(groupId, 'And now?'), receiver });
  const unread = () => {
    const { unreadCount, atUnreadCount } = chats.value.get(`${groupId}_3`) ?? {};
    return [unreadCount, atUnreadCount];
  };
  // Two unread, one of them a mention. Both counts have to be there before the conversation is
  // opened.
  await until(() => expect(unread()).toEqual([2, 1]));
  const chat = conversation(groupPeer(groupId), sessionScope());
  await until(() => expect(chat.unread.mentions.value).toHaveLength(1));
  // Seeing the mention reads up to that message and no further, and keep stores it. So [2, 1]
  // becomes [1, 0]: 'And now?' is still unread, but it doesn't count as a mention.
  chat.unread.see(chat.unread.mentions.value[0]!);
  await chat.unread.keep();
  expect(unread()).toEqual([1, 0]);
});

// Both words are names that a plain object inherits, so looking a text up in such an object would
// find something that nobody put there.
test.each(['constructor', '__proto__'])('the word "%s" is sent like any other', async (word) => {
  const chat = open();
  expect(await sendText(chat, word)).toBe(true);
  expect(texts(chat)).toEqual([word]);
});

test('the first words to somebody wait for their writer, and for nobody else', async () => {
  // A scope of its own for the page, so that the conversation can be closed while the session goes
  // on.
  const page = sessionScope().child('page');
  conversation(userPeer(ben.uid), page).draft.text.value = 'Hi, I am';
  page.end();
  expect(open().draft.text.value).toBe('Hi, I am');
  // The two lists are joined because the draft may stand in either, but it has to stand there
  // exactly once.
  expect(sentGreetings.value.concat(allChats.value)).toMatchObject([{ draft: 'Hi, I am' }]);
  // Hangs on the app's scope, so this page outlives the session. Its draft is given up only when
  // nobody is signed in, and must not end up in the chats then.
  const later = appScope.child('page');
  conversation(userPeer(ben.uid), later).draft.text.value = 'Hi, I am Ana';
  endSession();
  later.end();
  expect(chats.value.size).toBe(0);
});

test('who opens the app in a conversation finds what they had begun to write', async () => {
  const page = sessionScope().child('page');
  conversation(userPeer(ben.uid), page).draft.text.value = 'Hi, I am';
  page.end();
  endSession();
  startSession(me.uid, me.token);
  const chat = open(); // the chats of this device aren't read yet
  expect(chat.draft.text.value).toBe('');
  await startMessaging(sessionScope());
  // The same open conversation picks up its draft once the chats have been read; it needn't be
  // opened again.
  expect(chat.draft.text.value).toBe('Hi, I am');
});

test('what is read here is read on the other device, and what is read there is read here', async () => {
  const chatOfBen = () => chats.value.get(`${ben.uid}_1`);
  await hear('One');
  const { messageId } = await hear('Two');
  const chat = open();
  await until(() => expect(chat.unread.messages.value).toHaveLength(2));
  // Names only the newer message: reading up to 'Two' covers 'One' as well, so both leave the
  // unread ones.
  await callAs(service, Messenger, me.token, 'other device').read({ target: ben.uid, msgid: messageId });
  await until(() => expect(chatOfBen()?.unreadCount).toBe(0));
  expect(chat.unread.messages.value).toEqual([]);

  await hear('Three');
  await until(() => expect(chatOfBen()?.unreadCount).toBe(1));
  await chat.unread.markRead();
  expect(chatOfBen()?.unreadCount).toBe(0);
  // Asks the service and not the device, since that is where the other devices learn what has been
  // read.
  expect((await me.calls.sync({ sequenceId: 0n })).syncMessages.every(({ message }) => message?.haveRead)).toBe(true);
});

test('a group that one has left keeps nothing else from being read on the other devices', async () => {
  const { groupId } = await callAs(service, Group, ben.token).createGroup({ name: 'Tea' });
  const { messageId } = await hear('One');
  await markChatRead(`${groupId}_3`, 1n);
  await markChatRead(`${ben.uid}_1`, messageId);
  expect((await me.calls.sync({ sequenceId: 0n })).syncMessages.every(({ message }) => message?.haveRead)).toBe(true);
});

test('a conversation says once that the other side takes no messages, until one gets through', async () => {
  const chat = open();
  // Any status other than zero counts as failed here, so this is read only once nothing is waiting
  // to be sent.
  const kinds = () => chat.messages.value.map(({ kind, status }) => (status ? `${kind} failed` : kind));
  const { block, unBlock } = callAs(service, Friendship, ben.token);
  await block({ uid: me.uid });
  for (const content of ['Hi', 'Hello?']) await sendMessage(userPeer(ben.uid), text(content));
  // Both messages fail, but the tip stands once, after the first of them.
  await until(() => expect(kinds()).toEqual(['textMessage failed', 'tip', 'textMessage failed']));
  await unBlock({ uid: me.uid });
  await resendMessage(chat.messages.value[0]!);
  // Sorted because the place of the message sent again is not the point. What counts is that the
  // tip is gone and the second message still failed.
  await until(() => expect(kinds().sort()).toEqual(['textMessage', 'textMessage failed']));
});

test('who writes on and on to a stranger is told to wait, until they are friends or there is an answer', async () => {
  keepContacts(sessionScope());
  await callAs(service, Friendship, me.token).follow({ toUid: ben.uid });
  await checkRelation(ben.uid, 'chat', { force: true });
  const chat = open();
  const isOnTop = signal(true);
  const limit = createChatLimit(chat, { scope: sessionScope(), isOnTop });
  // The limit and its card are told apart: the card can be hidden while the limit still holds.
  const state = () => [limit.isLimited.value, limit.isCardShown.value];
  // Eleven messages without an answer are enough to reach the limit.
  for (let i = 0; i < 11; i++) {
    forgetCounts(); // nobody writes so fast
    await sendMessage(userPeer(ben.uid), text(`${i}`));
  }
  await until(() => expect(state()).toEqual([true, true]));
  limit.hideCard();
  isOnTop.value = false;
  isOnTop.value = true; // back from another page
  // That something does not appear can't be waited for with until, so the card is given a short
  // while to come back wrongly.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(state()).toEqual([true, false]);
  const { follow, unFollow } = callAs(service, Friendship, ben.token);
  await follow({ toUid: me.uid });
  await until(() => expect(limit.isLimited.value).toBe(false));
  await unFollow({ toUid: me.uid });
  // After the friendship ends a single message brings back both the limit and the card, although
  // the card had been hidden before.
  await sendMessage(userPeer(ben.uid), text('Still there?'));
  await until(() => expect(state()).toEqual([true, true]));
  await hear('Sorry, I was away');
  await until(() => expect(limit.isLimited.value).toBe(false));
});

test('who takes messages from friends alone is told that others can not answer', async () => {
  await loadPrivacy();
  await setPrivacyChoice(PrivacyTypeTyp.IM, ChoiceValueVal.IM_ALLOW_FRIENDS_TO_CHAT);
  const chat = open();
  for (const content of ['Hi', 'Hello?']) await sendMessage(userPeer(ben.uid), text(content));
  // Two messages went out, but the tip about the setting comes once.
  await until(() => expect(chat.messages.value.filter(({ kind }) => kind === 'tip')).toHaveLength(1));
  // Ben's call goes to the service directly, so its refusal comes back as a rejected promise whose
  // words can be checked.
  await expect(hear('Hi')).rejects.toThrow('from friends');
});

test('what is on its way when its writer signs out is sent by nobody else, and goes on when they are back', async () => {
  const sent = sendMessage(userPeer(ben.uid), text('From me'));
  // No await stands before this, so the session ends while the message is still under way.
  endSession();
  startSession(ben.uid, ben.token);
  expect(await sent).toBe(false);
  // Proves that it went neither under Ben's name nor under mine while he was signed in.
  expect((await ben.calls.sync({ sequenceId: 0n })).syncMessages).toEqual([]);
  endSession();
  await signIn();
  // Nothing is sent again by hand: signing in is enough for the message left on the device to go
  // out, and it arrives once.
  await until(async () => expect((await ben.calls.sync({ sequenceId: 0n })).syncMessages).toHaveLength(1));
});

test('what waits for its turn in a group when its writer signs out is not sent by the next person either', async () => {
  const { groupId } = await callAs(service, Group, me.token).createGroup({ name: 'Tea' });
  await callAs(service, Group, ben.token).joinGroupWithValidation({ groupId });
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now()); // so that the second always waits
  const [first, second] = ['One', 'Two'].map((words) => sendMessage(groupPeer(groupId), text(words)));
  await first;
  // Lets everything already queued run, so that the second message is really waiting for its turn
  // when its writer signs out.
  await new Promise((resolve) => setTimeout(resolve));
  endSession();
  startSession(ben.uid, ben.token);
  expect(await second).toBe(false);
  clock.mockRestore();
  const { result } = await ben.calls.syncGroupMessage({ group: { groupId } });
  const said = result!.syncMessages.flatMap(({ message }) => (message?.payload?.content.case === 'textMessage' ? message : []));
  // Looks at the senders, since a message sent by the wrong person would show as Ben's. Only 'One'
  // is there, from me.
  expect(said.map(({ sender }) => sender?.id)).toEqual([me.uid]);
});

test('first words wait in a box of their own until somebody answers them', async () => {
  const bens = `${ben.uid}_1`;
  await hear('Hi!');
  await hear('Are you there?');
  await until(() => expect(unreadTotal.value).toBe(2));
  // The greeting itself stays out of the main list, which holds a single row for the box instead;
  // the id of that row ends in the session id of Ben's chat.
  expect([ids(receivedGreetings), ids(allChats)]).toEqual([[bens], [`1002_10000_${bens}`]]);
  await markAllGreetingsRead();
  // Reading the greetings doesn't take them out of the box. Only the answer sent next moves the
  // chat to the main list, and the box's row goes with it.
  expect([ids(receivedGreetings), unreadTotal.value]).toEqual([[bens], 0]);
  await sendMessage(userPeer(ben.uid), text('I am'));
  expect([ids(receivedGreetings), ids(sentGreetings), ids(allChats)]).toEqual([[], [], [bens]]);

  const cleo = newPerson('Cleo');
  await sendMessage(userPeer(cleo.uid), text('Shall we play?'), { source: SendMessageSource.SAY_HI });
  // Sent as a greeting to somebody who hasn't answered, so it waits among the sent ones. Cleo's
  // reply moves it to the main list, above Ben's older chat.
  expect(ids(sentGreetings)).toEqual([`${cleo.uid}_1`]);
  await cleo.calls.sendMessage({ receiver: { id: me.uid, type: PeerType.USER }, payload: text('Yes'), clientMessageId: 1n });
  await until(() => expect(ids(allChats)).toEqual([`${cleo.uid}_1`, bens]));
});

test('what comes a second time after it was read stays read', async () => {
  await hear('Hi!');
  await until(() => expect(unreadTotal.value).toBe(1));
  // Copies taken while the message was still unread. Storing them after the reading is like
  // getting the same message from the service again.
  const twice = await loadOlderThan(`${ben.uid}_1`, undefined, 1);
  await markAllGreetingsRead();
  await storeMessages(twice);
  expect(unreadTotal.value).toBe(0);
});

test('a picture or a throw that is kept anew after it was read stays read', async () => {
  for (const content of ['One', 'Two']) await hear(content);
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['One', 'Two']));
  const [asShown, latest] = chat.messages.value;
  await markChatRead(chat.sessionId, latest!.serverId);
  // Saves the message as it was before the reading, with hasRead false. The new payload has to be
  // taken over, the old read state not.
  await savePayload({ ...asShown!, hasRead: false, payload: create(PayloadSchema, text('Uno')) });
  expect(texts(chat)).toEqual(['Uno', 'Two']);
  expect(await countUnread(chat.sessionId)).toBe(0);
});

test('late news of a message that was deleted brings it back neither here nor in the list', async () => {
  await hear('secret');
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['secret']));
  const late = await loadOlderThan(`${ben.uid}_1`, undefined, 1);
  await removeMessage(chat.messages.value[0]!);
  // A higher seqId makes the copy look newer than what the device knew, so being newer is not
  // enough to undo a deletion.
  await storeMessages(late.map((message) => ({ ...message, seqId: message.seqId + 1n })));
  expect([texts(chat), ids(allChats)]).toEqual([[], []]);
});

test('an answer does not bring back what was deleted before it came', async () => {
  const { messageId } = await hear('secret');
  const chat = open();
  await until(() => expect(texts(chat)).toEqual(['secret']));
  await removeMessage(chat.messages.value[0]!);
  // Ben's reply points at the deleted message by its id, which gives the app a reason to look for
  // it again.
  const answer = { case: 'replyMessage', value: { originMessage: { messageId }, replyPayload: text('See?') } } as const;
  await ben.calls.sendMessage({
    receiver: { id: me.uid, type: PeerType.USER },
    payload: { content: answer },
    clientMessageId: ++clientMessageId,
  });
  await until(() => expect(texts(chat)).toEqual(['replyMessage']));
  expect(quoteIn(chat)).toEqual([undefined, QuoteStatus.MESSAGE_STATUS_DELETE]);
});
