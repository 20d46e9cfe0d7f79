import { create, fromBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { beforeEach, expect, test, vi } from 'vitest';
import { App } from '#proto/app/app_pb';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelGangUpBooking, ChannelImMessageSchema } from '#proto/channel/chat_pb';
import { MicSpaceMode, MicStatus } from '#proto/channel/enums_pb';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelInfoSchema } from '#proto/core/channel_pb';
import { ActiveState, ChannelAdminRole, CloseToTalk } from '#proto/core/enums_pb';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { Media } from '#proto/media/media_pb';
import { Profile } from '#proto/profile/profile_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { openSession } from '#server/account/sessions';
import { roomTabOf } from '#server/configuration/tabs';
import { switchTab } from '#server/home/ownRoom';
import { roomItemsOf } from '#server/home/roomItems';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { sayInRoom } from './chat';
import { entryKey } from './entryKeys';
import { sweepRooms } from './heartbeat';
import { forgetPerson } from './joining';
import { enterRoom } from './presence';
import { isInRoom } from './rights';
import { createRoom, roomOf } from './rooms';
import { leaveSeat, seatsOf, takeSeat } from './seats';
import { changeSettings, Named } from './settings';

const service = await useService();

const newPerson = () => signedInPerson(service, {}, { room: Channel });
let owner: ReturnType<typeof newPerson>;
let guest: ReturnType<typeof newPerson>;
let channelId: bigint;
/** What was told to all in the room. */
const told = () => vi.mocked(service.pushToRoom).mock.calls.map(([, , record]) => (record as ChannelNotifyMessage).event);
beforeEach(() => {
  vi.spyOn(service, 'pushToRoom').mockClear();
  [owner, guest] = [newPerson(), newPerson()];
  channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101, password: 'milk' });
});

/** Makes another kind of room of it. */
const become = (tabId: bigint) => switchTab(service, roomOf(service, channelId), roomTabOf(tabId)!, []);

/** Somebody's invitation, sent a moment from now. */
const keyOf = ({ uid }: { uid: bigint }, id = channelId) => entryKey({ ...service, now: () => Date.now() + 1 }, id, uid);

const reasonOf = (call: Promise<unknown>) =>
  call.then(
    () => 'allowed',
    (error) => error.findDetails(ErrorInfoSchema)[0]?.reason,
  );
const events = (): ChannelNotifyMessage[] =>
  service.database
    .all<{ event: Uint8Array }>('SELECT event FROM room_event WHERE room_id = ? ORDER BY number', [channelId])
    .map(({ event }) => fromBinary(ChannelNotifyMessageSchema, event));

test('a locked room opens for its password and its owner', async () => {
  expect(await reasonOf(guest.room.getChannelOnlineMemberList({ channelId }))).toBe('NOT_IN_CHANNEL');
  expect(await reasonOf(guest.room.getChannelMemberList({ channelId }))).toBe('NOT_IN_CHANNEL');
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId }))).toBe('CHANNEL_LOCKED');
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'sugar' }))).toBe('CHANNEL_LOCKED');
  expect((await guest.room.quickJoinChannel({ channelId, password: 'milk' })).channelInfo?.name).toBe('Tea');
  await owner.room.quickJoinChannel({ channelId });
  expect((await guest.room.getChannelOnlineMemberList({ channelId })).totalCount).toBe(2);
});

test('strangers neither see who sits in a locked room nor guess its password for long', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const cardFor = (uid: bigint) => roomItemsOf(service, [channelId], uid, 'en')[0]?.channelInfo;
  expect(cardFor(guest.uid)).toMatchObject({ onMicCount: 1, onMicUsers: [], memberUids: [] });
  expect(cardFor(owner.uid)).toMatchObject({ memberUids: [owner.uid] });
  service.database.run("UPDATE room SET slogan = 'Only for us' WHERE id = ?", [channelId]);
  const stranger = signedInPerson(service).uid;
  expect([stranger, owner.uid].map((uid) => cardFor(uid)?.slogan)).toEqual(['', 'Only for us']);
  expect(await reasonOf(guest.room.getMicList({ channelId }))).toBe('NOT_IN_CHANNEL');
  for (let guess = 0; guess < 10; guess++) {
    expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: `000${guess}` }))).toBe('CHANNEL_LOCKED');
  }
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk' }))).toBe('TOO_MANY_TRIES');
});

