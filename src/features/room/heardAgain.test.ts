import { Signal, signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { keepHeartbeat } from '#core/heartbeat';
import { unaryCall } from '#core/rpc';
import { sessionScope, startSession } from '#core/session';
import { isForeground } from '#platform/foreground';
import { Channel } from '#proto/channel/channel_pb';
import { CounterState } from '#proto/channel/mic_space_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole, CloseToTalk } from '#proto/core/enums_pb';
import { MiniGame } from '#proto/minigame/minigame_pb';
import { Profile } from '#proto/profile/profile_pb';
import { roomTabOf } from '#server/configuration/tabs';
import { giftOf } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { switchTab } from '#server/home/ownRoom';
import { endPks } from '#server/room/pk';
import { leaveRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import * as rooms from '#server/room/rooms';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { currentRoom } from './currentRoom';
import { joinChannel } from './entry/joining';
import { createRoom, type Room } from './room';

vi.mock('#features/room-media/karaoke/turns', () => ({ watchTurns() {} })); // draws, which takes a browser
const service = await connectToService();
const newPerson = () => signedInPerson(service, {}, { room: Channel, games: MiniGame });

/** What a part shows: all its signals, and what it tells of people by functions like `roleOf`. */
const shownBy = (part: object, people: readonly bigint[]): unknown =>
  Object.fromEntries(
    Object.entries(part).flatMap(([name, value]): [string, unknown][] => {
      if (value instanceof Signal) return [[name, value.peek()]];
      if (typeof value === 'function') return name.endsWith('Of') ? [[name, people.map(value as (uid: bigint) => unknown)]] : [];
      return value && Object.getPrototypeOf(value) === Object.prototype ? [[name, shownBy(value, people)]] : [];
    }),
  );

/** These tell of the moment, not of the room; and how much applause a singer needs matters only while somebody sings. */
const momentary = ['key', 'latest', 'changed', 'serverTime', 'secondsLeft', 'goal', 'playlistChanges'];

/** All that a room shows, but for the lines in the chat that are meant for one person. */
function pictureOf(room: Room, people: readonly bigint[]): unknown {
  const text = JSON.stringify(shownBy(room, people), (name, value) => {
    if (momentary.includes(name)) return undefined;
    if (name === 'lines') return value.filter(({ sender }: { sender?: object }) => sender);
    return typeof value === 'bigint' ? `${value}` : value instanceof Map ? [...value] : value;
  });
  return JSON.parse(text);
}

/** What the person sees in the room is what they would see if they came in now. */
async function compareWithNewcomer(channelId: bigint, people: readonly bigint[]): Promise<void> {
  const scope = sessionScope().child('newcomer');
  const joined = signal(await unaryCall(Channel.method.quickJoinChannel, { channelId }));
  const newcomer = createRoom({ source: 0, joined }, scope);
  await until(() => expect(newcomer.isConnected.value && newcomer.info.more.value).toBeTruthy());
  await until(() => expect(pictureOf(currentRoom.value!, people)).toEqual(pictureOf(newcomer, people)));
  scope.end();
}

/**
 * Every part of a room is held to this, without a word about it here: after the connection was lost it shows what
 * somebody sees who enters now. A part that doesn't has forgotten `whenHeard`.
 */
test.each([
  ['party', 101],
  ['game', 301],
  ['team', 201],
  ['web game', 303],
])('a %s shows after a lost connection what a newcomer sees', async (kind, tabId) => {
  const [me, owner, friend] = [newPerson(), newPerson(), newPerson()];
  const people = [me, owner, friend].map(({ uid }) => uid);
  const channelId = rooms.createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId });
  for (const { room } of [owner, friend]) await room.quickJoinChannel({ channelId });
  startSession(me.uid, me.token);
  keepHeartbeat(sessionScope());
  await joinChannel({ channelId });
  await until(() => expect(currentRoom.value?.isConnected.value && currentRoom.value.info.more.value).toBeTruthy());

  const change = (info: object) => owner.room.updateChannel({ channelId, info, flag: 0xffn });
  const count = (state: CounterState) => owner.room.updateOnMicCharmCounter({ channelId, setting: { state } });
  const showSameAsToNewcomer = () => compareWithNewcomer(channelId, people);

  await count(CounterState.COUNTER_STATE_ON);
  await until(() => expect(currentRoom.value?.charm.isCounting.value).toBe(true));

  // For three seconds: the app connects again by itself.
  service.endUserPushes(me.uid);
  const { NOT_ALLOWED: closeToTalk } = CloseToTalk;
  await change({ name: 'Coffee', topic: 'Black?', welcomeMessage: 'Hello', password: '1234', prohibitionOfFigure: true, closeToTalk });
  await owner.room.operateAdmin({ channelId, targetUid: me.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 2 } } });
  if (kind === 'party') await owner.room.startChannelPk({ channelId, duration: 300n });
  if (kind === 'game') await owner.games.joinAndSetReady({ channelId });
  const gameId = { case: 'gameId', value: { copyString: '4711' } } as const;
  if (kind === 'team') await owner.room.sendImMessage({ channelId, message: { content: gameId } });
  const receivers = [{ uid: owner.uid, nickname: '', gender: 1 }];
  deliver(service, { data: giftOf(1n)!, amount: 70, sender: friend.uid, receivers, roomId: channelId, price: 70 });
  await friend.room.joinWaitMicList({ channelId });
  await owner.room.sendImMessage({ channelId, message: { content: { case: 'text', value: { message: 'Hi' } } } });
  await showSameAsToNewcomer();
  expect(currentRoom.value?.info.name.value).toBe('Coffee');

  // For three minutes in the pocket: the service has given up the person.
  isForeground.value = false;
  service.endUserPushes(me.uid);
  leaveRoom(service, me.uid);
  await change({ name: 'Water' });
  await count(CounterState.COUNTER_STATE_OFF);
  service.database.run('UPDATE room_pk SET ends_at = ?', [service.now()]);
  endPks(service);
  leaveRoom(service, friend.uid);
  isForeground.value = true;
  await until(() => expect(isInRoom(service, me.uid, channelId)).toBe(true));
  await showSameAsToNewcomer();
  expect(currentRoom.value?.info.name.value).toBe('Water');
});

test('a room that becomes one of another kind shows to those inside what a newcomer sees', async () => {
  const [me, owner, friend] = [newPerson(), newPerson(), newPerson()];
  const people = [me, owner, friend].map(({ uid }) => uid);
  const channelId = rooms.createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101 });
  for (const { room } of [owner, friend]) await room.quickJoinChannel({ channelId });
  startSession(me.uid, me.token);
  keepHeartbeat(sessionScope());
  await joinChannel({ channelId });
  await until(() => expect(currentRoom.value?.isConnected.value && currentRoom.value.info.more.value).toBeTruthy());
  // Somebody who listens plays one of these games.
  const profile = callAs(service, Profile, friend.token);
  const { tagCollection: tags } = await profile.getMyTags({ collectionId: 'free_fire' });
  tags!.sections.find(({ id }) => id === 'game_id')!.textInput!.value = '4711';
  await profile.operateTags({ operation: { case: 'updateTags', value: { tags } } });
  for (const tabId of [103n, 106n, 202n, 301n]) {
    switchTab(service, rooms.roomOf(service, channelId), roomTabOf(tabId)!, []);
    await compareWithNewcomer(channelId, people);
  }
});
