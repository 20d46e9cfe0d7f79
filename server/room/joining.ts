import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import type { QuickJoinChannelReq } from '#proto/channel/joining_pb';
import { ChannelAdminRole, ChannelType } from '#proto/core/enums_pb';
import { callerOf, languageOf } from '#server/caller';
import { meetsIn } from '#server/championship/teams';
import { hasCalledInto } from '#server/chat/invitations';
import { isAwaitedIn } from '#server/companions/quickOrders';
import { regionOf } from '#server/configuration/countries';
import { named } from '#server/configuration/names';
import { chosenSetsOf } from '#server/configuration/secondaryTabs';
import { type RoomTab, roomTabOf } from '#server/configuration/tabs';
import { blocks, needNoBlock } from '#server/contacts/follows';
import { webGameIn } from '#server/games/webGames';
import { firstGiftIn } from '#server/gifts/firstGift';
import { agencyOf } from '#server/home/agencies';
import { publishingOf } from '#server/home/publication';
import { createLimit, type Limit } from '#server/limits';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfoOf } from '#server/profile/people';
import { mayFollowIntoRoom } from '#server/profile/privacy';
import { gameOf } from '#server/profile/tagCollections';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { audioRoomInfo } from './audio/calls';
import { forgetPerson as forgetBackgrounds } from './backgrounds';
import { battleInfoOf } from './battles/battles';
import { searchInfoOf } from './battles/search';
import { charmCounterOf } from './charm';
import { seatEmojisIn } from './emojis';
import { opensRoom } from './entryKeys';
import { musicPermissionOf } from './media/music';
import { forgetPackets } from './packets/packets';
import { endPks, pkInfoOf } from './pk';
import { enterEvent, enterRoom, HIDDEN_PASSWORD, leaveRoom } from './presence';
import { setRole } from './roles';
import {
  backgroundOf,
  countDeed,
  hasFeature,
  isInRoom,
  isManager,
  needManager,
  needPresence,
  needRankOver,
  type Room,
  ranksOver,
  roleOf,
  roomOf,
  seatCountsOf,
  tellRoom,
} from './rooms';
import { seatsOf } from './seats';

/** Numbers that are easy to remember get a sign. */
const isNiceNumber = (displayId: bigint) => /(\d)\1{3}/.test(`${displayId}`);
const NICE_NUMBER = { icon: pictureUrl('gem-stone'), rgbId: '#802DEA', rgbIdBg: '#EFD6FF' };

const BAN_SECONDS = 3600;

/** Whoever is put out doesn't come back as somebody else on the same phone. */
const banOf = ({ database }: Service, roomId: bigint, uid: bigint) =>
  database.get<{ until: bigint }>(
    `SELECT until FROM room_ban WHERE room_id = ?1 AND (uid = ?2 OR EXISTS (
       SELECT 1 FROM known_device AS own JOIN known_device AS theirs USING (device_id)
       WHERE own.uid = ?2 AND theirs.uid = room_ban.uid AND device_id <> ''))
     ORDER BY until DESC LIMIT 1`,
    [roomId, uid],
  );