test('seats are for those in the room, one each, and every change counts', async () => {
  const sit = (person: typeof guest, micId: number) =>
    person.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId } } });
  expect(await reasonOf(sit(guest, 2))).toBe('NOT_IN_CHANNEL');
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  await owner.room.quickJoinChannel({ channelId });
  const first = await sit(guest, 2);
  expect(first.targetSpace).toMatchObject({ micId: 2, micUid: guest.uid });
  expect(await reasonOf(sit(owner, 2))).toBe('MIC_OTHER_USER_HOLDING');

  const second = await sit(guest, 3);
  expect(second.spaces.filter(({ micUid }) => micUid === guest.uid).map(({ micId }) => micId)).toEqual([3]);
  const versions = told().flatMap((event) => (event.case === 'channelOpMic' ? event.value.version : []));
  expect(versions).toEqual([2n, 3n]);
  expect(second.version).toBe(3n);

  const lock = (person: typeof guest) =>
    person.room.operateMic({
      channelId,
      operation: { case: 'setMicStatusReq', value: { micSpace: { micId: 5 }, newStatus: MicStatus.LOCK } },
    });
  expect(await reasonOf(lock(guest))).toBe('NO_PERMISSION');
  await lock(owner);
  expect(await reasonOf(sit(guest, 5))).toBe('MIC_LOCKED');
  const bringUp = (micId: number) =>
    owner.room.operateMic({ channelId, operation: { case: 'hugUpMicReq', value: { micId, targetUid: guest.uid } } });
  expect((await bringUp(5)).spaces[4]).toMatchObject({ micUid: guest.uid, micStatus: MicStatus.NORMAL });
});

test('fewer seats make nobody stand up while one is free', async () => {
  const others = Array.from({ length: 4 }, newPerson);
  for (const [index, { uid }] of [owner, guest, ...others].entries()) {
    enterRoom(service, roomOf(service, channelId), uid);
    takeSeat(service, channelId, uid, { number: index < 2 ? index + 1 : index + 3 });
  }
  await owner.room.operateMic({ channelId, operation: { case: 'autoLockReq', value: { autoLock: true } } });
  await owner.room.operateMic({ channelId, operation: { case: 'setMicCountReq', value: { micCount: 5 } } });
  expect(seatsOf(service, channelId).map(({ micUid }) => micUid)).toEqual(
    [owner, guest, others[1], others[2], others[0]].map((one) => one!.uid),
  );
});

test('who comes later reads what was said, and who is outside does not', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.sendImMessage({ channelId, message: { content: { case: 'text', value: { message: 'Milk first' } } } });
  const pull = () => guest.room.pullMessage({ channelId, policy: { policy: { case: 'initial', value: {} } } });
  expect(await reasonOf(pull())).toBe('NOT_IN_CHANNEL');
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const said = (await pull()).messages
    .map(({ message }) => anyUnpack(message!, ChannelNotifyMessageSchema)!.event)
    .flatMap((event) => (event.case === 'channelImMessage' ? event.value : []));
  expect(said).toMatchObject([{ sender: { uid: owner.uid }, message: { content: { value: { message: 'Milk first' } } } }]);
});

test('whom the owner has blocked can not come in, whichever way they know the room', async () => {
  service.database.run('INSERT INTO block (uid, target, since) VALUES (?, ?, 0)', [owner.uid, guest.uid]);
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk' }))).toBe('BLOCKED');
});

