/*
 * Checks what somebody outside a room can find out about who is in it. The host takes a seat, the
 * reader asks through many different services, and the answers are searched for the host's uid. A
 * locked room must not give it away at all, while an open one shows it except to people whom the
 * host has blocked. Both people are made anew before each test, so follows and blocks don't carry
 * over.
 */
import { beforeEach, expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { RedPacketApi } from '#proto/kesto/activity/red_packet_pb';
import { MiniGame } from '#proto/minigame/minigame_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { setFollow } from '#server/contacts/follows';
import { signedInPerson, useService } from '#server/testing';
import { throwPacket } from './packets/packets';
import { createRoom } from './rooms';

const service = await useService({ world: 'still' });
const newPerson = () =>
  signedInPerson(
    service,
    {},
    { room: Channel, home: TopicChannel, gifts: GiftSrv, bags: RedPacketApi, games: MiniGame, people: Friendship },
  );
let host: ReturnType<typeof newPerson>;
let reader: ReturnType<typeof newPerson>;
beforeEach(() => {
  [host, reader] = [newPerson(), newPerson()];
});

/** The host sits in a room of their own. */
async function sitIn(password: string): Promise<bigint> {
  // An empty password makes an open room, any other a locked one.
  const channelId = createRoom(service, { ownerUid: host.uid, name: 'Tea', tabId: 103, password });
  await host.room.quickJoinChannel({ channelId });
  await host.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  return channelId;
}

/** All that somebody outside is told when they ask about a room and about everybody's. */
async function learn(channelId: bigint): Promise<string> {
  const bag = throwPacket(service, { roomId: channelId, sender: host.uid, amount: 100, count: 3 });
  // Some of these calls may be refused, which is as good as telling nothing. Promise.all would
  // stop at the first refusal and hide what the others give away.
  const answers = await Promise.allSettled([
    reader.home.getHomePagePartyInfo({}),
    reader.home.getTopicChannelInfo({ channelId }).then(({ info }) => info?.channelInfo),
    reader.home.getQuickMatchConfig({ tabId: 103 }),
    reader.gifts.getOnMicCharm({ channelId }),
    reader.gifts.getOnMicContributionList({ uid: host.uid }).then(({ list }) => list),
    reader.bags.listRoomRedPacket({ roomId: channelId }),
    reader.bags.getRedPacketDetail({ redPacketId: bag.id }),
    reader.games.getChannelCurrentGameSet({ channelId }),
    reader.room.asyncQueryInfoAfterJoinChannel({ channelId }),
  ]);
  const told = answers.map((answer) => (answer.status === 'fulfilled' ? answer.value : ''));
  // JSON can't hold a bigint and would throw, so each becomes a string: the uid 12 is written as
  // "12" with its quotes. The test looks for the quotes too, so that 12 isn't found within 3125.
  return JSON.stringify(told, (_, value) => (typeof value === 'bigint' ? `${value}` : value));
}

test('nobody outside learns who sits in a locked room', async () => {
  // Each follows the other, so the lock has to hold even between people who are connected.
  for (const uid of [host.uid, reader.uid]) setFollow(service, uid, uid === host.uid ? reader.uid : host.uid);
  expect(await learn(await sitIn('milk'))).not.toContain(`"${host.uid}"`);
});

test('who is in an open room is shown, but not to whom they have blocked', async () => {
  const other = newPerson();
  const channelId = createRoom(service, { ownerUid: other.uid, name: 'Coffee', tabId: 103 });
  await host.room.quickJoinChannel({ channelId });
  await host.room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId: 1 } } });
  const shown = async () => (await reader.home.getTopicChannelInfo({ channelId })).info!.channelInfo!;
  expect(await shown()).toMatchObject({ onMicCount: 1, memberUids: [host.uid] });
  service.database.run('INSERT INTO block (uid, target, since) VALUES (?, ?, 0)', [host.uid, reader.uid]);
  // The count still tells that one seat is taken; just the uid behind it is left out.
  expect(await shown()).toMatchObject({ onMicCount: 1, memberUids: [] });
});
