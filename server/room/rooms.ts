import { Code } from '@connectrpc/connect';
import { type RoomFeature, roomHas, roomKindOf } from '#core/roomKinds';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { MicType } from '#proto/channel/mic_space_pb';
import { ChannelType } from '#proto/core/enums_pb';
import { TabInfoGameType } from '#proto/topic_channel/tab_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { type RoomTab, roomTabOf } from '#server/configuration/tabs';
import { coverUrl } from '#server/pictures/pictures';

export interface Room {
  id: bigint;
  display_id: bigint;
  owner_uid: bigint;
  name: string;
  slogan: string;
  topic: string;
  topic_content: string;
  welcome: string;
  password: string;
  /** Since when it holds */
  password_at: bigint;
  tab_id: bigint;
  secondary_tab_ids: string;
  mic_mode: bigint;
  space_mode: bigint;
  auto_lock: bigint;
  auto_invite: bigint;
  close_to_talk: bigint;
  prohibition_of_figure: bigint;
  background: string;
  avatar_key: string;
  /** One that is still looked at */
  next_avatar_key: string;
  country: string;
  seat_version: bigint;
  counts_charm: bigint;
  fan_group: bigint;
  shows_fan_group: bigint;
  /** Won against rooms that it hadn't chosen */
  pk_stars: bigint;
  /** When somebody on a seat last went on to the game outside */
  game_started_at: bigint;
  /** Where in that game people meet */
  game_room_id: string;
  created_at: bigint;
  /** Whose it is: a person's, or a tournament team's (`ChannelType`) */
  type: bigint;
}

export interface NewRoom {
  ownerUid: bigint;
  name: string;
  slogan?: string;
  topic?: string;
  welcome?: string;
  password?: string;
  /** What its drawn picture shows */
  picture?: string;
  tabId: number;
  secondaryTabIds?: readonly number[];
  seatCount?: number;
  country?: string;
  type?: ChannelType;
}

const LONGEST_NAME = 50;
/** What people write as a room's name stands on one line. */
export const nameFrom = (text: string): string => text.replace(/\s+/g, ' ').trim().slice(0, LONGEST_NAME);

export function createRoom(service: Service, room: NewRoom): bigint {
  const { database, now } = service;
  const tab = roomTabOf(room.tabId);
  const name = nameFrom(room.name);
  if (!tab) throw refusal(Code.InvalidArgument, 'UNKNOWN_TAB', 'Please choose what the room is for');
  if (!name) throw refusal(Code.InvalidArgument, 'INVALID_NAME', 'Please give the room a name');
  return database.transaction(() => {
    const { id } = database.get<{ id: bigint }>(
      `INSERT INTO room (display_id, owner_uid, name, slogan, topic, welcome, password, avatar_key, tab_id, secondary_tab_ids, mic_mode, space_mode, country, created_at, type)
       VALUES ((SELECT coalesce(max(display_id), 600000) + 7 FROM room), ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING id`,
      [
        room.ownerUid,
        name,
        room.slogan ?? '',
        room.topic ?? '',
        room.welcome ?? '',
        room.password ?? '',
        room.picture ?? '',
        tab.id,
        JSON.stringify(room.secondaryTabIds ?? []),
        tab.micMode,
        spaceModeOf(tab),
        room.country ?? '',
        now(),
        room.type ?? ChannelType.PERSONAL,
      ],
    )!;
    layOutSeats(service, id, room.seatCount ?? tab.seats[0]!);
    return id;
  });
}

/** Whether people take a seat or queue for one, until the room's managers change it. */
export const spaceModeOf = ({ micMode }: RoomTab): MicSpaceMode =>
  roomHas(micMode, 'seatQueue') ? MicSpaceMode.RANK_MODE : MicSpaceMode.FIXED_MODE;

/** Behind rooms for a game outside lies always what belongs to the game. */
export const hasFixedBackground = (room: Room): boolean =>
  (roomTabOf(room.tab_id)?.game ?? TabInfoGameType.GAME_DEFAULT) !== TabInfoGameType.GAME_DEFAULT;

/** The picture that was chosen for the room, else that of its kind. */
export function backgroundOf(room: Room): string {
  const tab = roomTabOf(room.tab_id);
  return (!hasFixedBackground(room) && room.background) || (tab ? coverUrl(tab.icon, tab.colours, 'tall') : '');
}

/** How many seats the room may have. */
export const seatCountsOf = (room: Room): number[] => [...(roomTabOf(room.tab_id)?.seats ?? [])].sort((one, other) => one - other);

/** Gives the room this many seats. Who sits on a seat that goes stands up; the caller tells the room. */
export function layOutSeats({ database }: Service, roomId: bigint, count: number): void {
  database.run('DELETE FROM seat WHERE room_id = ? AND number > ?', [roomId, count]);
  const { mic_mode } = database.get<{ mic_mode: bigint }>('SELECT mic_mode FROM room WHERE id = ?', [roomId])!;
  const hasHost = roomKindOf(Number(mic_mode)) === 'party';
  const hosts = !hasHost ? 0 : count === 12 ? 2 : count === 15 || count === 20 ? 0 : 1;
  for (let number = 1; number <= count; number++) {
    database.run('INSERT INTO seat (room_id, number, kind) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET kind = ?3', [
      roomId,
      number,
      number <= hosts ? MicType.HOST_MIC : MicType.NORMAL_MIC,
    ]);
  }
}

export function roomOf({ database }: Service, roomId: bigint): Room {
  const room = database.get<Room>('SELECT * FROM room WHERE id = ?', [roomId]);
  if (!room) throw refusal(Code.NotFound, 'CHANNEL_NOT_FOUND', 'This room is closed');
  return room;
}

export const hasFeature = ({ mic_mode }: Pick<Room, 'mic_mode'>, feature: RoomFeature): boolean => roomHas(Number(mic_mode), feature);

/** What only some kinds of room have is refused in all others. */
export function needFeature(room: Room, feature: RoomFeature): void {
  if (!hasFeature(room, feature)) throw refusal(Code.FailedPrecondition, 'OTHER_KIND_OF_ROOM', 'Rooms of this kind don’t have this');
}
