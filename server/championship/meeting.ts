/*
 * Gives teams whose game is near a room, and gets their members there. Only teams with at least
 * one real member are picked up. The room is stored on the team first; then real members get a
 * push that names it, while people of the world are moved in and seated directly.
 */
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import { roomTabs } from '#server/configuration/tabs';
import { each } from '#server/failures';
import { meetingPlace } from '#server/games/invitations';
import { userInfoOf } from '#server/profile/people';
import { enterRoom } from '#server/room/presence';
import { isInRoom, roomOf } from '#server/room/rooms';
import type { Service } from '#server/service';
import { sitDown } from '#server/world/world';
import { modes, modeText, SIGN_UP_ENDS_MS } from './schedule';
import type { Team } from './teams';

/** The game that tournaments are played in */
const TAB = roomTabs.find(({ group, app }) => group !== 'party' && app)!.id;

/** Calls the members of each team together a few minutes before their game: into the room of who leads it. */
export function gatherTeams(service: Service): void {
  const { database, now } = service;
  // A room_id of 0 means not called together yet, so the update below keeps a team from being
  // called twice. signUpAgain sets it back to 0 for the next game.
  const near = database.all<Team>(
    `SELECT * FROM champion_team WHERE room_id = 0 AND begins_at <= ?
       AND EXISTS (SELECT 1 FROM champion_member WHERE team_id = id AND uid NOT IN (SELECT uid FROM world_person))`,
    [now() + SIGN_UP_ENDS_MS],
  );
  each(service, near, ({ id, leader_uid, begins_at, game_id }) => {
    const roomId = meetingPlace(service, leader_uid, TAB);
    database.run('UPDATE champion_team SET room_id = ? WHERE id = ?', [roomId, id]);
    // A game's id begins with its mode's id and a dash. Matching the dash too keeps apart modes of
    // which one id begins like another.
    const mode = modes.find(({ id: of }) => game_id.startsWith(`${of}-`))!;
    const beginningFor = (uid: bigint) => ({
      seasonName: { defaultValue: modeText(mode, userInfoOf(service, uid).language) },
      gameBeginTime: timestampFromMs(Number(begins_at)),
      tempChannelId: roomId,
    });
    const members = database.all<{ uid: bigint; lives: bigint }>(
      'SELECT uid, uid IN (SELECT uid FROM world_person) AS lives FROM champion_member WHERE team_id = ?',
      [id],
    );
    for (const { uid, lives } of members) {
      if (!lives) service.pushToUser(uid, ChampionPushMessageSchema, { event: { case: 'gameBegin', value: beginningFor(uid) } });
      else {
        // When the game begins, callOffGames lets a full team that is still preparing play only if
        // isTogether finds everybody on a seat in this room.
        if (!isInRoom(service, uid, roomId)) enterRoom(service, roomOf(service, roomId), uid);
        sitDown(service, roomId, uid);
      }
    }
  });
}
