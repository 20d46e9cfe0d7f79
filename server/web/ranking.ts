import { named } from '#server/configuration/names';
import { coverUrl } from '#server/pictures/pictures';
import { userInfosOf } from '#server/profile/people';
import type { Service } from '#server/service';

const WEEK_MS = 7 * 24 * 60 * 60_000;
const PLACES = 50;
const texts = ['Share', 'Ranking of the week', 'Givers', 'Stars', 'Rooms', 'Nobody is here yet. Give the first gift!'];

interface Row {
  id: bigint;
  value: bigint;
}

/** Who gave and who got the most gifts within a week, and in which rooms. */
export function describeRanking(service: Service, _uid: bigint, { language }: Readonly<Record<string, unknown>>) {
  const top = (column: 'sender' | 'receiver' | 'room_id') =>
    service.database.all<Row>(
      `SELECT ${column} AS id, sum(price) AS value FROM gift_record WHERE at > ? AND ${column} IS NOT NULL
       GROUP BY ${column} ORDER BY value DESC, ${column} LIMIT ${PLACES}`,
      [service.now() - WEEK_MS],
    );
  const people = (rows: Row[]) => {
    const known = new Map(
      userInfosOf(
        service,
        rows.map(({ id }) => id),
      ).map((person) => [person.uid, person]),
    );
    return rows.flatMap(({ id, value }) => {
      const name = known.get(id)?.nickname; // who has deleted their account has none
      return name ? { name, picture: `/avatar/user/${id}`, link: `ombrel://myHome?uid=${id}`, value: Number(value) } : [];
    });
  };
  const rooms = top('room_id').flatMap(({ id, value }) => {
    const room = service.database.get<{ name: string }>('SELECT name FROM room WHERE id = ?', [id]);
    const link = `ombrel://channel_live?channel_id=${id}`;
    return room ? { name: room.name, picture: `/avatar/channel/${id}`, link, value: Number(value) } : [];
  });
  return {
    cover: coverUrl('trophy', ['9770FF', 'FF3C8C'], 'square'),
    texts: Object.fromEntries(texts.map((text) => [text, named(text, String(language))])),
    lists: [people(top('sender')), people(top('receiver')), rooms],
  };
}
