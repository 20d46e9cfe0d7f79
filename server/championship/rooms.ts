/*
 * Brings the teams of a tournament together in a room of their own shortly before they play, and
 * clears that room away later. gatherTeams picks teams that have no room yet, stores the room's id
 * in champion_team.room_id and tells the members. seatTheWorld works from that stored id, so it
 * finds nobody before gatherTeams has run for a team. closeTeamRooms looks at the same column to
 * see which rooms are still needed. All three take their work from the database on each call and
 * keep nothing in memory between calls.
 */
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { ChannelType } from '#proto/core/enums_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { roomTabs } from '#server/configuration/tabs';
import { tellDevices } from '#server/devices/news';
import { setListed } from '#server/home/ownRoom';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfoOf } from '#server/profile/people';
import { wantsNotice } from '#server/profile/wantedNotices';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import { createRoom, roomOf } from '#server/room/rooms';
import { sitDown } from '#server/world/world';
import { timeText } from './entrance';
import { handOver, hasRealMembers, livesInWorld, realMembers, tell, tellTeam } from './membership';
import { gameOfTeam, modeOf, State, type Team, teamById } from './records';
import { modeText, SIGN_UP_ENDS_MS } from './schedule';

/** The game that tournaments are played in */
const TAB = roomTabs.find(({ group, app }) => group !== 'party' && app)!.id;

/** Only the team comes in, and no list shows it. */
function teamRoom(service: Service, team: Team): bigint {
  const { database } = service;
  // A leader has one room of this type at a time: if it is still there from an earlier game, it is
  // used again and keeps its old name.
  const before = database.get<{ id: bigint }>('SELECT id FROM room WHERE owner_uid = ? AND type = ?', [
    team.leader_uid,
    ChannelType.COMPETITION,
  ]);
  if (before) return before.id;
  // The room takes its language and country from the leader, as its name is stored once for
  // everybody who comes in.
  const { language, country } = userInfoOf(service, team.leader_uid);
  const name = modeText(modeOf(team), language);
  const id = createRoom(service, { ownerUid: team.leader_uid, name, country, tabId: TAB, type: ChannelType.COMPETITION });
  setListed(service, id, false);
  return id;
}

/** Calls the members of each team together a few minutes before their game. */
export function gatherTeams(service: Service): void {
  const { database, now } = service;
  // The window is open at the beginning and closed at the end: a game at 15:00 is found from
  // 14:55:00 until just before 15:00. Sign-up closes at that same 14:55, because openGame no
  // longer returns the game then. The condition room_id = 0 keeps a team from being called twice.
  const near = database.all<Team>(
    `SELECT * FROM champion_team WHERE room_id = 0 AND ended_at = 0 AND state = ?1 AND begins_at <= ?2 + ?3 AND begins_at > ?2
       AND ${hasRealMembers}`,
    [State.TEAM_GAME_STATUS_PREPARE, now(), SIGN_UP_ENDS_MS],
  );
  each(service, near, function callTogether(found) {
    // The world's people leave it to others to say how a game went.
    if (livesInWorld(service, found.leader_uid)) handOver(service, found);
    // Read again after the handover, because teamRoom finds and creates the room by leader_uid,
    // and the row in found still names the earlier leader.
    const team = teamById(service, found.id)!;
    const roomId = teamRoom(service, team);
    database.run('UPDATE champion_team SET room_id = ? WHERE id = ?', [roomId, team.id]);
    for (const { uid } of realMembers(service, team.id)) {
      const { language = '' } = userInfoOf(service, uid);
      const title = modeText(modeOf(team), language);
      const left = Number(team.begins_at) - now();
      const body = timeText('Your game in {n} min', left, language);
      const link = 'ombrel://championship';
      // The wish for notices decides only about the devices. The gameBegin message below goes to
      // each real member either way. With 4 and a half minutes left, left is 270000 and seconds
      // becomes 270.
      if (wantsNotice(service, uid, PushType.PUSH_TYPE_GAME_INVITE))
        tellDevices(service, uid, { title, body, icon: pictureUrl('trophy'), tag: link, link, seconds: Math.ceil(left / 1000) });
      const value = {
        seasonName: { defaultValue: title },
        gameBeginTime: timestampFromMs(Number(team.begins_at)),
        gameRound: gameOfTeam(team).round,
        tempChannelId: roomId,
      };
      tell(service, uid, { case: 'gameBegin', value });
    }
    tellTeam(service, team);
  });
}

/** People of the world are in their place before the others look for them. */
export function seatTheWorld(service: Service): void {
  // The uid NOT NULL in the inner query matters: if a seat without a person put a NULL into the
  // list, NOT IN would never be true and nobody would be found.
  const missing = service.database.all<{ uid: bigint; room_id: bigint }>(
    `SELECT uid, room_id FROM champion_member JOIN champion_team ON team_id = id
     WHERE room_id > 0 AND ended_at = 0 AND state = ? AND uid IN (SELECT uid FROM world_person)
       AND uid NOT IN (SELECT uid FROM seat WHERE seat.room_id = champion_team.room_id AND uid NOT NULL)`,
    [State.TEAM_GAME_STATUS_PREPARE],
  );
  each(service, missing, function takePlace({ uid, room_id }) {
    // Somebody can be in the room without a seat, so entering is skipped for them and only the
    // sitting down is done.
    if (!isInRoom(service, uid, room_id)) enterRoom(service, roomOf(service, room_id), uid);
    sitDown(service, room_id, uid);
  });
}

/** The room of a team lasts until the team has ended and everybody has gone. */
export function closeTeamRooms(service: Service): void {
  const { database } = service;
  // People of the world don't count as present here, otherwise a room in which only they are left
  // would never close. A team whose row has been deleted no longer holds its room either.
  const empty = database.all<{ id: bigint }>(
    `SELECT id FROM room WHERE type = ${ChannelType.COMPETITION} AND id NOT IN (SELECT room_id FROM champion_team WHERE ended_at = 0)
       AND id NOT IN (SELECT room_id FROM presence WHERE uid NOT IN (SELECT uid FROM world_person))`,
  );
  each(service, empty, function closeTeamRoom({ id }) {
    // The people of the world who are still inside leave before the room's row goes. The list is
    // read completely first, so leaving can't disturb the loop.
    for (const { uid } of database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [id])) leaveRoom(service, uid);
    database.run('DELETE FROM room WHERE id = ?', [id]);
  });
}
