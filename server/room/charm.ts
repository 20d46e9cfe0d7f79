/*
 * Counts the charm of people on seats: the coins of the gifts they got in that room since their
 * seat's charm_since, ten coins a point. No total is stored, so starting from zero means moving
 * charm_since, and the gift records stay as they are. Managers switch the counter or clear one
 * person, and after either the room gets the whole list anew. A gift sends the list only while the
 * counter is on.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Channel } from '#proto/channel/channel_pb';
import { CounterState } from '#proto/channel/mic_space_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { CharmSpecialFlag, type OnMicCharmSchema } from '#proto/gift/rankings_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import type { RoomGift } from '#server/gifts/giving';
import { userInfoOf } from '#server/profile/people';
import { tellRoom } from './news';
import { needManager, needPresence } from './rights';
import { roomOf } from './rooms';

/** So many coins make one point. */
export const COINS_A_POINT = 10;

/** So many of those who gave most are listed. */
const GIVERS_SHOWN = 10;

/** What a gift must be to count for a seat. */
const COUNTS = 'receiver = seat.uid AND gift_record.room_id = seat.room_id AND at >= charm_since';

/** The gifts that people got on their seats, added up; the highest is marked. */
function charmsOf({ database }: Service, roomId: bigint): MessageInitShape<typeof OnMicCharmSchema>[] {
  // The inner query runs for each taken seat, and who got nothing has 0. The divisor stands first
  // in the text, so it also comes first in the values.
  const charms = database.all<{ uid: bigint; charm: bigint }>(
    `SELECT uid, (SELECT coalesce(sum(price), 0) / ? FROM gift_record WHERE ${COUNTS}) AS charm FROM seat WHERE room_id = ? AND uid NOT NULL`,
    [COINS_A_POINT, roomId],
  );
  // At least 1, so that nobody is marked while all stand at 0. Two people who share the highest
  // value are both marked.
  const highest = Math.max(1, ...charms.map(({ charm }) => Number(charm)));
  return charms.map(({ uid, charm }) => ({
    uid,
    value: Number(charm),
    specialFlag: Number(charm) === highest ? CharmSpecialFlag.FLAG_FIRST : CharmSpecialFlag.FLAG_UNDEFINED,
  }));
}

/** Who gave the charm of somebody on a seat, the most generous first. */
function giversOf({ database }: Service, uid: bigint) {
  // Who gave less than one point, below 10 coins, is left out. Between equal sums the one whose
  // first gift came earlier stands higher.
  const givers = database.all<{ uid: bigint; nickname: string; value: bigint }>(
    `SELECT profile.uid, nickname, sum(price) / ?1 AS value
     FROM seat JOIN gift_record ON ${COUNTS} JOIN profile ON profile.uid = sender
     WHERE seat.uid = ?2 GROUP BY sender HAVING sum(price) >= ?1 ORDER BY sum(price) DESC, min(at)`,
    [COINS_A_POINT, uid],
  );
  // Ranks follow the order of the query, so equal sums still get different ranks.
  return givers.map((giver, index) => ({ ...giver, value: Number(giver.value), rank: index + 1 }));
}

/**
 * Sends everybody on a seat, not just those whose charm has changed.
 */
function tellCharms(service: Service, roomId: bigint): void {
  const value = { channelId: roomId, changeList: charmsOf(service, roomId) };
  service.pushToRoom(roomId, GiftPushMessageSchema, { event: { case: 'onMicCharmChange', value } });
}

/** Shows the room what a gift has changed, if the room counts. */
export function countForCharm(service: Service, { roomId }: RoomGift): void {
  if (roomOf(service, roomId).counts_charm) tellCharms(service, roomId);
}

export const charmCounterOf = (service: Service, roomId: bigint) => ({
  state: roomOf(service, roomId).counts_charm ? CounterState.COUNTER_STATE_ON : CounterState.COUNTER_STATE_OFF,
});

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Channel.method.updateOnMicCharmCounter, ({ channelId, setting }, context) => {
    needManager(service, roomOf(service, channelId), callerOf(context));
    // A request without a setting switches the counter off.
    const isOn = setting?.state === CounterState.COUNTER_STATE_ON;
    database.run('UPDATE room SET counts_charm = ? WHERE id = ?', [isOn, channelId]);
    // Switching on starts every seat from zero, also when the counter was on already. Gifts from
    // the time it was off don't count afterwards.
    if (isOn) database.run('UPDATE seat SET charm_since = ? WHERE room_id = ?', [service.now(), channelId]);
    tellRoom(service, channelId, { case: 'onMicCharmCounterSettingChanged', value: charmCounterOf(service, channelId) });
    // Goes out after switching off as well, unlike after a gift.
    tellCharms(service, channelId);
    return {};
  });

  router.rpc(Channel.method.cleanOnMicCharm, ({ channelId, targetUid }, context) => {
    needManager(service, roomOf(service, channelId), callerOf(context));
    // The room is part of the condition, so a manager can't clear somebody who sits in another
    // room.
    database.run('UPDATE seat SET charm_since = ? WHERE room_id = ? AND uid = ?', [service.now(), channelId, targetUid]);
    tellCharms(service, channelId);
    return {};
  });

  router.rpc(GiftSrv.method.getOnMicCharm, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    return { onMicCharm: charmsOf(service, channelId) };
  });

  router.rpc(GiftSrv.method.getOnMicContributionList, ({ uid }, context) => {
    const me = callerOf(context);
    // The same answer for who sits nowhere as for who sits out of sight.
    const isNear = database.get('SELECT 1 FROM presence AS own JOIN seat USING (room_id) WHERE own.uid = ? AND seat.uid = ?', [me, uid]);
    const givers = isNear ? giversOf(service, uid) : [];
    // Looked up before the list is cut, so who stands 14th still learns their rank. Who gave less
    // than a point gets their name without rank or value.
    const myRank = givers.find((giver) => giver.uid === me) ?? { uid: me, nickname: userInfoOf(service, me).nickname };
    return { list: givers.slice(0, GIVERS_SHOWN), myRank };
  });
}
