import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { type RoomFeature, roomHas, roomKindOf } from '#core/roomKinds';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { MicType } from '#proto/channel/mic_space_pb';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { ChannelAdminRole, ChannelType } from '#proto/core/enums_pb';
import { TabInfoGameType } from '#proto/topic_channel/tab_pb';
import { type RoomTab, roomTabOf } from '#server/configuration/tabs';
import { createLimit, type Limit } from '#server/limits';
import { coverUrl } from '#server/pictures/pictures';
import { needPerson } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Service } from '#server/service';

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

const EVENTS_KEPT = 200;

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

export function createRoom(service: Service, room: NewRoom): bigint {
  const { database, now } = service;
  const tab = roomTabOf(room.tabId);
  const name = room.name.trim();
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

export function roleOf({ database }: Service, room: Room, uid: bigint): ChannelAdminRole {
  if (room.owner_uid === uid) return ChannelAdminRole.OWNER;
  const given = database.get<{ role: bigint }>('SELECT role FROM room_role WHERE room_id = ? AND uid = ?', [room.id, uid]);
  return given ? (Number(given.role) as ChannelAdminRole) : ChannelAdminRole.NONE;
}

const managing = [ChannelAdminRole.OWNER, ChannelAdminRole.SUPER_ADMIN, ChannelAdminRole.ADMIN];

export const isManager = (service: Service, room: Room, uid: bigint): boolean => managing.includes(roleOf(service, room, uid));

/** Whoever is banned from the chat may neither write nor talk, unless they have come to look after the room since. */
export const isSilenced = (service: Service, room: Room, uid: bigint): boolean =>
  Boolean(service.database.get('SELECT 1 FROM room_silence WHERE room_id = ? AND uid = ?', [room.id, uid])) &&
  !isManager(service, room, uid);

export function needVoice(service: Service, room: Room, uid: bigint): void {
  if (isSilenced(service, room, uid))
    throw refusal(Code.PermissionDenied, 'SILENCED', 'Who is banned from the chat can’t talk in this room either');
}

/** Only the owner and administrators may go on. */
export function needManager(service: Service, room: Room, uid: bigint): void {
  if (!isManager(service, room, uid)) {
    throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner and administrators of the room can do this');
  }
}

/** Whether somebody stands above the other in the room: the owner, then super administrators, then administrators. */
export function ranksOver(service: Service, room: Room, uid: bigint, otherUid: bigint): boolean {
  const rank = (of: bigint) => [...managing, ChannelAdminRole.NONE].indexOf(roleOf(service, room, of));
  return rank(uid) < rank(otherUid);
}

/** Nobody does to others what only those above them may. */
export function needRankOver(service: Service, room: Room, uid: bigint, otherUid: bigint): void {
  needPerson(service, otherUid);
  if (uid !== otherUid && !ranksOver(service, room, uid, otherUid)) {
    throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'This person looks after the room as well');
  }
}

export const isInRoom = ({ database }: Service, uid: bigint, roomId: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM presence WHERE uid = ? AND room_id = ?', [uid, roomId]));

/** Only who is in the room may go on. */
export function needPresence(service: Service, roomId: bigint, uid: bigint): void {
  if (!isInRoom(service, uid, roomId)) throw refusal(Code.FailedPrecondition, 'NOT_IN_CHANNEL', 'Please enter the room first');
}

/** Nothing that the two teams stand on may change while they play. */
export function needNoPk({ database }: Service, roomId: bigint, text: string): void {
  if (database.get('SELECT 1 FROM room_pk WHERE ? IN (room_id, other_room_id) AND NOT is_over', [roomId])) {
    throw refusal(Code.FailedPrecondition, 'PK_IN_PROGRESS', text);
  }
}

/** All in a room are told of what somebody does there: more than fingers can do in a minute is refused. */
const MOST_DEEDS = 100;
const limits = new WeakMap<Service['database'], Limit>();

/** Asked by whatever any guest can do again and again, and everybody hears of. */
export function countDeed({ database, now }: Service, uid: bigint): void {
  const limit = limits.get(database) ?? createLimit(MOST_DEEDS, 1, now);
  limits.set(database, limit);
  limit.count(`${uid}`);
}

type RoomEvent = NonNullable<MessageInitShape<typeof ChannelNotifyMessageSchema>['event']>;

const kept: readonly RoomEvent['case'][] = ['channelImMessage', 'championSendGameIdRemind'];

/** Tells everybody in the room. What is said is kept for those who come in later. */
export function tellRoom(service: Service, roomId: bigint, event: RoomEvent): void {
  const message = create(ChannelNotifyMessageSchema, { event });
  if (kept.includes(event.case)) keepEvent(service, roomId, message);
  service.pushToRoom(roomId, ChannelNotifyMessageSchema, message);
}

function keepEvent({ database, now }: Service, roomId: bigint, message: ChannelNotifyMessage): void {
  database.transaction(() => {
    const next = database.get<{ event_number: bigint }>(
      'UPDATE room SET event_number = event_number + 1 WHERE id = ? RETURNING event_number',
      [roomId],
    );
    if (!next) return;
    if (message.event.case === 'channelImMessage') message.event.value.seq = next.event_number;
    const event = toBinary(ChannelNotifyMessageSchema, message);
    database.run('INSERT INTO room_event VALUES (?, ?, ?, ?)', [roomId, next.event_number, now(), event]);
    database.run('DELETE FROM room_event WHERE room_id = ? AND number <= ?', [roomId, next.event_number - BigInt(EVENTS_KEPT)]);
  });
}