test('who is inside leaves the room when its owner blocks them, and with the room when that is closed', async () => {
  const friend = newPerson();
  for (const { room } of [owner, guest, friend]) await room.quickJoinChannel({ channelId, password: 'milk' });
  await owner.room.operateAdmin({ channelId, targetUid: guest.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  await callAs(service, Friendship, owner.token).block({ uid: guest.uid });
  expect((await friend.room.getChannelOnlineMemberList({ channelId })).totalCount).toBe(2);
  expect(await reasonOf(guest.room.updateChannel({ channelId, flag: 1n, info: { name: 'Mine' } }))).toBe('NO_PERMISSION');

  forgetPerson(service, owner.uid);
  expect(told().findLast(({ case: kind }) => kind === 'toastMessage')).toMatchObject({
    value: { localizableString: { id: 'channel_closed_toast' } },
  });
  expect(isInRoom(service, friend.uid, channelId)).toBe(false);
});

test('who has just joined Vemo is greeted once, however often they come in', async () => {
  for (let time = 0; time < 2; time++) {
    await guest.room.quickJoinChannel({ channelId, password: 'milk' });
    await guest.room.leaveChannel({ channelId });
  }
  const greeted = told().flatMap((event) =>
    event.case === 'channelOnlineEvent' && event.value.event.case === 'enter' ? event.value.event.value.enterWelcome?.firstEnter : [],
  );
  expect(greeted).toEqual([true]); // who comes back at once isn’t announced anew
});

test('whoever is put out stays out, and only managers put out', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  expect(await reasonOf(guest.room.leaveChannel({ channelId, kickOut: { targetUid: owner.uid } }))).toBe('NO_PERMISSION');
  const { kickOutDuration } = await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  expect(kickOutDuration).toBeGreaterThan(0n);
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk' }))).toBe('KICKED_OUT');
  expect(told()).toContainEqual(
    expect.objectContaining({ value: expect.objectContaining({ event: expect.objectContaining({ case: 'kick' }) }) }),
  );
});

test('emojis play over seats, also while the chat is closed', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  await owner.room.updateChannel({ channelId, flag: 128n, info: { closeToTalk: CloseToTalk.NOT_ALLOWED } });
  const play = (emojiId: string) =>
    reasonOf(guest.room.sendImMessage({ channelId, message: { content: { case: 'micEmoji', value: { emojiId, micId: 1 } } } }));
  expect(await play('7')).toBe('NOT_ON_MIC');
  await guest.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 3 } } });
  expect(await play('21')).toBe('NO_STICKER');
  expect(await play('lt-rocket')).toBe('allowed');
  expect(told().at(-1)?.value).toMatchObject({ message: { content: { value: { micId: 3 } } } });
});

test('who is on a seat can be invited to play later, and answers in their own name', async () => {
  become(202n);
  for (const { room } of [owner, guest]) {
    await room.quickJoinChannel({ channelId, password: 'milk' });
    await room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: room === owner.room ? 1 : 2 } } });
  }
  const book = (by: typeof owner, step: ChannelGangUpBooking['step']) =>
    reasonOf(
      by.room.sendImMessage({
        channelId,
        message: { content: { case: 'gangupBooking', value: { inviteTime: 9n, senderUid: owner.uid, step } } },
      }),
    );
  const invite = (receiverList: bigint[]) => ({ case: 'invite', value: { receiverList } }) as ChannelGangUpBooking['step'];
  expect(await book(owner, invite([owner.uid, newPerson().uid]))).toBe('NOBODY_ON_MIC');
  expect(await book(owner, invite([guest.uid]))).toBe('allowed');
  const accept = { case: 'accept', value: { uid: owner.uid, nickname: 'Olga' } } as ChannelGangUpBooking['step'];
  expect([await book(guest, accept), await book(guest, accept)]).toEqual(['allowed', 'INVITATION_NOT_FOUND']);
  expect(told().at(-1)?.value).toMatchObject({ message: { content: { value: { step: { value: { uid: guest.uid, nickname: 'Ana' } } } } } });
});

test('who looks after the room tells all where they meet in the game, until the room is for another one', async () => {
  become(202n);
  const tell = ({ room }: typeof owner) => reasonOf(room.setTabRelevantTopic({ channelId, topic: ' ABCDEF ' }));
  expect([await tell(guest), await tell(owner)]).toEqual(['NO_PERMISSION', 'allowed']);
  expect(told().at(-1)).toMatchObject({ case: 'channelTopicRelevant', value: { tabRelevantTopic: 'ABCDEF' } });
  expect((await owner.room.quickJoinChannel({ channelId })).teamGameTabFeature?.tabRelevantTopic).toBe('ABCDEF');
  become(205n);
  expect((await owner.room.quickJoinChannel({ channelId })).teamGameTabFeature?.tabRelevantTopic).toBe('');
});

