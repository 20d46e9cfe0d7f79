/*
 * Opens, changes and describes the personal room of a person, and turns a room into another kind.
 * Creating a room for somebody who has one changes that room instead, so its id stays. Both that
 * path and the route for managers end in the shared switchTab, which writes the new kind, lays out
 * the seats again and then tells those present. It expects to run inside a database transaction,
 * since it can refuse after its first write.
 */
import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { ChannelInfoSchema } from '#proto/core/channel_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { tabInfoOf } from '#server/configuration/tabRecords';
import { type RoomTab, roomTabOf } from '#server/configuration/tabs';
import { webGameIn } from '#server/games/webGames';
import { userInfoOf } from '#server/profile/people';
import { stopFilm } from '#server/room/media/films';
import { stopMusic } from '#server/room/media/music';
import { closeStage } from '#server/room/media/stage';
import { tellRoom } from '#server/room/news';
import { needManager, needNoPk } from '#server/room/rights';
import { backgroundOf, createRoom, layOutSeats, type Room, roomOf, spaceModeOf } from '#server/room/rooms';
import { announceSeats, seatsOf } from '#server/room/seats';
import { changeSettings, Named, PASSWORD } from '#server/room/settings';
import { endWaiting } from '#server/room/waitList';
import { endPublication } from './publication';
import { roomItemsOf } from './roomItems';

/**
 * Counted in code points through Array.from, so an emoji outside the basic plane takes one place,
 * where string.length would count two.
 */
const LONGEST_NAME = 24;

/**
 * The lowest id wins, so the answer stays the same should a person own several personal rooms.
 * Callers treat a missing row as having no room yet.
 */
export const ownRoomOf = ({ database }: Service, uid: bigint) =>
  database.get<Room>(`SELECT * FROM room WHERE owner_uid = ? AND type = ${ChannelType.PERSONAL} ORDER BY id LIMIT 1`, [uid]);

/** What a room is called that its owner hasn't given a name. A long name of theirs leaves no place for more. */
export function usualNameOf(service: Service, uid: bigint): string {
  const { nickname = '', language = '' } = userInfoOf(service, uid);
  // The nickname goes in through a function because replace gives $& and similar patterns in a
  // plain string a meaning of their own.
  const name = named('{name}’s room', language).replace('{name}', () => nickname);
  // With the English wording a nickname of 17 characters makes 24 and fits; one of 18 makes 25, so
  // the nickname stands alone.
  return Array.from(name).length > LONGEST_NAME ? nickname : name;
}

function tabOf(id: number): RoomTab {
  const tab = roomTabOf(id);
  if (!tab) throw refusal(Code.InvalidArgument, 'UNKNOWN_TAB', 'Please choose what the room is for');
  return tab;
}

/** What people do together in one kind of room ends when another is made of it. */
function endProgramme(service: Service, roomId: bigint): void {
  endWaiting(service, roomId);
  closeStage(service, roomId);
  stopFilm(service, roomId);
  stopMusic(service, roomId);
}

/** Makes another kind of room of it. Who sits on a seat that goes stands up. */
export function switchTab(service: Service, room: Room, tab: RoomTab, secondaryTabIds: readonly number[]): void {
  const { database } = service;
  // Without the conversion a bigint from the database would differ from any number under !==, and
  // the same tab would pass for another.
  const isAnother = Number(room.tab_id) !== tab.id;
  database.run('UPDATE room SET secondary_tab_ids = ? WHERE id = ?', [JSON.stringify(secondaryTabIds), room.id]);
  if (isAnother) {
    needNoPk(service, room.id, 'Cannot switch room mode while a PK is in progress');
    // Kinds with the same mic mode keep their waiting list, stage, film and music across the
    // change.
    if (Number(room.mic_mode) !== tab.micMode) endProgramme(service, room.id);
    const micSpaceMode = spaceModeOf(tab);
    const values = [tab.id, tab.micMode, micSpaceMode, room.id];
    database.run("UPDATE room SET tab_id = ?, mic_mode = ?, space_mode = ?, game_room_id = '', game_started_at = 0 WHERE id = ?", values);
    layOutSeats(service, room.id, tab.seats[0]!);
    // Read anew, because room still holds the row from before the update, with the old tab.
    const webGameConfig = webGameIn(service, roomOf(service, room.id));
    const value = { micMode: tab.micMode, spaces: seatsOf(service, room.id), micCountSet: [...tab.seats], webGameConfig };
    announceSeats(service, room.id, { case: 'micModeChange', value });
    // Here the old row is wanted: room.space_mode is the value before the update, so this second
    // announcement goes out only when the mode differs.
    if (Number(room.space_mode) !== micSpaceMode)
      announceSeats(service, room.id, { case: 'switchMicSpaceMode', value: { micSpaceMode, spaces: value.spaces } });
  }
  const backgroundUri = backgroundOf(roomOf(service, room.id));
  const value = { channelId: room.id, tabId: tab.id, backgroundUri };
  // Who reads the chat later learns by it for which game the codes in it are.
  tellRoom(service, room.id, { case: 'channelBackground', value }, isAnother);
}

