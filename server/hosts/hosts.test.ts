/*
 * Checks the host features end to end against one running service: invitations, coins for talking,
 * congratulations at home, and people of the world who write first. The tests act through the same
 * RPC clients as the app, call the life functions by hand, and reach into the database where time
 * has to pass or a state has to exist. They share that database, so each makes people of its own
 * and none may count on empty tables.
 */
import { expect, test } from 'vitest';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { AnchorWorkerApi, AnchorWorkerTaskStatus as Status } from '#proto/vemo/hostmanager/hostmanager_pb';
import { createRandom } from '#server/base/random';
import { answerLetters } from '#server/chat/life';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf } from '#server/wallet/wallet';
import { answerAgency, inviteHost, leaveAgency } from './invitations';
import { seekHost } from './life';

const service = await useService({ world: 'still' });
const { database } = service;
const random = createRandom(1);
const HOUR = 3_600_000;

/**
 * The two parts of the result belong together: the clients act as this new person, and write sends
 * a text from them to a single user.
 */
function newPerson() {
  const person = signedInPerson(service, {}, { chat: Messenger, friends: Friendship, missions: AnchorWorkerApi, agency: Anchor });
  const write = (id: bigint, content = 'How was your day?') =>
    person.chat.sendMessage({ receiver: { id, type: PeerType.USER }, payload: { content: { case: 'textMessage', value: { content } } } });
  return { ...person, write };
}
/** As if this person had the app open */
const beside = (uid: bigint) => ({ ...service, connected: () => [uid] });
/**
 * Read once while the file loads, before a test adds members of its own.
 */
const strangers = database
  .all<{ uid: bigint }>('SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM agency_member)')
  .map(({ uid }) => uid);

test('an agency asks who talks much with people who answer, once, and leaves them the choice', async () => {
  const me = newPerson();
  const letters = () => database.all('SELECT id FROM message WHERE receiver = ? AND sender = 40000', [me.uid]).length;
  // Three peers with five lines each give 15 messages to 3 people, exactly the thresholds in
  // invitations.ts. One line or one peer less and no letter would come.
  for (const peer of strangers.slice(0, 3)) for (let line = 0; line < 5; line++) await me.write(peer);
  inviteHost(beside(me.uid), random);
  expect(letters()).toBe(0); // nobody has answered
  // talkOf counts only messages to people who have answered, so the world gets several rounds to
  // reply.
  for (let line = 0; line < 15; line++) answerLetters(service, random);
  // The second call must find nobody, because the first one left a row in host_invitation.
  for (const _ of [1, 2]) inviteHost(beside(me.uid), random);
  expect(letters()).toBe(1);
  expect(await me.agency.getClanCenterRedDot({})).toMatchObject({ redDot: true, newAward: false });

  // Saying no turns off the red dot but keeps the invitation, which is why the yes below still
  // works.
  answerAgency(service, me.uid, false);
  expect(await me.missions.isAnchorWorker({})).toMatchObject({ isAnchorWorker: false });
  expect(await me.agency.getClanCenterRedDot({})).toMatchObject({ redDot: false });
  answerAgency(service, me.uid, true);
  expect(await me.missions.isAnchorWorker({})).toMatchObject({ isAnchorWorker: true, reminded: false });
  leaveAgency(service, me.uid);
  expect(await me.missions.isAnchorWorker({})).toMatchObject({ isAnchorWorker: false });
});

