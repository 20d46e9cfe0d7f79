/*
 * Checks the ranking of rooms by the coins given in an hour, and the coins that fall on the guests
 * of the first room once that hour is over. Gifts are recorded at chosen times, the ranking is
 * read through the API, and then the end of the hour is played by hand. The amounts are chosen
 * around the threshold for rain in hourRank.ts and have to move with it.
 */
import { expect, test, vi } from 'vitest';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { giftOf } from '#server/gifts/giftList';
import { keepRecord } from '#server/gifts/giving';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf } from '#server/wallet/wallet';
import { endHour, rainCoins } from './hourRank';
import { enterRoom } from './presence';
import { createRoom, roomOf } from './rooms';

const service = await useService();

const HOUR = 3_600_000;
/** 18:30 where the hours are told */
const evening = Date.UTC(2030, 0, 1, 15, 30);

test('open rooms stand by what was given within the hour, and it rains coins on the guests of the first', async () => {
  const [host, paid, guest] = [signedInPerson(service), signedInPerson(service), signedInPerson(service)] as const;
  const [first, second, locked] = ['First', 'Second', 'Locked'].map((name) =>
    createRoom(service, { ownerUid: host.uid, name, tabId: 101, password: name === 'Locked' ? '1234' : '' }),
  );
  const give = (roomId: bigint, at: number, coins: number) =>
    keepRecord(
      { ...service, now: () => at },
      {
        data: { ...giftOf(1n)!, price: coins },
        amount: 1,
        sender: host.uid,
        receivers: [{ uid: guest.uid, nickname: '', gender: 1 }],
        roomId,
        price: coins,
      },
    );
  give(second!, evening, 500);
  give(first!, evening - 1000, 700_000);
  give(locked!, evening, 2_000_000);
  // Exactly one hour earlier belongs to the hour before. If it counted, Second would have
  // 1,000,499 coins and stand ahead of First with 700,000.
  give(second!, evening - HOUR, 999_999);
  for (const { uid } of [paid, guest]) enterRoom(service, roomOf(service, first!), uid);

  const rankTime = BigInt(evening / 1000);
  const api = callAs(service, TopicChannel, guest.token);
  expect((await api.getChannelHourRank({ rankTime })).channelRank.map(({ channelName }) => channelName)).toEqual(['First', 'Second']);
  expect(await api.getChannelHourRankInfo({ channelId: first, rankTime })).toMatchObject({ rank: 1n, info: { score: 700_000n } });

  const push = vi.spyOn(service, 'pushToUser');
  const hourEnds = evening + HOUR / 2;
  // With 700,000 coins First stays below the 800,000 that rain needs. The 100,000 given next reach
  // that number exactly, which is enough.
  rainCoins(service, hourEnds);
  expect(balanceOf(service, guest.uid)).toBe(0n);
  give(first!, evening, 100_000);
  // Somebody who can't be paid holds up nobody else.
  service.database.run("INSERT INTO payment VALUES (?, 'coin', 1, NULL, NULL, 'coin rain', 0)", [`rain ${hourEnds} ${paid.uid}`]);
  // Both moments round down to the same end of the hour, so the second call finds it in ended_hour
  // and returns without paying again.
  for (const late of [1000, 2000]) endHour({ ...service, pushToUser: push, now: () => hourEnds + late });
  expect(balanceOf(service, guest.uid)).toBeGreaterThan(0n);
  expect(push.mock.calls.filter(([, schema]) => schema === ChannelNotifyMessageSchema)).toHaveLength(1);
});
