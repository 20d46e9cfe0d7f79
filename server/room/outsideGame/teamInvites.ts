/*
 * Keeps at most one team invite for each room and shows it to those present. Sending a link stores
 * the invite and tells the room; joining adds a person to its players and tells the same link
 * under their uid; closing removes it and tells that too. Every use of a stored invite goes
 * through one lookup, which drops it once it no longer holds. Invites live in memory only, so they
 * don't outlast the process.
 */
import { GameInvite as Change } from '#proto/channel/room_events_pb';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Random } from '#server/base/random';
import type { Router, Service, Visited } from '#server/base/service';
import { named } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { pictureUrl } from '#server/pictures/pictures';
import { userInfosOf } from '#server/profile/people';
import { tellRoom } from '../news';
import { isInRoom, needPresence } from '../rights';
import { type Room, roomOf } from '../rooms';

/**
 * Seconds, because it goes out as expireTime; the clock counts milliseconds, hence the factor 1000
 * where the two meet.
 */
const LASTS_SECONDS = 600;

/** Somebody's link into their team in the game outside, for all in the room until it is too old */
interface TeamInvite {
  id: string;
  uid: bigint;
  link: string;
  /**
   * The room's tab when the link was sent. Once the room changes to another tab, the invite no
   * longer holds.
   */
  tabId: bigint;
  since: number;
  /**
   * Uid to the time of joining in milliseconds. A Map keeps the order of insertion, so whoever
   * invited stays first.
   */
  players: Map<bigint, number>;
}
/**
 * Weak keys let the invites go together with their database object, and services on different
 * databases share none.
 */
const invites = new WeakMap<Service['database'], Map<bigint, TeamInvite>>();

function invitesOf({ database }: Service): Map<bigint, TeamInvite> {
  const known = invites.get(database) ?? new Map<bigint, TeamInvite>();
  // Needed for the first call, so that later calls find the same map; for a known map it changes
  // nothing.
  invites.set(database, known);
  return known;
}

/** It ends with its time, with the game that the room is for, and when who has invited is gone. */
function openInvite(service: Service, roomId: bigint): TeamInvite | undefined {
  const invite = invitesOf(service).get(roomId);
  if (!invite) return undefined;
  // An invite sent at 1,000,000 ms holds through 1,599,999 and is too old at 1,600,000.
  const isOpen =
    invite.since + LASTS_SECONDS * 1000 > service.now() &&
    invite.tabId === roomOf(service, roomId).tab_id &&
    isInRoom(service, invite.uid, roomId);
  // No timer clears old invites: they are removed when next looked up, and the room is not told
  // here.
  if (!isOpen) invitesOf(service).delete(roomId);
  return isOpen ? invite : undefined;
}

const tell = (service: Service, channelId: bigint, opUid: bigint, op: Change, gameLink = '') =>
  tellRoom(service, channelId, { case: 'channelGameInvite', value: { channelId, opUid, op, gameLink } });

/** Whoever sends a link into their team invites all in the room, also those who come later. */
export function inviteIntoTeam(service: Service, room: Room, uid: bigint, link: string): void {
  const id = `team ${room.id} ${service.now()}`;
  // Replaces an earlier invite of the room together with its players. The sender is already a
  // player, so joining their own team does nothing.
  invitesOf(service).set(room.id, { id, uid, link, tabId: room.tab_id, since: service.now(), players: new Map([[uid, service.now()]]) });
  tell(service, room.id, uid, Change.GAME_INVITE_CREATE, link);
}

export function endTeamInvite(service: Service, roomId: bigint, uid: bigint): void {
  // Without an open invite this compares undefined with the uid, so one check covers both a
  // missing invite and somebody else's.
  if (openInvite(service, roomId)?.uid !== uid) return;
  invitesOf(service).delete(roomId);
  tell(service, roomId, uid, Change.GAME_INVITE_CLOSE);
}

/** Lets the others see who comes along. */
export function joinTeam(service: Service, roomId: bigint, uid: bigint): void {
  const invite = openInvite(service, roomId);
  // A second join stays silent and keeps the first time.
  if (!invite || invite.players.has(uid)) return;
  invite.players.set(uid, service.now());
  tell(service, roomId, uid, Change.GAME_INVITE_CREATE, invite.link);
}

/** People of the world who sit beside the guests come along. */
export function comeAlong(service: Service, random: Random, { roomId, company }: Visited): void {
  const invite = openInvite(service, roomId);
  // Without an invite nobody is filtered out, so the next line must still check for one.
  const left = company.filter((uid) => !invite?.players.has(uid));
  if (invite && left.length) joinTeam(service, roomId, random.pick(left));
}

export function routes(router: Router, service: Service) {
  router.rpc(GameInvite.method.getInviteInfo, ({ place }, context) => {
    // Any other kind of place becomes room 0, which then has to pass the presence check like any
    // room.
    const channelId = place.case === 'channelBase' ? place.value.channelId : 0n;
    needPresence(service, channelId, callerOf(context));
    const invite = openInvite(service, channelId);
    if (!invite) return {};
    const tab = roomTabOf(invite.tabId);
    return {
      inviteInfo: {
        inviteId: invite.id,
        initiatorUid: invite.uid,
        createTime: BigInt(Math.floor(invite.since / 1000)),
        expireTime: LASTS_SECONDS,
        gameLink: invite.link,
        targetChannelId: channelId,
        tabId: invite.tabId,
      },
      gameInfo: tab && { gameLink: invite.link, gameIcon: pictureUrl(tab.icon), gameName: named(tab.name, languageOf(context)) },
      players: userInfosOf(service, [...invite.players.keys()]).map(({ uid, nickname }) => ({
        uid,
        nickname,
        joinAt: BigInt(invite.players.get(uid) ?? 0),
      })),
    };
  });
}