test('a text that crosses the screen is paid for, or not sent', async () => {
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const fly = () => reasonOf(guest.room.sendImMessage({ channelId, message: { content: { case: 'flyText', value: { message: 'Hi' } } } }));
  moveCoins(service, { requestId: `pocket ${guest.uid}`, to: guest.uid, amount: 150, reason: 'top up' });
  expect([await fly(), await fly()]).toEqual(['allowed', 'BALANCE_NOT_ENOUGH']);
  expect([balanceOf(service, guest.uid), events().length]).toEqual([50n, 1]);
});

test('nobody speaks in the name of the app', async () => {
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const say = (content: MessageInitShape<typeof ChannelImMessageSchema>['content']) =>
    reasonOf(guest.room.sendImMessage({ channelId, message: { content } }));
  expect([
    await say({ case: 'gangupWeekly', value: { localizableString: { defaultValue: 'You have won' }, link: 'https://example.com' } }),
    await say({ case: 'playmateComment', value: { message: 'The best' } }),
    await say({ case: 'conveneText', value: {} }),
    await say({ case: 'text', value: { message: 'Hi' } }),
  ]).toEqual(['OFFICIAL_MESSAGE', 'OFFICIAL_MESSAGE', 'OFFICIAL_MESSAGE', 'allowed']);
});

test('a room keeps only its latest events', () => {
  for (let i = 0; i < 205; i++) sayInRoom(service, channelId, owner.uid, { content: { case: 'text', value: { message: `${i}` } } });
  const kept = events().map(({ event }) => event.case === 'channelImMessage' && event.value.message?.content.value);
  expect([kept.length, kept.at(-1)]).toMatchObject([200, { message: '204' }]);
});

test('who comes in the next morning doesn’t read last night’s talk as if it went on', async () => {
  await owner.room.quickJoinChannel({ channelId });
  sayInRoom(service, channelId, owner.uid, { content: { case: 'text', value: { message: 'Good night' } } });
  const read = async () =>
    (await owner.room.pullMessage({ channelId, policy: { policy: { case: 'initial', value: {} } } })).messages.length;
  expect(await read()).toBeGreaterThan(0);
  service.database.run('UPDATE room_event SET at = at - 12 * 3600000 WHERE room_id = ?', [channelId]);
  expect(await read()).toBe(0);
});

test('a heartbeat corrects an app that thinks it is in another room', async () => {
  const { uid, token } = signedInPerson(service);
  const beat = (room: bigint) =>
    callAs(service, Heartbeat, token).keepHeartbeat({ seq: 3n, heartbeat: { case: 'channelOnline', value: { channelId: room } } });
  expect((await beat(channelId)).answer).toMatchObject({ case: 'correctChannelStatus', value: { channelId: 0n } });
  enterRoom(service, roomOf(service, channelId), uid);
  expect(await beat(channelId)).toMatchObject({ seq: 3n, answer: { case: undefined } });
});

test('a closed tab keeps its seat for half a minute', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const seatAfter = async (seconds: number) => {
    sweepRooms({ ...service, now: () => Date.now() + seconds * 1000 });
    return seatsOf(service, channelId)[0]?.micUid;
  };
  expect(await seatAfter(25)).toBe(owner.uid);
  await owner.room.quickJoinChannel({ channelId });
  expect(await seatAfter(25)).toBe(owner.uid);
  const { keepHeartbeat } = callAs(service, Heartbeat, owner.token);
  await keepHeartbeat({ heartbeat: { case: 'channelOnline', value: { channelId } } });
  expect(await seatAfter(35)).toBe(owner.uid);
});

test('an app that is opened anew doesn’t hold the seat that the closed one had', async () => {
  await owner.room.quickJoinChannel({ channelId });
  await owner.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  await callAs(service, Heartbeat, owner.token).keepHeartbeat({ heartbeat: { case: 'online', value: {} } });
  sweepRooms({ ...service, now: () => Date.now() + 35_000 });
  expect(isInRoom(service, owner.uid, channelId)).toBe(false);
});

