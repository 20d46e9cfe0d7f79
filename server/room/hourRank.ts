import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import type { Router, Service } from '#server/base/service';
import { hourOf } from '#server/gifts/totals';
import { agencyOf } from '#server/home/agencies';
import { moveCoins } from '#server/wallet/wallet';
import { needPresence } from './rights';

const HOUR_MS = 3_600_000;
const SHOWN = 50;

interface Place {
  id: bigint;
  owner_uid: bigint;
  name: string;
  avatar_key: string;
  score: bigint;
}

/** The open rooms by the coins that were given there within one hour. */
const placesAt = ({ database }: Service, at: number): Place[] =>
  database.all<Place>(
    `SELECT room.id, owner_uid, name, avatar_key, coins AS score FROM room_hour JOIN room ON room.id = room_id
     WHERE hour = ? AND password = '' AND room.id NOT IN (SELECT room_id FROM room_unlisted) ORDER BY score DESC, room.id`,
    [hourOf(at)],
  );

const describe = (service: Service, { id, owner_uid, name, avatar_key, score }: Place) => ({
  channelId: id,
  channelName: name,
  avatarObjectKey: avatar_key,
  score,
  clanInfo: agencyOf(service, owner_uid),
});

const RAIN_FROM_COINS = 800_000n;
const MOST_COINS = 20;
/** In the afternoon and evening of the zone that the app tells the hours in */
const isRainTime = (at: number): boolean => new Date(at + 3 * HOUR_MS).getUTCHours() >= 12;

/** Lets it rain coins on those who are in the first room of the hour that has ended, if enough was given there. */
export function rainCoins(service: Service, endedAt: number): void {
  const [first] = placesAt(service, endedAt - 1);
  if (!first || first.score < RAIN_FROM_COINS || !isRainTime(endedAt - 1)) return;
  const guests = service.database.all<{ uid: bigint }>(
    'SELECT uid FROM presence WHERE room_id = ? AND uid NOT IN (SELECT uid FROM world_person)',
    [first.id],
  );
  each(service, guests, ({ uid }) => {
    const coin = 1 + Math.floor(Math.random() * MOST_COINS);
    moveCoins(service, { requestId: `rain ${endedAt} ${uid}`, to: uid, amount: coin, reason: 'coin rain' });
    service.pushToUser(uid, ChannelNotifyMessageSchema, { event: { case: 'hourRedPocket', value: { coin } } });
  });
}

/** Ends each hour once, also one that ended while the service was away. */
export function endHour(service: Service): void {
  const { database, now } = service;
  const endedAt = now() - (now() % HOUR_MS);
  if (database.get('SELECT 1 FROM ended_hour WHERE at = ?', [endedAt])) return;
  database.transaction(() => {
    database.run('DELETE FROM ended_hour');
    database.run('INSERT INTO ended_hour VALUES (?)', [endedAt]);
    rainCoins(service, endedAt);
  });
}

export function routes(router: Router, service: Service) {
  router.rpc(TopicChannel.method.getChannelHourRank, ({ rankTime }) => ({
    channelRank: placesAt(service, Number(rankTime) * 1000)
      .slice(0, SHOWN)
      .map((place) => describe(service, place)),
  }));

  router.rpc(TopicChannel.method.getChannelHourRankInfo, ({ channelId, rankTime }, context) => {
    needPresence(service, channelId, callerOf(context));
    const places = placesAt(service, Number(rankTime) * 1000);
    const index = places.findIndex(({ id }) => id === channelId);
    return index < 0 ? {} : { info: describe(service, places[index]!), rank: BigInt(index + 1) };
  });
}
