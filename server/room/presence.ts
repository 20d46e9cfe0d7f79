import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import type { JoinChannelType } from '#proto/channel/enums_pb';
import type { ChannelOnlineEventSchema } from '#proto/channel/presence_pb';
import { callerOf } from '#server/caller';
import { regionOf } from '#server/configuration/countries';
import { roomTabOf } from '#server/configuration/tabs';
import { page, startOf } from '#server/paging';
import { coverUrl } from '#server/pictures';
import { userInfoOf, userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { isManager, needManager, type Room, roleOf, roomOf, tellRoom } from './rooms';
import { leaveSeat, seatsOf } from './seats';

const BAN_SECONDS = 3600;
const MEMBERS_PER_PAGE = 30;
/** So soon after coming in the app has to be heard of. */
const FIRST_WORD_MS = 30_000;

/** What those who don't look after a locked room get for its password: enough to know that it is locked. */
export const HIDDEN_PASSWORD = '****';

const enterEvent = (service: Service, uid: bigint, joinChannelType: JoinChannelType = 0) => {
  const { username, nickname, gender = 0 } = userInfoOf(service, uid);
  return { uid, username: nickname || username, gender: Number(gender), joinChannelType };
};

/** Brings a person into a room, out of the one before. */
export function enterRoom(service: Service, room: Room, uid: bigint, password = '', type?: JoinChannelType): void {
  const { database, now } = service;
  const banned = database.get<{ until: bigint }>('SELECT until FROM room_ban WHERE room_id = ? AND uid = ? AND until > ?', [
    room.id,
    uid,
    now(),
  ]);
  if (banned) throw refusal(Code.PermissionDenied, 'KICKED_OUT', 'You were put out of this room, please come back later');
  if (room.password && room.password !== password && room.owner_uid !== uid) {
    throw refusal(Code.FailedPrecondition, 'CHANNEL_LOCKED', password ? 'The password is wrong' : 'This room needs a password');
  }
  database.transaction(() => {
    const before = database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
    if (before?.room_id === room.id) {
      // A tab that was loaded again: everything is as it was left.
      database.run('UPDATE presence SET known_until = max(known_until, ?) WHERE uid = ?', [now() + FIRST_WORD_MS, uid]);
      return;
    }
    if (before) leaveRoom(service, uid);
    database.run('INSERT INTO presence VALUES (?, ?, ?, ?)', [uid, room.id, now(), now() + FIRST_WORD_MS]);
    database.run('INSERT OR REPLACE INTO room_visit VALUES (?, ?, ?)', [uid, room.id, now()]);
    tellPresence(service, room.id, { case: 'enter', value: enterEvent(service, uid, type) });
  });
}

/** Takes a person out of the room where they are, if any. */
export function leaveRoom(service: Service, uid: bigint, byUid = uid): void {
  leaveSeat(service, uid);
  const left = service.database.get<{ room_id: bigint }>('DELETE FROM presence WHERE uid = ? RETURNING room_id', [uid]);
  if (!left) return;
  const { room_id } = left;
  if (byUid === uid) {
    tellPresence(service, room_id, { case: 'leave', value: { uid } });
  } else {
    const value = { uid, opUid: byUid, userInfo: userInfoOf(service, uid), opUserInfo: userInfoOf(service, byUid) };
    tellPresence(service, room_id, { case: 'kick', value });
  }
  service.endRoomPushes(uid, room_id);
}

type OnlineEvent = NonNullable<MessageInitShape<typeof ChannelOnlineEventSchema>['event']>;

function tellPresence(service: Service, roomId: bigint, event: OnlineEvent) {
  tellRoom(service, roomId, { case: 'channelOnlineEvent', value: { channelId: roomId, eventTime: BigInt(service.now()), event } });
  tellRoom(service, roomId, { case: 'channelContribution', value: { onlineCount: peopleIn(service, roomId) } });
}

export const peopleIn = ({ database }: Service, roomId: bigint): number =>
  Number(database.get<{ people: bigint }>('SELECT count(*) AS people FROM presence WHERE room_id = ?', [roomId])!.people);

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Channel.method.quickJoinChannel, ({ channelId, displayId, password, type }, context) => {
    const uid = callerOf(context);
    const known = database.get<{ id: bigint }>('SELECT id FROM room WHERE id = ? OR display_id = ?', [channelId, displayId || -1n]);
    const room = roomOf(service, known?.id ?? channelId);
    enterRoom(service, room, uid, password, type);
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
        ownerUid: room.owner_uid,
        password: isManager(service, room, uid) ? room.password : room.password && HIDDEN_PASSWORD,
        welcomeMessage: room.welcome,
        topic: room.topic,
        topicContent: room.topic_content,
        country: room.country,
        region: regionOf(room.country),
        closeToTalk: Number(room.close_to_talk),
        prohibitionOfFigure: Boolean(room.prohibition_of_figure),
      },
      tabId: Number(room.tab_id),
      tabName: tab?.name,
      backgroundUrl: room.background || (tab && coverUrl(tab.icon, tab.colours, 'tall')),
      enterEvent: enterEvent(service, uid, type),
      onMicUsers: seatsOf(service, room.id).flatMap(({ micUid }) => micUid || []),
      role: roleOf(service, room, uid),
      micCountSet: [...(tab?.seats ?? [])],
    };
  });

  router.rpc(Channel.method.leaveChannel, ({ channelId, kickOut }, context) => {
    const uid = callerOf(context);
    const target = kickOut?.targetUid ?? 0n;
    const where = database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [target || uid]);
    if (target) {
      const room = roomOf(service, channelId);
      needManager(service, room, uid);
      if (target === room.owner_uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'The owner can’t be put out');
      database.run('INSERT OR REPLACE INTO room_ban VALUES (?, ?, ?)', [channelId, target, now() + BAN_SECONDS * 1000]);
    }
    if (where?.room_id === channelId) leaveRoom(service, target || uid, uid);
    return { channelId, kickOutDuration: BigInt(target ? BAN_SECONDS : 0) };
  });

  router.rpc(Channel.method.getChannelOnlineMemberList, ({ channelId, loadMore }) => {
    const room = roomOf(service, channelId);
    const start = Number(startOf(loadMore, 0n));
    const present = database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ? ORDER BY entered_at LIMIT ? OFFSET ?', [
      channelId,
      MEMBERS_PER_PAGE + 1,
      start,
    ]);
    const shown = page(present, MEMBERS_PER_PAGE, () => start + MEMBERS_PER_PAGE);
    const people = userInfosOf(
      service,
      shown.rows.map(({ uid }) => uid),
    );
    return {
      channelMemberList: people.map(({ uid, nickname, gender }) => ({
        uid,
        nickname,
        gender,
        adminRole: roleOf(service, room, uid),
        member: { case: 'onlineMember', value: {} },
      })),
      totalCount: peopleIn(service, channelId),
      loadMore: shown.loadMore,
    };
  });
}
