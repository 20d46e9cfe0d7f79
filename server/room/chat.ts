/*
 * Runs the public chat of a room: saying, reading back, taking back, and drawing one of the seats
 * by lot. A message is checked by soundMessage, paid for if it flies, given its sender's details
 * by sayInRoom and passed on through tellRoom. Kept events lie in room_event as encoded
 * notifications, which pullMessage hands out without decoding. Taking a line back overwrites its
 * event under the same number, so that later readers get the deletion in its place.
 */
import { randomInt } from 'node:crypto';
import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { AnySchema } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import type { PullPolicy } from '#proto/channel/chat_history_pb';
import type { ChannelImMessageSchema } from '#proto/channel/chat_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { IdentifyStatus } from '#proto/core/enums_pb';
import { MlbbRecordSchema, MlbbRecordV2IdentifyStatus } from '#proto/core/tags/mlbb_pb';
import { TagSchema } from '#proto/core/tags/tag_pb';
import { WellKnownType } from '#proto/core/tags/tags_pb';
import { callerOf, requestOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { uploadPlace } from '#server/files/uploads';
import { senderBadgesOf } from '#server/profile/badges';
import { userInfoOf } from '#server/profile/people';
import { standingOf } from '#server/profile/standing';
import { hasVipRight } from '#server/profile/vipRanks';
import { moveCoins } from '#server/wallet/wallet';
import { tellRoom } from './news';
import { endTeamInvite, inviteIntoTeam } from './outsideGame/teamInvites';
import { countDeed, needManager, needPresence, ranksOver } from './rights';
import { hasFeature, type Room, roomOf } from './rooms';
import { gameCardsOf, seatsOf } from './seats';
import { soundMessage } from './sentMessages';

/** The rank of a player whose record the service has read from their own screenshot, where people meet for that game. */
function provenRankOf(service: Service, room: Room, uid: bigint) {
  // Without a proven rank the result is undefined, which adds no fields when sayInRoom spreads it
  // into the sender.
  if (!hasFeature(room, 'outsideGame')) return undefined;
  const sections = gameCardsOf(service, room, uid)[0]?.sections ?? [];
  const isProven = sections.some(({ mlbbRecordV2 }) => mlbbRecordV2?.identifyStatus === MlbbRecordV2IdentifyStatus.OCR_IDENTIFIED);
  const ranks = sections.find(({ wellKnownType }) => wellKnownType === WellKnownType.RANK)?.tagsSelectorInput?.tags;
  const rank = ranks?.find(({ selected }) => selected);
  // The proof and the rank can stand in different sections of the first card, and both are needed:
  // a rank that was only picked isn't shown.
  if (!isProven || !rank) return undefined;
  return { mlbbTag: create(TagSchema, rank), mlbbRecord: create(MlbbRecordSchema, { identifyStatus: IdentifyStatus.OCR_IDENTIFIED }) };
}

/** Says something in the room's public chat. */
export function sayInRoom(service: Service, roomId: bigint, uid: bigint, message: MessageInitShape<typeof ChannelImMessageSchema>): void {
  const { nickname, gender, createAt, language, region, country } = userInfoOf(service, uid);
  const badges = senderBadgesOf(uid, standingOf(service, uid));
  const sender = {
    uid,
    nickname,
    gender,
    createAt,
    language,
    region,
    country,
    ...badges,
    ...provenRankOf(service, roomOf(service, roomId), uid),
  };
  tellRoom(service, roomId, { case: 'channelImMessage', value: { channelId: roomId, sender, message } });
}

/** What it costs in coins to let a text cross the screens of all. */
const FLIGHT = 100;
/**
 * For those whose VIP level brings the flyMessage right.
 */
const FLIGHT_FOR_VIPS = 50;

/**
 * A row of room_event. The number is what apps know as seq, and the event is an encoded
 * ChannelNotifyMessage.
 */
interface Kept {
  number: bigint;
  at: bigint;
  event: Uint8Array;
}

/** Who comes in reads what was said this evening: yesterday's talk would look as if it went on. */
const EVENING_MS = 6 * 3_600_000;

/**
 * Gives the kept events in the order of their numbers, whatever the policy. Ranges of numbers and
 * of times include both ends.
 */
function keptEvents({ database, now }: Service, roomId: bigint, policy: PullPolicy['policy'] = { case: undefined }): Kept[] {
  const kept = 'SELECT number, at, event FROM room_event WHERE room_id = ?';
  if (policy.case === 'range') {
    return database.all(`${kept} AND number BETWEEN ? AND ? ORDER BY number`, [roomId, policy.value.startSeq, policy.value.endSeq]);
  }
  if (policy.case === 'time') {
    return database.all(`${kept} AND at BETWEEN ? AND ? ORDER BY number`, [roomId, policy.value.startAt, policy.value.endAt]);
  }
  // Holds for a first pull and for a call without a policy as well.
  const latest = policy.case === 'latest' ? policy.value.size : 200;
  // Only a first pull is bound to the evening; deleteSaid passes no policy and so also finds older
  // lines.
  const since = policy.case === 'initial' ? now() - EVENING_MS : 0;
  // Counting down lets the limit keep the newest, and reversing puts them back in order: of 1 to
  // 205 with a size of 3, it reads 205, 204, 203 and returns 203, 204, 205.
  return database.all<Kept>(`${kept} AND at > ? ORDER BY number DESC LIMIT ?`, [roomId, since, latest]).reverse();
}

/** Takes back what somebody has said, or all that they have: nobody reads it any more, whoever comes later neither. */
function deleteSaid(service: Service, room: Room, by: bigint, number: bigint, isAllOfSender: boolean): void {
  const said = keptEvents(service, room.id).flatMap((kept) => {
    const { event } = fromBinary(ChannelNotifyMessageSchema, kept.event);
    // A line that was taken back before is now a deletion event, so it drops out here and has no
    // sender any more.
    if (event.case !== 'channelImMessage') return [];
    const { sender, message } = event.value;
    return [{ number: kept.number, uid: sender?.uid, invites: message?.content.case === 'teamLink' }];
  });
  const sender = said.find((one) => one.number === number)?.uid;
  // Apps show more lines than are kept, and nobody knows any more who has said this one.
  if (isAllOfSender && !sender) throw refusal(Code.NotFound, 'NO_MESSAGE', 'This message is not here any more');
  // Own lines need no rank. If the sender isn't known, the check is passed over, and nothing
  // stored changes, since no kept line has that number.
  if (sender && sender !== by && !ranksOver(service, room, by, sender))
    throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'This person looks after the room as well');
  const gone = said.filter((one) => one.number === number || (isAllOfSender && sender && one.uid === sender));
  // The rows stay and only their content changes, so no gap appears in the numbers.
  for (const { number: seq } of gone) {
    const event = create(ChannelNotifyMessageSchema, { event: { case: 'channelImMessageDeleted', value: { seqs: [seq] } } });
    const values = [toBinary(ChannelNotifyMessageSchema, event), room.id, seq];
    service.database.run('UPDATE room_event SET event = ? WHERE room_id = ? AND number = ?', values);
  }
  // A team invitation ends with the line that carried it.
  if (sender && gone.some(({ invites }) => invites)) endTeamInvite(service, room.id, sender);
  // Apps show more lines than are kept.
  const seqs = [number, ...gone.map((one) => one.number)];
  tellRoom(service, room.id, { case: 'channelImMessageDeleted', value: { seqs } });
}

