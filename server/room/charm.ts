import type { MessageInitShape } from '@bufbuild/protobuf';
import { Channel } from '#proto/channel/channel_pb';
import { CounterState } from '#proto/channel/mic_space_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { CharmSpecialFlag, type OnMicCharmSchema } from '#proto/gift/rankings_pb';
import { callerOf } from '#server/caller';
import type { Router, Service } from '#server/service';
import { needManager, roomOf, tellRoom } from './rooms';

/** So many coins make one point. */
const COINS = 10;

/** The gifts that people got on their seats, added up; the highest is marked. */
function charmsOf({ database }: Service, roomId: bigint): MessageInitShape<typeof OnMicCharmSchema>[] {
  const charms = database.all<{ uid: bigint; charm: bigint }>(
    'SELECT uid, charm / ? AS charm FROM seat WHERE room_id = ? AND uid NOT NULL',
    [COINS, roomId],
  );
  const highest = Math.max(1, ...charms.map(({ charm }) => Number(charm)));
  return charms.map(({ uid, charm }) => ({
    uid,
    value: Number(charm),
    specialFlag: Number(charm) === highest ? CharmSpecialFlag.FLAG_FIRST : CharmSpecialFlag.FLAG_UNDEFINED,
  }));
}

function tellCharms(service: Service, roomId: bigint): void {
  const value = { channelId: roomId, changeList: charmsOf(service, roomId) };
  service.pushToRoom(roomId, GiftPushMessageSchema, { event: { case: 'onMicCharmChange', value } });
}

/** Counts a gift of so many coins for those of its receivers who sit on a seat, if the room counts. */
export function addCharm(service: Service, roomId: bigint, uids: readonly bigint[], coins: number): void {
  if (!roomOf(service, roomId).counts_charm) return;
  for (const uid of uids) service.database.run('UPDATE seat SET charm = charm + ? WHERE room_id = ? AND uid = ?', [coins, roomId, uid]);
  tellCharms(service, roomId);
}

export const charmCounterOf = (service: Service, roomId: bigint) => ({
  state: roomOf(service, roomId).counts_charm ? CounterState.COUNTER_STATE_ON : CounterState.COUNTER_STATE_OFF,
});

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Channel.method.updateOnMicCharmCounter, ({ channelId, setting }, context) => {
    needManager(service, roomOf(service, channelId), callerOf(context));
    const isOn = setting?.state === CounterState.COUNTER_STATE_ON;
    database.run('UPDATE room SET counts_charm = ? WHERE id = ?', [isOn, channelId]);
    if (isOn) database.run('UPDATE seat SET charm = 0 WHERE room_id = ?', [channelId]);
    tellRoom(service, channelId, { case: 'onMicCharmCounterSettingChanged', value: charmCounterOf(service, channelId) });
    tellCharms(service, channelId);
    return {};
  });

  router.rpc(Channel.method.cleanOnMicCharm, ({ channelId, targetUid }, context) => {
    needManager(service, roomOf(service, channelId), callerOf(context));
    database.run('UPDATE seat SET charm = 0 WHERE room_id = ? AND uid = ?', [channelId, targetUid]);
    tellCharms(service, channelId);
    return {};
  });

  router.rpc(GiftSrv.method.getOnMicCharm, ({ channelId }) => ({ onMicCharm: charmsOf(service, channelId) }));
}