test('the owner names those who help, and they rule only below them', async () => {
  const helper = newPerson();
  for (const { room } of [owner, helper, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const name = (by: typeof owner, target: typeof owner, role: ChannelAdminRole, op = OperateAdminOp.ADD) =>
    reasonOf(by.room.operateAdmin({ channelId, targetUid: target.uid, op, role }));
  const { ADMIN, SUPER_ADMIN } = ChannelAdminRole;
  expect(await name(helper, guest, ADMIN)).toBe('NO_PERMISSION');
  expect(await name(owner, helper, SUPER_ADMIN)).toBe('allowed');
  expect(await name(helper, guest, SUPER_ADMIN)).toBe('NO_PERMISSION');
  expect(await name(helper, guest, ADMIN)).toBe('allowed');
  const { channelMemberList } = await guest.room.getChannelMemberList({ channelId, selection: { case: 'adminReq', value: {} } });
  expect(channelMemberList.map(({ uid, adminRole }) => [uid, adminRole])).toEqual([
    [guest.uid, ADMIN],
    [helper.uid, SUPER_ADMIN],
  ]);
  expect(await reasonOf(guest.room.leaveChannel({ channelId, kickOut: { targetUid: helper.uid } }))).toBe('NO_PERMISSION');
  const { micId } = takeSeat(service, channelId, owner.uid);
  const mute = { case: 'setMicStatusReq' as const, value: { micSpace: { micId }, newStatus: MicStatus.MUTE } };
  expect(await reasonOf(guest.room.operateMic({ channelId, operation: mute }))).toBe('NO_PERMISSION');
  expect(await name(guest, helper, SUPER_ADMIN, OperateAdminOp.REMOVE)).toBe('NO_PERMISSION');
  expect(await name(helper, guest, ADMIN, OperateAdminOp.REMOVE)).toBe('allowed');
  expect(await name(owner, helper, SUPER_ADMIN, OperateAdminOp.REMOVE)).toBe('allowed');
  expect(told().filter(({ case: kind }) => kind === 'channelOperateAdmin')).toHaveLength(4);
});

test('managers see who is no companion, and who of them has an order', async () => {
  become(107n);
  const companion = newPerson();
  for (const { room } of [owner, guest, companion]) await room.quickJoinChannel({ channelId, password: 'milk' });
  service.database.run("INSERT INTO companion_skill (uid, collection, price) VALUES (?, 'mobile_legends', 10)", [companion.uid]);
  service.database.run("INSERT INTO quick_order (uid, wishes, state, created_at) VALUES (?, x'', 100, ?)", [guest.uid, service.now()]);
  expect(await reasonOf(guest.room.getChannelNonAccompanyMember({ channelId }))).toBe('NO_PERMISSION');
  const { members } = await owner.room.getChannelNonAccompanyMember({ channelId });
  expect(members.map(({ uid, hasOrder }) => [uid, hasOrder])).toEqual([
    [owner.uid, false],
    [guest.uid, true],
  ]);
  expect((await owner.room.getChannelNonAccompanyMemberCount({ channelId })).count).toBe(2);

  await owner.room.operateAdmin({ channelId, targetUid: companion.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  expect((await guest.room.getChannelDetails({ channelId })).channelAccompany).toEqual({ [String(companion.uid)]: 1 });
});

test('who has played together praises each other once a day, for the room to read', async () => {
  become(201n);
  const [mine, theirs] = [owner, guest].map(({ token }) => callAs(service, Friendship, token));
  const praise = (commentId: string[]) => reasonOf(mine!.batchCommentPlaymate({ comments: [{ toUid: guest.uid, channelId, commentId }] }));
  expect(await praise(['calm'])).toBe('NOT_IN_CHANNEL');
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  expect(await praise(['calm', 'voice', 'aim', 'carry'])).toBe('INVALID_COMMENT');
  expect(await praise(['toString'])).toBe('INVALID_COMMENT');
  for (const phrases of [['calm', 'voice'], ['aim']]) expect(await praise(phrases)).toBe('allowed');
  const read = async (reader = theirs) => (await reader!.getUserCommentSummery({ uid: guest.uid })).commentSummery!;
  expect(await read()).toMatchObject({ commentCount: 1n, summery: [{ commentId: 'calm', counter: 1n, isCommented: false }, {}] });
  expect((await read(mine)).summery.every(({ isCommented }) => isCommented)).toBe(true);
  const inGame = async (collectionId: string) =>
    (await theirs!.getUserCommentSummery({ uid: guest.uid, collectionId })).commentSummery!.summery.length;
  expect([await inGame('mobile_legends'), await inGame('roblox')]).toEqual([2, 0]);
  expect(told().filter((event) => event.case === 'channelImMessage')).toHaveLength(1);
});

test('only managers change the room, and its password reaches nobody else', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const lock = (person: typeof owner, password: string) => person.room.updateChannel({ channelId, info: { password }, flag: 4n });
  expect(await reasonOf(lock(guest, '1234'))).toBe('NO_PERMISSION');
  expect(await reasonOf(lock(owner, '12345'))).toBe('INVALID_PASSWORD');
  await lock(owner, '4711');
  expect(JSON.stringify(told(), (_, value) => (typeof value === 'bigint' ? String(value) : value))).not.toContain('"4711"');
  expect((await guest.room.quickJoinChannel({ channelId })).channelInfo?.password).toBe('****');
  const late = newPerson();
  expect(await reasonOf(late.room.quickJoinChannel({ channelId, shortLivedToken: keyOf(owner, channelId + 1n) }))).toBe('CHANNEL_LOCKED');
  expect(await reasonOf(late.room.quickJoinChannel({ channelId, shortLivedToken: keyOf(owner) }))).toBe('allowed');
});

test('who was put out comes back by a new invitation only', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const hoarded = entryKey(service, channelId, owner.uid);
  const friend = newPerson();
  await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  const enter = (shortLivedToken: string) => reasonOf(guest.room.quickJoinChannel({ channelId, password: 'milk', shortLivedToken }));
  expect(await enter(hoarded)).toBe('KICKED_OUT');
  expect(await enter(keyOf(friend))).toBe('KICKED_OUT'); // only who looks after the room takes it back
  expect(await enter(keyOf(owner))).toBe('allowed');
});

test('who was put out doesn’t come back with another account of the same phone', async () => {
  const [again, friend] = [newPerson(), newPerson()];
  openSession(service, again.uid, `phone of ${guest.uid}`);
  await owner.room.leaveChannel({ channelId, kickOut: { targetUid: guest.uid } });
  const enter = ({ room }: typeof guest) => reasonOf(room.quickJoinChannel({ channelId, password: 'milk' }));
  expect([await enter(again), await enter(friend)]).toEqual(['KICKED_OUT', 'allowed']);
});

test('what was sent before opens nothing once there is a new password', async () => {
  const [hoarded, later] = [keyOf(owner), { ...service, now: () => Date.now() + 5 }];
  changeSettings(later, roomOf(service, channelId), owner.uid, Named.password, create(ChannelInfoSchema, { password: 'beer' }));
  expect(await reasonOf(guest.room.quickJoinChannel({ channelId, shortLivedToken: hoarded }))).toBe('CHANNEL_LOCKED');
});

test('who is banned from the chat neither writes nor talks until the ban is lifted', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const sit = () => guest.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 2 } } });
  const rule = (kind: 'forbidUser' | 'permitUser') =>
    owner.room.operateSpeakingPermission({ channelId, operation: { case: kind, value: { targetUidList: [guest.uid] } } });
  await sit();
  await rule('forbidUser');
  expect(seatsOf(service, channelId).filter(({ micUid }) => micUid)).toEqual([]);
  expect(await reasonOf(sit())).toBe('SILENCED');
  expect(await reasonOf(guest.room.joinWaitMicList({ channelId }))).toBe('SILENCED');
  const again = newPerson();
  openSession(service, again.uid, `phone of ${guest.uid}`);
  await again.room.quickJoinChannel({ channelId, password: 'milk' });
  expect(await reasonOf(again.room.joinWaitMicList({ channelId }))).toBe('SILENCED');
  await rule('permitUser');
  expect(await reasonOf(sit())).toBe('allowed');
});