function needEntry(service: Service, room: Room, uid: bigint, request: QuickJoinChannelReq, guesses: Limit): void {
  const { password, shortLivedToken, inviterUid, followUid } = request;
  if (room.owner_uid === uid || isInRoom(service, uid, room.id)) return;
  if (blocks(service, room.owner_uid, uid)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'The owner of this room doesn’t let you in');
  if (inviterUid) needNoBlock(service, uid, inviterUid);
  const ban = banOf(service, room.id, uid);
  const isBanned = ban !== undefined && ban.until > service.now();
  if (Number(room.type) === ChannelType.COMPETITION && !isBanned) {
    if (meetsIn(service, uid, room.id)) return;
    throw refusal(Code.PermissionDenied, 'NOT_IN_TEAM', 'This room is only for its team');
  }
  const isFollowed = followUid && isInRoom(service, followUid, room.id) && !hasCalledInto(service, room.id, followUid, uid);
  if (isFollowed && !mayFollowIntoRoom(service, followUid, uid))
    throw refusal(Code.PermissionDenied, 'FOLLOW_REFUSED', 'This person doesn’t want to be followed into rooms');
  if (!isBanned && !room.password) return;
  // Who was put out may be invited again by those who look after the room. What was sent before, or before the latest
  // password, opens nothing any more.
  const after = Math.max(ban ? Number(ban.until) - BAN_SECONDS * 1000 : 0, Number(room.password_at));
  const mayInvite = (by: bigint) => !isBanned || isManager(service, room, by);
  const isInvited =
    (shortLivedToken && opensRoom(service, room.id, shortLivedToken, after, mayInvite)) ||
    [inviterUid, room.owner_uid].some((by) => by && mayInvite(by) && hasCalledInto(service, room.id, by, uid, after));
  if (isInvited) {
    if (isBanned) service.database.run('DELETE FROM room_ban WHERE room_id = ? AND uid = ?', [room.id, uid]);
    return;
  }
  if (isBanned) throw refusal(Code.PermissionDenied, 'KICKED_OUT', 'You were put out of this room, please come back later');
  if (isAwaitedIn(service, room.id, uid)) return;
  if (!password) throw refusal(Code.FailedPrecondition, 'CHANNEL_LOCKED', 'This room needs a password');
  guesses.count(String(uid));
  if (password !== room.password) throw refusal(Code.FailedPrecondition, 'CHANNEL_LOCKED', 'The password is wrong');
  guesses.forget(String(uid));
}

const tabFeature = (tab: RoomTab, language: string) => ({
  tabName: named(tab.name, language),
  gameType: Number(tab.game),
  switchLogoUrl: pictureUrl(tab.icon),
  thumbLogoUrl: pictureUrl(tab.icon),
  androidPackageId: tab.app?.android,
  iosAppId: tab.app?.apple,
});

/** Rooms go with their owner, and whoever is in one is led out. */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  leaveRoom(service, uid);
  for (const { id } of database.all<{ id: bigint }>('SELECT id FROM room WHERE owner_uid = ?', [uid])) {
    // A room that it plays against hears now how that ended.
    database.run('UPDATE room_pk SET ends_at = ? WHERE NOT is_over AND ? IN (room_id, other_room_id)', [service.now(), id]);
    endPks(service);
    const localizableString = { id: 'channel_closed_toast', defaultValue: 'This room is closed' };
    tellRoom(service, id, { case: 'toastMessage', value: { localizableString } });
    for (const guest of database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [id])) leaveRoom(service, guest.uid);
    database.run('DELETE FROM room WHERE id = ?', [id]);
  }
  forgetBackgrounds(service, uid);
  for (const table of ['room_role', 'room_ban', 'room_favourite', 'room_visit', 'room_silence', 'seat_wish', 'praise', 'box_prize'])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
  forgetPackets(service, uid);
  database.run('DELETE FROM seat_company WHERE uid = ?1 OR other = ?1', [uid]);
}

