/*
 * Links a room to a game that is played outside the app: who is away playing, since when the team
 * is busy, and which codes and links lead into the game. Most routes first check presence or
 * rights and then that the room has the outsideGame feature. The mark of being away lives on the
 * seat and changes through setBackstage, for people and for those of the world alike, while the
 * start of a game lives on the room and counts for MATCH_MS.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { App } from '#proto/app/app_pb';
import { Channel } from '#proto/channel/channel_pb';
import { TeamCodeMessageSchema, TeamLinkMessageSchema } from '#proto/channel/chat_pb';
import { MinigameStatus } from '#proto/channel/seats_pb';
import { ActiveState, MicMode } from '#proto/core/enums_pb';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Random } from '#server/base/random';
import { refusal } from '#server/base/refusal';
import type { Router, Service, Visited } from '#server/base/service';
import { named } from '#server/configuration/names';
import { type RoomTab, roomTabOf, roomTabs } from '#server/configuration/tabs';
import { matchOf } from '#server/games/gameSets';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import { tellRoom } from '../news';
import { needManager, needPresence } from '../rights';
import { hasFeature, needFeature, type Room, roomOf } from '../rooms';
import { announceSeats, seatsOf } from '../seats';

/** So long a team is taken to be busy that has gone on to its game. */
export const MATCH_MS = 30 * 60_000;

const LONGEST_LINK = 500;
const LONGEST_ROOM_ID = 20;

/** How the chat shows what leads into a game. */
const lookOf = (tab: RoomTab | undefined, imageUrl = tab && coverUrl(tab.icon, tab.colours)) =>
  tab && { imageUrl, bgBorderColor: `#CC${tab.colours[0]}` };

/** A code to be typed into the game */
export function soundTeamCode(room: Room, copyString: string) {
  // A room whose tab isn't found still gets its message: lookOf then returns undefined, and
  // spreading that adds no picture or colour.
  const tab = roomTabOf(room.tab_id);
  return create(TeamCodeMessageSchema, { copyString, ...lookOf(tab, tab && pictureUrl(tab.icon)) });
}

/** A link into somebody's team there */
export function soundTeamLink(room: Room, link: string) {
  const teamLink = link.trim();
  // Checked after trimming, and the pattern covers the whole text, so a link with a space in the
  // middle is refused, as is plain http or anything beyond 500 characters.
  if (!/^https:\/\/\S+$/.test(teamLink) || teamLink.length > LONGEST_LINK) {
    throw refusal(Code.InvalidArgument, 'NO_TEAM_LINK', 'This is not a link to a team');
  }
  return create(TeamLinkMessageSchema, { teamLink, ...lookOf(roomTabOf(room.tab_id)) });
}

/** The game into whose teams an address leads. */
const gameOfLink = (link: string): RoomTab | undefined => {
  // The URL constructor throws on text that isn't an address, so that is tested first. The empty
  // host then matches no tab.
  const host = URL.canParse(link) ? new URL(link).hostname : '';
  // The dot before linksFrom keeps to real subdomains: for "example.com", "play.example.com"
  // matches and "myexample.com" doesn't.
  return roomTabs.find(({ linksFrom }) => linksFrom && (host === linksFrom || host.endsWith(`.${linksFrom}`)));
};

/** Shows on somebody's seat that they play now, or are back. */
function setBackstage(service: Service, roomId: bigint, uid: bigint, isAway: boolean): void {
  // The condition on backstage makes a repeated call do nothing. No row comes back either when the
  // person has no seat, and in both cases nobody is told.
  const changed = service.database.get<{ number: bigint }>(
    'UPDATE seat SET backstage = ?1 WHERE room_id = ?2 AND uid = ?3 AND backstage <> ?1 RETURNING number',
    [Number(isAway), roomId, uid],
  );
  if (!changed) return;
  // Read after the update, so the announcement shows the new state. Only the seat that changed is
  // sent.
  const spaces = seatsOf(service, roomId).filter(({ micId }) => micId === Number(changed.number));
  announceSeats(service, roomId, { case: 'micStateChange', value: { opUid: uid, spaces } });
}

