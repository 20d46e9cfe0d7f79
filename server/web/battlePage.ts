/*
 * Builds what the page about battles between rooms shows. The caller's room is looked up first and
 * the rest hangs on it: without one, the page still gets its texts, but no results, rank or
 * button. Outcomes and the button go out as English keys from the same list that is sent
 * translated.
 */
import type { Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { type Battle, isFree, roomWith, scoreOf, winnerOf } from '#server/room/battles/battles';
import { standingOf } from '#server/room/battles/ranks';
import { searchInfoOf } from '#server/room/battles/search';
import { isManager } from '#server/room/rights';
import { type Room, roomOf } from '#server/room/rooms';

const RESULTS = 10;
const texts = [
  'PK between rooms',
  'Every coin that is given in a room is a point for it.',
  'When the time is up, the room with more points has won.',
  'A win against an opponent found here brings a star for the room.',
  'Find an opponent',
  'Stop looking',
  'Last results',
  'Victory',
  'Defeat',
  'Draw',
  'Network error',
] as const;
/**
 * Ties outcomes and the button to the list above: a text that isn't sent to the page doesn't
 * compile.
 */
type Text = (typeof texts)[number];

/**
 * A winner of 0 is neither room, so it counts as a draw.
 */
const outcomeFor = (room: Room, winner: bigint): Text => (winner === room.id ? 'Victory' : winner ? 'Defeat' : 'Draw');

function resultsOf(service: Service, room: Room) {
  const battles = service.database.all<Battle>(
    'SELECT * FROM room_pk WHERE is_over AND other_room_id NOT NULL AND ? IN (room_id, other_room_id) ORDER BY id DESC LIMIT ?',
    [room.id, RESULTS],
  );
  return battles.map((battle) => {
    // The room may stand in either column. For room 7 in a battle of 5 and 7, the other is 5, and
    // the scores come as 7's, then 5's.
    const otherId = battle.room_id === room.id ? battle.other_room_id : battle.room_id;
    return {
      name: roomOf(service, otherId).name,
      picture: `/avatar/channel/${otherId}`,
      scores: [room.id, otherId].map((id) => Number(scoreOf(service, battle, id))),
      outcome: outcomeFor(room, winnerOf(service, battle)),
    };
  });
}

function rankOf({ pk_stars }: Room, language: string) {
  const { name, icon, stars } = standingOf(pk_stars);
  return { name: named(name, language), icon: pictureUrl(icon), stars };
}

const searchButton = (service: Service, { id }: Room): Text =>
  searchInfoOf(service, id).isMatchingPk ? 'Stop looking' : 'Find an opponent';

/** How PK between rooms goes, how the caller's room has done, and the way to an opponent for who looks after it. */
export function describeBattles(service: Service, uid: bigint, { language }: { language: string }) {
  const room = roomWith(service, uid); // the rules can be read from anywhere
  const isIdle = service.database.get(`SELECT 1 FROM room WHERE id = ? AND ${isFree('room.id')}`, [room?.id ?? 0n]);
  // Whoever fails one of these conditions gets no button, as JSON leaves out what is undefined.
  const maySearch = room && isIdle && isManager(service, room, uid);
  return {
    texts: textsIn(language, texts),
    results: room ? resultsOf(service, room) : [],
    rank: room && rankOf(room, language),
    button: maySearch ? searchButton(service, room) : undefined,
  };
}