test('who is muted stays so on every seat, and whoever comes after them on theirs is heard', async () => {
  const next = newPerson();
  for (const { room } of [owner, guest, next]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const sit = ({ room }: typeof guest, micId: number) =>
    room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId } } });
  const set = (micId: number, newStatus: MicStatus) =>
    owner.room.operateMic({ channelId, operation: { case: 'setMicStatusReq', value: { micSpace: { micId }, newStatus } } });
  const statusOf = (number: number) => seatsOf(service, channelId).find(({ micId }) => micId === number)?.micStatus;
  await sit(guest, 2);
  await set(2, MicStatus.MUTE);
  await sit(guest, 3);
  expect([statusOf(2), statusOf(3)]).toEqual([MicStatus.NORMAL, MicStatus.MUTE]);
  await guest.room.leaveChannel({ channelId });
  await sit(next, 3);
  expect(statusOf(3)).toBe(MicStatus.NORMAL);
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  await sit(guest, 2);
  expect(statusOf(2)).toBe(MicStatus.MUTE);
  await set(2, MicStatus.NORMAL);
  await sit(guest, 4);
  expect(statusOf(4)).toBe(MicStatus.NORMAL);
});

test('nobody keeps a room busy with more than fingers can do', async () => {
  await guest.room.quickJoinChannel({ channelId, password: 'milk' });
  const say = () => guest.room.sendImMessage({ channelId, message: { content: { case: 'text', value: { message: 'Buy!' } } } });
  const answers = await Promise.all(Array.from({ length: 150 }, () => reasonOf(say())));
  expect(answers.filter((answer) => answer === 'allowed').length).toBeLessThan(100);
  expect(await reasonOf(guest.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: {} } }))).toBe('TOO_MANY_TRIES');
  expect(await reasonOf(guest.room.leaveChannel({ channelId }))).toBe('allowed');
});

