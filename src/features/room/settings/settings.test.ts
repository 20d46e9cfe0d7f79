/*
 * Follows one guest through the changes an owner makes, with a real connection to a test service.
 * The owner acts through direct calls, while the guest joins as the app would and is observed
 * through the signals of the room's info. The steps build on each other: the later checks need the
 * lock and the picture set in the first change.
 */
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole, CloseToTalk } from '#proto/core/enums_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showPictures } from '#server/room/newPicture';
import { createRoom } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel } from '../entry/joining';

const service = await connectToService();

test('guests see at once what the owner changes', async () => {
  const owner = signedInPerson(service, {}, { room: Channel, topic: TopicChannel });
  const guest = signedInPerson(service);
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101 });
  startSession(guest.uid, guest.token);
  const { info, isConnected } = await joinChannel({ channelId });
  // The guest must be connected and have the further room info before anything changes, or the
  // values could come from joining and not from the updates.
  await until(() => expect(isConnected.value && info.more.value).toBeTruthy());

  const { uploadUrl } = await owner.room.uploadChannelAvatar({ channelId });
  const { url = '', objectKey: roomPictureUrl = '' } = uploadUrl ?? {};
  await fetch(service.address + url, { method: 'PUT', body: Buffer.from('ffd8ffe0', 'hex') });
  const change = { name: 'More tea', roomPictureUrl, password: '4711', welcomeMessage: 'Sit down', topic: 'Tea' };
  // 255 is the sum of all eight bits in updateRoom.ts, from 1 to 128, so this one call touches
  // each setting.
  await owner.room.updateChannel({
    channelId,
    flag: 255n,
    info: { ...change, closeToTalk: CloseToTalk.NOT_ALLOWED, prohibitionOfFigure: true },
  });
  await owner.topic.switchTab({ channelId, tabId: 102 });
  const { imgUrl } = await owner.topic.setChannelBackground({ channelId, decorationId: 3n });

  // The background is changed last. Its arrival serves as the sign that the changes made by
  // updateChannel are there too, which is why they are read below without waiting.
  await until(() => expect(info.background.value).toBe(imgUrl));
  expect([info.name, info.picture, info.welcome, info.topic].map(({ value }) => value)).toEqual([
    'More tea',
    'audit/replace2.png', // nobody has looked at it yet
    'Sit down',
    'Tea',
  ]);
  // A clock ten seconds ahead lets the pending picture be shown without the test having to wait.
  showPictures({ ...service, now: () => Date.now() + 10_000 });
  await until(() => expect(info.picture.value).toBe(roomPictureUrl));
  await until(() => expect(info.tabName.value).toBe('Make friends'));
  expect([info.isLocked, info.isChatClosed, info.areFiguresProhibited].map(({ value }) => value)).toEqual([true, true, true]);

  // Who looks after the room can tell friends how to get in.
  expect(info.password.value).not.toBe('4711');
  // Becoming an administrator is enough to receive the password that was set earlier. The next
  // change then reaches the guest directly, with flag 4 naming the password alone.
  await owner.room.operateAdmin({ channelId, targetUid: guest.uid, op: OperateAdminOp.ADD, role: ChannelAdminRole.ADMIN });
  await until(() => expect(info.password.value).toBe('4711'));
  await owner.room.updateChannel({ channelId, flag: 4n, info: { password: '4712' } });
  await until(() => expect(info.password.value).toBe('4712'));
});