/** Where people meet to play, somebody of the world goes on to the game now and then, and comes back. */
export function playElsewhere(service: Service, random: Random, { roomId }: Visited): void {
  if (!hasFeature(roomOf(service, roomId), 'outsideGame')) return;
  const seated = service.database.all<{ uid: bigint; backstage: bigint }>(
    'SELECT seat.uid, backstage FROM seat JOIN world_person USING (uid) WHERE room_id = ?',
    [roomId],
  );
  // Nobody of the world sits here, so there is nobody to pick.
  if (!seated.length) return;
  const { uid, backstage } = random.pick(seated);
  // The stored 0 or 1 is turned round: who was away comes back, who was here goes.
  setBackstage(service, roomId, uid, !backstage);
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  router.rpc(Channel.method.setMicBackstage, ({ channelId, inBackstage }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    needFeature(roomOf(service, channelId), 'outsideGame');
    setBackstage(service, channelId, uid, inBackstage);
    return {};
  });

  // The lists of rooms tell who looks for company that these are busy.
  router.rpc(Channel.method.startGame, ({ channelId }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    needFeature(roomOf(service, channelId), 'outsideGame');
    // Only somebody on a seat of this room can start the game. For a listener no row changes and
    // started is false. Another start sets the time anew, so the team counts as busy for 30
    // minutes from then.
    const changes = database.run(
      'UPDATE room SET game_started_at = ?1 WHERE id = ?2 AND EXISTS (SELECT 1 FROM seat WHERE room_id = ?2 AND uid = ?3)',
      [service.now(), channelId, uid],
    );
    return { started: changes > 0 };
  });

  // Who has played from another room before needs no guide, on no device.
  router.rpc(App.method.getOnceRecord, (_request, context) => {
    // An aggregate without GROUP BY gives one row even when nothing matches, so the result is
    // never undefined; sat is null then. Rooms the person is in at the moment are left out, or the
    // present visit would count as an earlier one.
    const before = database.get<{ rooms: bigint; sat: bigint | null }>(
      `SELECT count(*) AS rooms, max(sat) AS sat FROM room_visit JOIN room ON room.id = room_id
       WHERE room_visit.uid = ?1 AND mic_mode = ?2 AND room_id NOT IN (SELECT room_id FROM presence WHERE uid = ?1)`,
      [callerOf(context), MicMode.HIGH_AUDIO_QUALITY_MODE],
    )!;
    return { onceRecord: { enterGameChannel: before.rooms > 0n, onMicInGameChannel: Boolean(before.sat) } };
  });

  // Whoever listens isn't invited to a seat in the middle of a game.
  router.rpc(Channel.method.checkAutoInviteMic, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    // A game started 29 minutes ago counts as being played, one from 31 minutes ago doesn't.
    // Without a start the column gives 0, which is long past.
    const isPlaying = Number(roomOf(service, channelId).game_started_at) > service.now() - MATCH_MS;
    // Without a match both counts stay unset and the status is READY. Otherwise the largest number
    // listed for the mode is the most players it takes.
    const match = matchOf(service, channelId);
    return {
      activeState: isPlaying ? ActiveState.ACTIVE_STATE_PLAYING : ActiveState.ACTIVE_STATE_ACTIVE,
      joinCount: match?.players.length,
      maxGamerCount: match && Math.max(...match.rules.modes[match.mode]!),
      minigameStatus: match?.state ? MinigameStatus.STARTED : MinigameStatus.READY,
    };
  });

  router.rpc(Channel.method.setTabRelevantTopic, ({ channelId, topic }, context) => {
    const room = roomOf(service, channelId);
    needManager(service, room, callerOf(context));
    needFeature(room, 'outsideGame');
    // Array.from splits by code points, so the cut after 20 can't tear a surrogate pair apart.
    // What is stored is also what the room is told.
    const tabRelevantTopic = Array.from(topic.trim()).slice(0, LONGEST_ROOM_ID).join('');
    database.run('UPDATE room SET game_room_id = ? WHERE id = ?', [tabRelevantTopic, channelId]);
    tellRoom(service, channelId, { case: 'channelTopicRelevant', value: { channelId, tabRelevantTopic } });
    return {};
  });

  router.rpc(GameInvite.method.checkGameLink, ({ gameLink }, context): MessageInitShape<typeof GameInvite.method.checkGameLink.output> => {
    // A link that leads to no known game gets an empty answer, not an error.
    const tab = gameOfLink(gameLink);
    return tab ? { gameLink, gameName: named(tab.name, languageOf(context)), tabId: BigInt(tab.id), ...lookOf(tab) } : {};
  });
}
