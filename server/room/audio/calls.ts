import { type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { MicStatus } from '#proto/channel/enums_pb';
import { MediaExtraInfoPushSchema, MediaExtraInfoSchema } from '#proto/channel/sei_pb';
import { AudioRoom } from '#proto/rtc/audio_room_pb';
import { callerOf } from '#server/base/caller';
import { idIn } from '#server/base/ids';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { needCall } from '#server/calls/calls';
import { needPresence } from '../rights';
import { passFor, soundAccount } from './provider';

/** Whoever sits on a seat that isn't muted is heard. */
export const maySpeak = ({ database }: Pick<Service, 'database'>, uid: bigint, roomId: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM seat WHERE uid = ? AND room_id = ? AND status <> ?', [uid, roomId, MicStatus.MUTE]));

/** Bytes: what somebody tells about their sound goes out to everybody in the room. */
const LARGEST_INFO = 8 * 1024;

/** Tells the room something about the sound of somebody who may speak there. */
export function tellAboutSound(service: Service, uid: bigint, roomId: bigint, info?: MessageInitShape<typeof MediaExtraInfoSchema>): void {
  if (maySpeak(service, uid, roomId)) service.pushToRoom(roomId, MediaExtraInfoPushSchema, { uid, info });
}

/** What the app needs to join the room's sound. Without a number of an account, the service carries it. */
export const audioRoomInfo = (uid: bigint, roomId: bigint) => ({
  channelId: String(roomId),
  userId: String(uid),
  provider: { case: 'trtc' as const, value: { appId: soundAccount?.appId } },
});

export function routes(router: Router, service: Service) {
  /** The room, with the caller in it. */
  function needRoom(channelId: string, uid: bigint): bigint {
    const roomId = idIn(channelId);
    needPresence(service, roomId, uid);
    return roomId;
  }

  router.rpc(AudioRoom.method.getPass, ({ channelId, toSpeak }, context) => {
    const uid = callerOf(context);
    const roomId = needRoom(channelId, uid);
    if (!soundAccount) throw refusal(Code.FailedPrecondition, 'NO_PROVIDER', 'The service carries the sound by itself');
    return passFor(soundAccount, { uid, roomId, maySpeak: toSpeak && maySpeak(service, uid, roomId) }, service.now());
  });
  router.rpc(AudioRoom.method.chooseVoices, ({ channelId, uids, only }, context) => {
    const uid = callerOf(context);
    service.sound.choose(uid, needRoom(channelId, uid), { uids: new Set(uids), only });
    return {};
  });
  // A song tells every two seconds where it is.
  const infos = createLimit(240, 1, service.now);
  router.rpc(AudioRoom.method.sendMediaExtraInfo, ({ channelId, info }, context) => {
    const uid = callerOf(context);
    infos.count(`${uid}`);
    if (info && toBinary(MediaExtraInfoSchema, info).length > LARGEST_INFO)
      throw refusal(Code.InvalidArgument, 'INFO_TOO_LONG', 'This is too much to tell the whole room');
    tellAboutSound(service, uid, needRoom(channelId, uid), info);
    return {};
  });

  /** Who carries the sound of a room or of a call, with the caller in it. */
  function needPlace(channelId: string, uid: bigint) {
    const call = /^call_(.*)/.exec(channelId)?.[1];
    if (call) return { media: service.callMedia, id: needCall(service, uid, idIn(call)).id };
    return { media: service.sound, id: needRoom(channelId, uid) };
  }

  // Each connection takes some time of the thread that serves everybody.
  const connections = createLimit(60, 1, service.now);
  router.rpc(AudioRoom.method.connect, async ({ channelId, offer }, context) => {
    const uid = callerOf(context);
    connections.count(`${uid}`);
    const { media, id } = needPlace(channelId, uid);
    try {
      const answer = await media.connect(uid, id, offer);
      return () => ({ answer });
    } catch (error) {
      service.log(`sound: ${uid} could not join ${channelId}: ${error}`);
      throw refusal(Code.InvalidArgument, 'INVALID_OFFER', 'The sound can’t be joined from here');
    }
  });
}
