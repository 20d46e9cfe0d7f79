/*
 * Connects people with the houses they work with and finds the rooms and host counts of a house.
 * The houses are a fixed list in the code, while who belongs to one is in agency_member, so a
 * house's number must stay the same as long as rows refer to it.
 */
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { pictureUrl } from '#server/pictures/pictures';
import { roomItemsOf } from './roomItems';

/** Houses that hosts and companions work with. */
export const agencies = [
  { id: 1, name: 'Starlight Voices', icon: 'glowing-star' },
  { id: 2, name: 'Night Owls', icon: 'owl' },
] as const;

/**
 * Applied after sorting by presence, so the emptiest rooms are the ones dropped.
 */
const MOST_ROOMS = 100;

export function forgetPerson({ database }: Service, uid: bigint): void {
  database.run('DELETE FROM agency_member WHERE uid = ?', [uid]);
}

/** The house that somebody works with, if any */
export function agencyOf({ database }: Service, uid: bigint) {
  const member = database.get<{ agency: bigint }>('SELECT agency FROM agency_member WHERE uid = ?', [uid]);
  // Without a member row this compares with NaN, which equals no id, so the result is undefined. A
  // row with a number missing from the list ends the same way.
  const agency = agencies.find(({ id }) => id === Number(member?.agency));
  return agency && { id: BigInt(agency.id), clanId: BigInt(agency.id), name: agency.name, icon: pictureUrl(agency.icon) };
}

/** Rooms of its hosts that anybody can walk into, the fullest first */
export const roomsOfAgency = ({ database }: Service, agency: bigint): bigint[] =>
  database
    .all<{ id: bigint }>(
      `SELECT room.id FROM room JOIN agency_member ON agency_member.uid = owner_uid
       WHERE agency = ? AND password = '' AND room.id NOT IN (SELECT room_id FROM room_unlisted)
       ORDER BY (SELECT count(*) FROM presence WHERE room_id = room.id) DESC, room.id LIMIT ?`,
      [agency, MOST_ROOMS],
    )
    .map(({ id }) => id);

/** The house with this number, or with these words in its name */
export function findAgency({ database }: Service, words: string) {
  const sought = words.toLowerCase();
  // A number has to match whole, and a part of a name needs at least two characters: “2” and “owl”
  // both find Night Owls, while “o” finds nothing. Words that fit both names, such as “ight”, give
  // the first in the list.
  const found = agencies.find(({ id, name }) => `${id}` === sought || (sought.length > 1 && name.toLowerCase().includes(sought)));
  if (!found) return undefined;
  // count gives one row even without members, so hosts is then 0.
  const { hosts } = database.get<{ hosts: bigint }>('SELECT count(*) AS hosts FROM agency_member WHERE agency = ?', [BigInt(found.id)])!;
  return { clanId: BigInt(found.id), agentName: found.name, agentAvatar: pictureUrl(found.icon), anchorCount: Number(hosts) };
}

export function routes(router: Router, service: Service) {
  router.rpc(Anchor.method.clanInfo, (_request, context) => agencyOf(service, callerOf(context)) ?? {});
  router.rpc(TopicChannel.method.getMyClanChannel, (_request, context) => {
    const uid = callerOf(context);
    // No house in the list has number 0, so somebody without a house gets an empty list.
    const ids = roomsOfAgency(service, agencyOf(service, uid)?.id ?? 0n);
    return { data: roomItemsOf(service, ids, uid, languageOf(context)) };
  });
}