export function routes(router: Router, service: Service) {
  router.rpc(Channel.method.deleteImMessage, ({ channelId, seq, allOfSender }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    // Even one's own line can be taken back here only by who manages the room.
    needManager(service, room, uid);
    service.database.transaction(() => deleteSaid(service, room, uid, seq, allOfSender));
    return {};
  });

  router.rpc(Channel.method.sendImMessage, ({ channelId, message }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    countDeed(service, uid);
    // From here on only the checked message is used, not the one that came in.
    const sound = soundMessage(service, roomOf(service, channelId), uid, message);
    // Paying and saying belong together: if the coins don't suffice, moveCoins throws and nothing
    // is said.
    service.database.transaction(() => {
      if (sound.content.case === 'flyText') {
        const amount = hasVipRight(standingOf(service, uid).vipLevel, 'flyMessage') ? FLIGHT_FOR_VIPS : FLIGHT;
        moveCoins(service, { requestId: requestOf(context), from: uid, amount, reason: 'fly message' });
      }
      sayInRoom(service, channelId, uid, sound);
      if (sound.content.case === 'teamLink') inviteIntoTeam(service, roomOf(service, channelId), uid, sound.content.value.teamLink);
    });
    return {};
  });

  router.rpc(Channel.method.ballot, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    countDeed(service, callerOf(context));
    const taken = seatsOf(service, channelId).filter(({ micUid }) => micUid);
    // With a single person the draw would be decided beforehand.
    if (taken.length < 2) throw refusal(Code.FailedPrecondition, 'TOO_FEW_ON_MIC', 'This takes two people on seats');
    // randomInt leaves out its upper bound: with three taken seats it gives 0, 1 or 2, so an entry
    // is there.
    const { micId } = taken[randomInt(taken.length)]!;
    tellRoom(service, channelId, { case: 'channelBallot', value: { channelId, micId } });
    return { micId };
  });

  router.rpc(Channel.method.pullMessage, ({ channelId, policy }, context) => {
    needPresence(service, channelId, callerOf(context));
    // The stored bytes are an encoded message already, so they are put into Any by hand; the type
    // name in this address tells the app how to read them.
    const typeUrl = `type.googleapis.com/${ChannelNotifyMessageSchema.typeName}`;
    return {
      messages: keptEvents(service, channelId, policy?.policy).map(({ number, at, event }) => ({
        seq: number,
        timestamp: at,
        message: create(AnySchema, { typeUrl, value: event }),
      })),
    };
  });

  router.rpc(Channel.method.applyUploadImImage, ({ channelId, imageSuffix }, context) => {
    needPresence(service, channelId, callerOf(context));
    const { uploadUrl, downloadUrl, expiresAt } = uploadPlace(service, callerOf(context), 'image', imageSuffix);
    // There is no smaller version of the picture, so both fields get the same address.
    return { uploadUrl, downUrl: downloadUrl, extraUrl: downloadUrl, uploadExpire: BigInt(expiresAt) };
  });
}
