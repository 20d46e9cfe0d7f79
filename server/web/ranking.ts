/*
 * Builds the weekly ranking: top givers, top receivers and top rooms. Sums come from the tables
 * person_day and room_hour for the last seven days; names are then looked up, and each entry gets
 * its picture, its link into the app and its value as a number.
 */
import type { Service } from '#server/base/service';
import { dayOf } from '#server/base/weeks';
import { textsIn } from '#server/configuration/names';
import { coverUrl } from '#server/pictures/pictures';
import { peopleByUid } from '#server/profile/people';
import { gradients } from '#ui/pictures/plugin/colours';

const DAYS = 7;
const HOURS = 24;
const PLACES = 50;
const texts = ['Share', 'Ranking of the week', 'Givers', 'Stars', 'Rooms', 'Nobody is here yet. Give the first gift!'] as const;

interface Row {
  id: bigint;
  value: bigint;
}

/** Who gave and who got the most gifts within a week, and in which rooms. */
export function describeRanking(service: Service, _uid: bigint, { language }: { language: string }) {
  // Today counts as one of the seven: on day 20000 the first is 19994.
  const first = dayOf(service.now()) - DAYS + 1;
  // The column name goes straight into the SQL, so it must stay one of these two words. Equal sums
  // are ordered by uid, which keeps places steady.
  const topPeople = (by: 'given' | 'received') =>
    service.database.all<Row>(
      `SELECT uid AS id, sum(${by}) AS value FROM person_day WHERE day >= ? GROUP BY uid HAVING value > 0 ORDER BY value DESC, uid LIMIT ?`,
      [first, PLACES],
    );
  // Rooms are counted by hour, so the first day becomes its first hour: 19994 * 24 = 479856.
  const topRooms = service.database.all<Row>(
    'SELECT room_id AS id, sum(coins) AS value FROM room_hour WHERE hour >= ? GROUP BY room_id ORDER BY value DESC, room_id LIMIT ?',
    [first * HOURS, PLACES],
  );
  const people = (rows: Row[]) => {
    const known = peopleByUid(service, rows, ({ id }) => id);
    return rows.flatMap(({ id, value }) => {
      const name = known.get(id)?.nickname; // who has deleted their account has none
      return name ? { name, picture: `/avatar/user/${id}`, link: `ombrel://myHome?uid=${id}`, value: Number(value) } : [];
    });
  };
  // Rooms that no longer have a row drop out after the limit, so fewer than 50 can remain.
  const rooms = topRooms.flatMap(({ id, value }) => {
    const room = service.database.get<{ name: string }>('SELECT name FROM room WHERE id = ?', [id]);
    const link = `ombrel://channel_live?channel_id=${id}`;
    return room ? { name: room.name, picture: `/avatar/channel/${id}`, link, value: Number(value) } : [];
  });
  return {
    cover: coverUrl('trophy', gradients.party, 'square'),
    texts: textsIn(language, texts),
    lists: [people(topPeople('given')), people(topPeople('received')), rooms],
  };
}