test('who waits for a seat leaves the queue with it', async () => {
  become(106n);
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  await guest.room.joinWaitMicList({ channelId });
  expect((await owner.room.getWaitMicList({ channelId })).list).toMatchObject([{ uid: guest.uid, nickname: 'Ana' }]);
  await owner.room.operateMic({ channelId, operation: { case: 'hugUpMicReq', value: { targetUid: guest.uid } } });
  expect((await owner.room.getWaitMicList({ channelId })).list).toEqual([]);
  expect(await reasonOf(guest.room.joinWaitMicList({ channelId }))).toBe('ON_MIC');
});

test('who is invited twice keeps their seat, and nobody waits any more where seats can be taken', async () => {
  become(106n);
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const invite = async () => {
    const operation = { case: 'hugUpMicReq', value: { targetUid: guest.uid } } as const;
    return (await owner.room.operateMic({ channelId, operation })).spaces.find(({ micUid }) => micUid === guest.uid)?.micId;
  };
  expect([await invite(), await invite()]).toEqual([1, 1]);

  await guest.room.operateMic({ channelId, operation: { case: 'releaseMicReq', value: {} } });
  await guest.room.joinWaitMicList({ channelId });
  const fixed = { micSpaceMode: MicSpaceMode.FIXED_MODE, fixedMicCount: 5 };
  await owner.room.operateMic({ channelId, operation: { case: 'setMicSpaceModeReq', value: fixed } });
  expect((await owner.room.getWaitMicList({ channelId })).list).toEqual([]);
});

test('where companions are hired, seats are for the host, for who can pay, and for companions', async () => {
  const id = createRoom(service, { ownerUid: owner.uid, name: 'Duo', tabId: 107 });
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId: id });
  const sit = ({ room }: typeof owner, micId: number) =>
    reasonOf(room.operateMic({ channelId: id, operation: { case: 'holdMicReq', value: { micId } } }));
  expect([await sit(guest, 1), await sit(guest, 2), await sit(guest, 3)]).toEqual([
    'MIC_HOST_ONLY',
    'BALANCE_NOT_ENOUGH',
    'MIC_COMPANION_ONLY',
  ]);
  moveCoins(service, { requestId: 'just enough', to: guest.uid, amount: 700, reason: 'top up' });
  expect([await sit(owner, 1), await sit(guest, 2)]).toEqual(['allowed', 'allowed']);
});

