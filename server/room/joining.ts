/*
 * Lets people into rooms and out of them, and gathers what the app needs to draw a room. A join
 * first finds the room, then checks entry, then writes the presence and answers with the basics; a
 * second call, open just to those who are inside, brings the rest. Leaving and putting somebody
 * out share one call, told apart by whether a target is given. Two more functions clear up when a
 * person is forgotten or blocked, and they lead people out through the same leaveRoom.
 */
import { Channel } from '#proto/channel/channel_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import type { Router, Service } from '#server/base/service';
import { regionOf } from '#server/configuration/countries';
import { named } from '#server/configuration/names';
import { chosenSetsOf } from '#server/configuration/secondaryTabs';
import { type RoomTab, roomTabOf } from '#server/configuration/tabs';
import { webGameIn } from '#server/games/webGames';
import { firstGiftIn } from '#server/gifts/firstGift';
import { agencyOf } from '#server/home/agencies';
import { publishingOf } from '#server/home/publication';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfoOf } from '#server/profile/people';
import { gameOf } from '#server/profile/tagCollections';
import { audioRoomInfo } from './audio/calls';
import { forgetPerson as forgetBackgrounds } from './backgrounds';
import { battleInfoOf } from './battles/battles';
import { searchInfoOf } from './battles/search';
import { charmCounterOf } from './charm';
import { seatEmojisIn } from './emojis';
import { BAN_SECONDS, ban, needEntry } from './entry';
import { musicPermissionOf } from './media/music';
import { tellRoom } from './news';
import { forgetPackets } from './packets/packets';
import { endPks, pkInfoOf } from './pk';
import { enterEvent, enterRoom, HIDDEN_PASSWORD, leaveRoom } from './presence';
import { countDeed, isInRoom, isManager, isSilenced, needManager, needPresence, needRankOver, ranksOver, roleOf } from './rights';
import { setRole } from './roles';
import { backgroundOf, hasFeature, type Room, roomOf, seatCountsOf } from './rooms';
import { isMutedFromAbove, seatsOf } from './seats';

/** Numbers that are easy to remember get a sign. */
const isNiceNumber = (displayId: bigint) => /(\d)\1{3}/.test(`${displayId}`);
/**
 * Goes with numbers that hold four equal digits in a row: 127777 gets it, 127773 with three in a
 * row doesn't.
 */
const NICE_NUMBER = { icon: pictureUrl('gem-stone'), rgbId: '#802DEA', rgbIdBg: '#EFD6FF' };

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
    // The update above has set the end of the room's running matches to now, so that this call can
    // close them. It has to come before the room is deleted, while both sides still exist.
    endPks(service);
    const localizableString = { id: 'channel_closed_toast', defaultValue: 'This room is closed' };
    // Goes out before the guests are led out, while they still count as present in the room.
    tellRoom(service, id, { case: 'toastMessage', value: { localizableString } });
    // The list of guests is read in full before the loop begins, so it doesn't matter that leaving
    // changes who is present.
    for (const guest of database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [id])) leaveRoom(service, guest.uid);
    database.run('DELETE FROM room WHERE id = ?', [id]);
  }
  forgetBackgrounds(service, uid);
  for (const table of ['battle_invitation', 'battle_search']) database.run(`DELETE FROM ${table} WHERE by_uid = ?`, [uid]);
  for (const table of ['room_role', 'room_ban', 'room_favourite', 'room_visit', 'room_silence', 'seat_wish', 'praise', 'box_prize'])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
  forgetPackets(service, uid);
  // A pair can hold the person on either side, so both columns are searched with the one
  // parameter.
  database.run('DELETE FROM seat_company WHERE uid = ?1 OR other = ?1', [uid]);
}

/** Whom somebody blocks has no business in their room any more. */
export function putOutBlocked(service: Service, ownerUid: bigint, uid: bigint): void {
  for (const room of service.database.all<Room>('SELECT * FROM room WHERE owner_uid = ?', [ownerUid])) {
    // The role goes in each room of the owner, also where the person isn't present now, so that
    // nobody who is blocked stays a manager.
    setRole(service, room, ownerUid, uid, ChannelAdminRole.NONE);
    // The last argument names who caused the leaving, here the owner and not the person
    // themselves.
    if (isInRoom(service, uid, room.id)) leaveRoom(service, uid, ownerUid);
  }
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  // Made once for all joins. Within the call it would start afresh with each request and never
  // fill up.
  const guesses = createLimit(10, 6 * 60, now); // a number of four digits holds for years then

  router.rpc(Channel.method.quickJoinChannel, (request, context) => {
    const uid = callerOf(context);
    // The app may send either number. A display id that was left out arrives as 0 and is swapped
    // for -1, so that 0 itself is never searched for. If no row fits, the given channel id goes on
    // to roomOf as it is.
    const known = database.get<{ id: bigint }>('SELECT id FROM room WHERE id = ? OR display_id = ?', [
      request.channelId,
      request.displayId || -1n,
    ]);
    const room = roomOf(service, known?.id ?? request.channelId);
    // Entry is checked before anything is counted or written, so a refused join leaves no presence
    // behind.
    needEntry(service, room, uid, request, guesses);
    // Has to be asked before enterRoom, after which the person is in the room in any case. Joining
    // again while already inside doesn't count as another deed.
    if (!isInRoom(service, uid, room.id)) countDeed(service, uid);
    enterRoom(service, room, uid, request);
    const tab = roomTabOf(room.tab_id);
    // Managers get the password itself. Others get the placeholder if there is a password and an
    // empty string if there is none, so the app can still tell that the room is locked. Seats
    // without anybody are dropped from onMicUsers by flatMap, as an empty list adds nothing: seats
    // with 5, nobody and 7 give 5 and 7. If the tab is unknown, its name and features are left
    // undefined.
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
      isSilenced: isSilenced(service, room, uid),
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
    // The first gift's fields are laid over the welcome one level down; spread at the top they
    // would end up beside it, and a new enterWelcome alone would replace the greeting. The ids of
    // the secondary tabs are kept as JSON text in the room's row and have to be parsed here.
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
    const target = kickOut?.targetUid ?? 0n;
    // Changes nothing and just tells the app what it may offer. Without a higher rank both actions
    // are forbidden; with one, muting is still forbidden if the target is already muted from
    // above.
    const isForbidden = !ranksOver(service, room, uid, target);
    return { channelId, kickOutForbidden: isForbidden, muteForbidden: isForbidden || isMutedFromAbove(service, room, uid, target) };
  });

  router.rpc(Channel.method.leaveChannel, ({ channelId, kickOut }, context) => {
    const uid = callerOf(context);
    const target = kickOut?.targetUid ?? 0n;
    // No target, or 0, means that the caller leaves by themselves, which needs no rights.
    if (target) {
      const room = roomOf(service, channelId);
      needManager(service, room, uid);
      needRankOver(service, room, uid, target);
      // Comes after both checks and doesn't depend on presence, so somebody who has just left is
      // banned as well.
      ban(service, channelId, target);
    }
    // leaveRoom isn't told which room is meant. Without this check, a late request for a former
    // room would take the person out of the one they are in now.
    if (isInRoom(service, target || uid, channelId)) leaveRoom(service, target || uid, uid);
    return { channelId, kickOutDuration: BigInt(target ? BAN_SECONDS : 0) };
  });
}
