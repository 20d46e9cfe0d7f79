/*
 * Tests choosing targets, sending to several of them and listing friends, with a test service
 * behind the client. Before each test a new person gets a user database and then a session, so
 * people and follows made in one test belong to that person alone. What reaches the client or the
 * service later is awaited with until, not expected at once.
 */
import '#freshIndexedDb';
import { signal } from '@preact/signals';
import { beforeEach, expect, test } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { watch } from '#core/scope';
import { sessionScope, startSession } from '#core/session';
import { groupPeer, userPeer } from '#features/chat';
import { startMessaging } from '#features/chat/syncing/messaging';
import { Relation } from '#features/contacts';
import { keepContacts } from '#features/contacts/following';
import type { Room } from '#features/room/room';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { setFollow } from '#server/contacts/follows';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { createChoice } from './choice';
import { sendToAll } from './sendToAll';
import { loadContactTargets, outsideOf } from './targets';

const service = await connectToService();
const newPerson = (nickname: string) => signedInPerson(service, { nickname }, { calls: Messenger, friends: Friendship });
type Person = ReturnType<typeof newPerson>;
const target = ({ uid }: Pick<Person, 'uid'>, name = String(uid)) => ({ peer: userPeer(uid), name });

let me: Person;
beforeEach(async () => {
  me = newPerson('Ana');
  await openUserDatabase(me.uid);
  startSession(me.uid, me.token);
});

test('who stands in two lists is one, and a list is ticked as far as there is room', () => {
  const choice = createChoice(signal(3));
  const [one, two, three] = [1n, 2n, 3n].map((uid) => target({ uid }));
  expect(choice.add([one!])).toBe(true);
  expect(choice.add([one!, { peer: groupPeer(1n), name: 'Group' }])).toBe(true);
  // Two places of the three are taken, as the repeated person counted once. So two still fits,
  // three doesn't, and the answer is false although part of the list was added.
  expect(choice.add([two!, three!])).toBe(false);
  expect(choice.targets.value.map(({ name }) => name)).toEqual(['1', 'Group', '2']);
  choice.remove([two!]);
  expect(choice.add([three!])).toBe(true);
});

test('what goes to several reaches each once, with its note, but not who has blocked the person', async () => {
  await startMessaging(sessionScope());
  const [ben, cleo, dana] = [newPerson('Ben'), newPerson('Cleo'), newPerson('Dana')];
  await cleo.friends.block({ uid: me.uid });
  const payload = { content: { case: 'textMessage', value: { content: 'Look' } } } as const;
  const reached = await sendToAll(
    { kind: 'message', payload },
    [ben, cleo, dana].map((person) => target(person)),
    'Nice, isn’t it?',
  );
  expect(reached.map(({ peer }) => peer.id)).toEqual([ben.uid, dana.uid]);
  // Ben and Dana get the content and the note, which makes 4 messages; Cleo's content is refused,
  // so no note follows it. sendToAll doesn't wait for the notes, hence the until below.
  const heard = () => service.database.all('SELECT receiver FROM message WHERE sender = ? ORDER BY receiver', [me.uid]).length;
  await until(() => expect(heard()).toBe(4));
});

test('friends who are here now come first', async () => {
  const friends = ['Ben', 'Cleo', 'Dana', 'Emil'].map(newPerson);
  // Following in both directions is what makes them friends.
  for (const { uid } of friends) {
    setFollow(service, uid, me.uid);
    setFollow(service, me.uid, uid);
  }
  const room = roomOf(service, createRoom(service, { ownerUid: friends[1]!.uid, name: 'Tea', tabId: 101 }));
  for (const friend of [friends[1]!, friends[3]!]) enterRoom(service, room, friend.uid);
  keepContacts(sessionScope());
  const names = (await loadContactTargets(Relation.FRIEND)).map(({ name }) => name);
  // Sorted because only who comes first matters here, not the order of Cleo and Emil between
  // themselves.
  expect(names.slice(0, 2).sort()).toEqual(['Cleo', 'Emil']);
  expect(names).toHaveLength(4);
});

test('friends who are in the room already aren’t called into it, also where it lists only the first who came', async () => {
  const [ben, cleo] = [newPerson('Ben'), newPerson('Cleo')];
  const id = createRoom(service, { ownerUid: ben.uid, name: 'Full', tabId: 101 });
  enterRoom(service, roomOf(service, id), cleo.uid);
  // Holds just what outsideOf reads. Both lists are empty, so Cleo can be left out only because
  // her presence names this room. Ben owns the room but hasn't entered it, so he stays on offer.
  const room = { id, seats: { all: signal([]) }, audience: { listeners: signal([]) } } as unknown as Room;
  let offered: bigint[] = [];
  // outsideOf reads the presence signals, so the watch runs again when they change. The first run
  // may still offer Cleo.
  watch(sessionScope(), () => {
    offered = outsideOf(room, [target(ben), target(cleo)]).map(({ peer }) => peer.id);
  });
  await until(() => expect(offered).toEqual([ben.uid]));
});