test('who has played from a room before is known for it, wherever they sign in', async () => {
  const app = callAs(service, App, guest.token);
  const known = async () => (await app.getOnceRecord({})).onceRecord;
  const [one, other] = ['One', 'Other'].map((name) => createRoom(service, { ownerUid: owner.uid, name, tabId: 202 }));
  await guest.room.quickJoinChannel({ channelId: one });
  await guest.room.operateMic({ channelId: one, operation: { case: 'holdMicReq', value: { micId: 2 } } });
  expect(await known()).toMatchObject({ enterGameChannel: false, onMicInGameChannel: false }); // it is their first time
  await guest.room.quickJoinChannel({ channelId: other });
  expect(await known()).toMatchObject({ enterGameChannel: true, onMicInGameChannel: true });
});

test('what players tell about themselves is seen at once, and lists tell who has gone on to the game', async () => {
  const team = createRoom(service, { ownerUid: owner.uid, name: 'Squad', tabId: 202 });
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId: team });
  await owner.room.operateMic({ channelId: team, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const profile = callAs(service, Profile, owner.token);
  const { tagCollection: tags } = await profile.getMyTags({ collectionId: 'free_fire' });
  tags!.sections.find(({ id }) => id === 'game_id')!.textInput!.value = '4711';
  await profile.operateTags({ operation: { case: 'updateTags', value: { tags } } });
  const seen = told().flatMap(({ case: name, value }) =>
    name === 'channelMicInfo' && value.info.case === 'tagsInfo' ? value.info.value : [],
  );
  expect(seen[0]).toMatchObject({ uid: owner.uid, tagCollections: [{ id: 'free_fire' }] });
  // Who has no seat shows it in the chat.
  await callAs(service, Profile, guest.token).operateTags({ operation: { case: 'updateTags', value: { tags } } });
  const cards = told().flatMap(({ case: name, value }) => (name === 'channelGameCard' ? value : []));
  expect(cards).toMatchObject([{ uid: guest.uid, tagCollection: [{ id: 'free_fire' }] }]);

  const link = (teamLink: string) =>
    reasonOf(guest.room.sendImMessage({ channelId: team, message: { content: { case: 'teamLink', value: { teamLink } } } }));
  expect([await link('javascript:alert(1)'), await link(' https://ff.garena.com/team/1 ')]).toEqual(['NO_TEAM_LINK', 'allowed']);

  const isPlaying = () =>
    roomItemsOf(service, [team], guest.uid, 'en')[0]?.channelInfo?.activeStateList?.includes(ActiveState.ACTIVE_STATE_PLAYING);
  await guest.room.startGame({ channelId: team }); // has no seat, so isn't in the team
  expect(isPlaying()).toBe(false);
  await owner.room.startGame({ channelId: team });
  expect(isPlaying()).toBe(true);
});

test('who has sat together for long has that in common', async () => {
  const id = createRoom(service, { ownerUid: owner.uid, name: 'Long talk', tabId: 101 });
  for (const { uid } of [owner, guest]) {
    enterRoom(service, roomOf(service, id), uid);
    takeSeat(service, id, uid);
  }
  leaveSeat({ ...service, now: () => Date.now() + 25 * 60_000 }, guest.uid);
  const friends = callAs(service, Friendship, owner.token);
  const { recommendReason } = await friends.getPeerRecommendReason({ peerUid: guest.uid });
  expect(recommendReason[0]?.reason?.value).toBe('Talked together: 25 min');
});

test('a party has no stage and no films that somebody could take it over with', async () => {
  for (const { room } of [owner, guest]) await room.quickJoinChannel({ channelId, password: 'milk' });
  const wish = { case: 'music', value: { songId: 1n } } as const;
  const [films, stage] = [callAs(service, Media, owner.token), callAs(service, TopicChannel, guest.token)];
  const film = { operation: { case: 'play', value: { video: { id: 'x', duration: '0.0004' } } } } as const;
  expect([
    await reasonOf(guest.room.joinWaitMicList({ channelId, info: wish })),
    await reasonOf(stage.ktvOperate({ operation: { case: 'start', value: { channelId } } })),
    await reasonOf(films.operateVideoPlayer({ channelId, ...film })),
  ]).toEqual(Array(3).fill('OTHER_KIND_OF_ROOM'));
});