/** Whom somebody blocks has no business in their room any more. */
export function putOutBlocked(service: Service, ownerUid: bigint, uid: bigint): void {
  for (const room of service.database.all<Room>('SELECT * FROM room WHERE owner_uid = ?', [ownerUid])) {
    setRole(service, room, ownerUid, uid, ChannelAdminRole.NONE);
    if (isInRoom(service, uid, room.id)) leaveRoom(service, uid, ownerUid);
  }
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  const guesses = createLimit(10, 6 * 60, now); // a number of four digits holds for years then

  router.rpc(Channel.method.quickJoinChannel, (request, context) => {
    const uid = callerOf(context);
    const known = database.get<{ id: bigint }>('SELECT id FROM room WHERE id = ? OR display_id = ?', [
      request.channelId,
      request.displayId || -1n,
    ]);
    const room = roomOf(service, known?.id ?? request.channelId);
    needEntry(service, room, uid, request, guesses);
    if (!isInRoom(service, uid, room.id)) countDeed(service, uid);
    enterRoom(service, room, uid, request);
    const tab = roomTabOf(room.tab_id);
    return {
      channelId: room.id,
      displayId: room.display_id,
      micMode: Number(room.mic_mode),
      hadFavored: Boolean(database.get('SELECT 1 FROM room_favourite WHERE uid = ? AND room_id = ?', [uid, room.id])),
      channelInfo: {
        channelId: room.id,
        displayId: room.display_id,
        name: room.name,
        channelType: Number(room.type),
        ownerUid: room.owner_uid,
        password: isManager(service, room, uid) ? room.password : room.password && HIDDEN_PASSWORD,
        welcomeMessage: room.welcome,
        topic: room.topic,
        topicContent: room.topic_content,
        niceIdStyle: isNiceNumber(room.display_id) ? NICE_NUMBER : undefined,
        country: room.country,
        region: regionOf(room.country),
        closeToTalk: Number(room.close_to_talk),
        prohibitionOfFigure: Boolean(room.prohibition_of_figure),
      },
      tabId: Number(room.tab_id),
      tabName: tab && named(tab.name, languageOf(context)),
      backgroundUrl: backgroundOf(room),
      enterEvent: enterEvent(service, room, uid, request),
      rtcInfo: audioRoomInfo(uid, room.id),
      onMicUsers: seatsOf(service, room.id).flatMap(({ micUid }) => micUid || []),
      role: roleOf(service, room, uid),
      micCountSet: seatCountsOf(room),
      webGameConfig: webGameIn(service, room),
      teamGameTabFeature: tab && { ...tabFeature(tab, languageOf(context)), tabRelevantTopic: room.game_room_id },
    };
  });

  router.rpc(Channel.method.asyncQueryInfoAfterJoinChannel, ({ channelId, type }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    needPresence(service, channelId, uid);
    const tab = roomTabOf(room.tab_id);
    const { nickname, gender, createAt, country } = userInfoOf(service, room.owner_uid);
    const entrance = enterEvent(service, room, uid, { type });
    return {
      enterEvent: { ...entrance, enterWelcome: { ...entrance.enterWelcome, ...firstGiftIn(service, channelId, uid) } },
      avatarObjectKey: room.avatar_key,
      clanInfo: agencyOf(service, room.owner_uid),
      tagCollectionId: gameOf(room),
      serverTime: BigInt(now()),
      onMicCharmCounterSetting: charmCounterOf(service, channelId),
      giftEffectExpensiveAmount: 20_000,
      enableYoutubeWeb: hasFeature(room, 'films'),
      ...publishingOf(service, channelId),
      channelOwnerFeature: {
        channelOwnerInfo: { uid: room.owner_uid, nickname, gender, createAt, country },
        isInRoom: isInRoom(service, room.owner_uid, channelId),
      },
      teamGameTabFeature: tab && {
        ...tabFeature(tab, languageOf(context)),
        tabRelevantTopic: room.game_room_id,
        secondaryTabSet: chosenSetsOf(tab, JSON.parse(room.secondary_tab_ids), languageOf(context)),
        pkInfo: battleInfoOf(service, channelId),
        ...searchInfoOf(service, channelId),
      },
      additionalChannelFeature: {
        playPermission: musicPermissionOf(service, channelId),
        micStickerConfig: seatEmojisIn(languageOf(context)),
      },
      channelPkInfo: pkInfoOf(service, channelId),
      showPkBtn: hasFeature(room, 'pk'),
      userChatFeature: { enableImImg: true, enablePowerEmoji: true, enableSticker: true },
    };
  });

  router.rpc(Channel.method.preKickOutCheck, ({ channelId, kickOut }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    needManager(service, room, uid);
    const isForbidden = !ranksOver(service, room, uid, kickOut?.targetUid ?? 0n);
    return { channelId, kickOutForbidden: isForbidden, muteForbidden: isForbidden };
  });

  router.rpc(Channel.method.leaveChannel, ({ channelId, kickOut }, context) => {
    const uid = callerOf(context);
    const target = kickOut?.targetUid ?? 0n;
    if (target) {
      const room = roomOf(service, channelId);
      needManager(service, room, uid);
      needRankOver(service, room, uid, target);
      database.run('INSERT OR REPLACE INTO room_ban VALUES (?, ?, ?)', [channelId, target, now() + BAN_SECONDS * 1000]);
    }
    if (isInRoom(service, target || uid, channelId)) leaveRoom(service, target || uid, uid);
    return { channelId, kickOutDuration: BigInt(target ? BAN_SECONDS : 0) };
  });
}