export function setListed(service: Service, roomId: bigint, isListed: boolean): void {
  // The table holds the exceptions: a room without a row is listed. Either statement can be
  // repeated, as a second insert is ignored and a second delete finds nothing.
  const change = isListed ? 'DELETE FROM room_unlisted WHERE room_id = ?' : 'INSERT OR IGNORE INTO room_unlisted VALUES (?)';
  service.database.run(change, [roomId]);
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(TopicChannel.method.getMyChannelInfo, (_request, context) => {
    const uid = callerOf(context);
    const own = ownRoomOf(service, uid);
    // Without a room, item stays undefined and spreading it below adds nothing.
    const [item] = own ? roomItemsOf(service, [own.id], uid, languageOf(context)) : [];
    const isUnlisted = own && database.get('SELECT 1 FROM room_unlisted WHERE room_id = ?', [own.id]) !== undefined;
    const isLocked = Boolean(own?.password);
    return { ...item, isLocked, isPrivate: isLocked || isUnlisted, $typeName: undefined };
  });

  // Everybody has one room: whoever opens another moves house, and favourites and visitors come along.
  router.rpc(TopicChannel.method.createTopicChannel, ({ name, slogan, tabId, secondaryTabIds, password }, context) => {
    const uid = callerOf(context);
    const tab = tabOf(tabId);
    const wishedName = Array.from(name.trim()).slice(0, LONGEST_NAME).join('');
    return database.transaction(() => {
      const own = ownRoomOf(service, uid);
      if (own) {
        // An empty name keeps the old one. The password is compared and not tested for being
        // empty, so leaving it out for a locked room counts as a change too: '' against '1234'
        // sets Named.password.
        const flag = (wishedName ? Named.name : 0) | (password === own.password ? 0 : Named.password);
        changeSettings(service, own, uid, flag, create(ChannelInfoSchema, { name: wishedName, password }));
        if (slogan) database.run('UPDATE room SET slogan = ? WHERE id = ?', [slogan, own.id]);
        endPublication(service, own.id);
        switchTab(service, own, tab, secondaryTabIds);
        setListed(service, own.id, true);
        return { channelId: own.id };
      }
      if (password && !PASSWORD.test(password)) throw refusal(Code.InvalidArgument, 'INVALID_PASSWORD', 'Please enter a 4-digit password');
      // A name of nothing but spaces has been trimmed to '' and falls back to the usual one.
      const channelId = createRoom(service, {
        name: wishedName || usualNameOf(service, uid),
        slogan,
        tabId,
        secondaryTabIds,
        password,
        ownerUid: uid,
        country: userInfoOf(service, uid).country,
      });
      return { channelId };
    });
  });

  router.rpc(TopicChannel.method.switchTab, ({ channelId, tabId, secondaryTabIds }, context) => {
    const room = roomOf(service, channelId);
    needManager(service, room, callerOf(context));
    const tab = tabOf(tabId);
    database.transaction(() => switchTab(service, room, tab, secondaryTabIds));
    const tabInfo = tabInfoOf(tab, languageOf(context));
    // The seats are counted after the change, so the number is that of the layout now in place.
    return { micMode: tab.micMode, micCount: seatsOf(service, channelId).length, backgroundUrl: tabInfo.channelBackgroundUrl, tabInfo };
  });
}