test('a host earns coins with whoever is new to them and answers, each step once and in time', async () => {
  const [host, friend, guest] = [newPerson(), newPerson(), newPerson()];
  await friend.write(host.uid);
  // Moving the friend's message back by 48 hours makes the two old acquaintances by the time the
  // mission could begin.
  database.run('UPDATE message SET sent_at = sent_at - ? WHERE sender = ?', [48 * HOUR, friend.uid]);
  database.run('INSERT INTO agency_member VALUES (?, 1)', [host.uid]);
  const coins = () => Number(balanceOf(service, host.uid));
  // The detail request needs the progress id, which has to be fetched from the pedant first.
  const statuses = async (peerUid: bigint) => {
    const { taskProgressId } = await host.missions.getAnchorWorkerChatPedant({ peerUid });
    return (await host.missions.getAnchorWorkerChatDetail({ peerUid, taskProgressId })).tasks.map(({ status }) => status);
  };
  const before = coins();

  await friend.write(host.uid);
  await host.write(friend.uid);
  expect(await host.missions.getAnchorWorkerChatPedant({ peerUid: friend.uid })).toMatchObject({ isShow: false });

  // Nine lines from the host alone earn nothing; the guest's first answer then brings 5 coins.
  for (let line = 0; line < 9; line++) await host.write(guest.uid);
  expect(coins()).toBe(before);
  await guest.write(host.uid);
  expect(coins()).toBe(before + 5);
  expect((await host.missions.getAnchorWorkerChatList({})).chatList.map(({ uid }) => uid)).toEqual([40000n, guest.uid]);
  // The guest now stands at ten lines and the host at nine, which is not enough. The host's tenth
  // line brings the next 5 coins, so both sides count.
  for (let line = 0; line < 9; line++) await guest.write(host.uid);
  expect(coins()).toBe(before + 5);
  await host.write(guest.uid);
  expect(coins()).toBe(before + 10);
  expect(await host.missions.getAnchorWorkerChatPedant({ peerUid: guest.uid })).toMatchObject({
    isShow: true,
    progress: { coinCurrent: 10n, coinTotal: 20n },
  });

  // The next morning; a day later the last step could still be done, after three days not any more.
  const late = database.get<{ since: bigint }>('SELECT since FROM host_mission WHERE host = ?', [host.uid])!.since;
  // Both shifts start from the saved value, so they don't add up: first the mission is 9 hours
  // older than it was, later 73 hours, just past three days.
  database.run('UPDATE host_mission SET since = ? WHERE host = ?', [late - BigInt(9 * HOUR), host.uid]);
  await guest.write(host.uid);
  expect(await statuses(guest.uid)).toEqual([
    Status.AnchorWorkerTaskStatus_Finished,
    Status.AnchorWorkerTaskStatus_Finished,
    Status.AnchorWorkerTaskStatus_Running,
  ]);
  database.run('UPDATE host_mission SET since = ? WHERE host = ?', [late - BigInt(73 * HOUR), host.uid]);
  // A line written after the deadline must neither pay nor finish the last step, which now reads
  // as expired.
  await host.write(guest.uid);
  expect(coins()).toBe(before + 10);
  expect((await statuses(guest.uid)).at(-1)).toBe(Status.AnchorWorkerTaskStatus_Expired);
});

test('a host who has met many people in a week is congratulated at home, nobody else', async () => {
  const host = signedInPerson(service, {}, { home: TopicChannel });
  const news = async () => (await host.home.getPopupConfigs({})).configs.map(({ title }) => title?.defaultValue);
  database.run('INSERT INTO agency_member VALUES (?, 1)', [host.uid]);
  expect(await news()).toEqual([]);
  // Five finished meetings are written straight into the table, with the present as their start so
  // that they fall within the week. The wrote calls afterwards run the hooks that a real message
  // in each direction would.
  for (const peer of strangers.slice(-5)) {
    database.run(`INSERT INTO host_mission (host, peer, since, said, heard, done) VALUES (?, ?, ?, 9, 9, '["meet"]')`, [
      host.uid,
      peer,
      Date.now(),
    ]);
    for (const [from, to] of [
      [host.uid, peer],
      [peer, host.uid],
    ] as const)
      service.wrote(from, to);
  }
  expect(await news()).toEqual(['Congratulations!']);
});

test('people of the world write to a host, one at a time', async () => {
  const host = newPerson();
  database.run('INSERT INTO agency_member VALUES (?, 1)', [host.uid]);
  // The first entry of the list is the account 40000, as the coin test shows, so it is cut off to
  // leave the people.
  const peers = async () => (await host.missions.getAnchorWorkerChatList({})).chatList.slice(1).map(({ uid }) => uid);
  // The second call brings nobody, since seekHost passes over a host with a recent mission in
  // which they have said nothing yet.
  for (const _ of [1, 2]) seekHost(beside(host.uid), random);
  const [first, ...others] = await peers();
  expect(others).toEqual([]);
  // Once the host has answered, that mission no longer blocks, and one more person may write.
  await host.write(first!);
  seekHost(beside(host.uid), random);
  expect(await peers()).toHaveLength(2);
});
