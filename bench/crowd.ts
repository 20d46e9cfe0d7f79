/*
 * Writes a whole population straight into the database, in amounts that grow with the number of
 * people. Each step is one INSERT fed by a generated run of numbers, so no rows pass through
 * JavaScript. The order matters: likes pick from the posts and presence looks up the rooms written
 * before them. New rooms copy their tab and modes from a room that is already there; without one,
 * none are made.
 */
import type { Service } from '#server/base/service';

const FIRST = 1_000_000;

/** Signs up so many people at once, with what they would have done by then. The first of them is number 1,000,000. */
export function signUpCrowd({ database, now }: Service, people: number): void {
  // Counts from 0 to ?1 - 1.
  const numbers = `WITH RECURSIVE number (n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM number WHERE n < ?1 - 1)`;
  /** Somebody of the crowd, the same one each time, but with no pattern that shows. */
  const somebody = (seed: string) => `${FIRST} + (${seed}) * 7919 % ${people}`;
  // In each statement ?1 is the count beside it and ?2 the current time. With 1,000 people, seed 3
  // gives 3 * 7919 % 1000 = 757, so person 1,000,757. Pairs that come up twice are ignored, which
  // can leave fewer follows and likes than the count. Presence then has 80 rows, and n % (80 / 8)
  // spreads them over the rooms of the first ten people, eight in each.
  const steps: [sql: string, count: number][] = [
    [`INSERT INTO account (uid, created_at) SELECT ${FIRST} + n, ?2 - n * 60000 FROM number`, people],
    [
      `INSERT INTO profile (uid, username, nickname, gender, birthday, country, language, signature, avatar_key, avatar_url)
       SELECT ${FIRST} + n, ${FIRST} + n, printf('Person %x', n * 7919), 1 + n % 2, '1999-01-01', 'ID', 'id', '', '', '' FROM number`,
      people,
    ],
    [
      `INSERT OR IGNORE INTO follow (uid, target, sequence, ended, since) SELECT ${FIRST} + n % ${people}, ${somebody('n * 3 + n / 7')}, 1 + n / ${people}, 0, ?2 - 86400000 FROM number`,
      people * 15,
    ],
    [
      `INSERT INTO follow (uid, target, sequence, ended, since) SELECT ${FIRST} + n, 100001, 100, 0, ?2 - 86400000 FROM number`,
      people / 40,
    ],
    [
      `INSERT INTO post (uid, content, words, topic_id, created_at) SELECT ${somebody('n')}, printf('What I did today, number %x', n * 7919), printf('What I did today, number %x', n * 7919), (SELECT min(id) FROM topic WHERE id > n % 20), ?2 - (?1 - n) * 1000 FROM number`,
      people,
    ],
    [
      `INSERT OR IGNORE INTO post_like SELECT 1 + n * 31 % (SELECT max(id) FROM post), ${somebody('n + n / 5')}, ?2 FROM number`,
      people * 8,
    ],
    [
      `INSERT INTO message (sender_kind, sender, receiver_kind, receiver, payload, sent_at, read)
       SELECT 1, ${FIRST} + n % ${people}, 1, ${somebody('n * 3 + n / 7')}, x'', ?2 - n, 1 FROM number`,
      people * 20,
    ],
    [
      `INSERT INTO room (display_id, owner_uid, name, tab_id, secondary_tab_ids, mic_mode, space_mode, country, created_at)
       SELECT 9000000 + n, ${FIRST} + n, printf('Room %x', n * 7919), tab_id, '[]', mic_mode, space_mode, 'ID', ?2 FROM number
       JOIN (SELECT tab_id, mic_mode, space_mode FROM room LIMIT 1)`,
      people / 10,
    ],
    [
      `INSERT INTO presence (uid, room_id, entered_at, known_until)
       SELECT ${FIRST} + n, (SELECT id FROM room WHERE owner_uid = ${FIRST} + n % (?1 / 8)), ?2, ?2 + 86400000 FROM number`,
      (people / 100) * 8,
    ],
  ];
  database.transaction(() => {
    // The time is never zero, so the condition holds for every row. It is there to give each
    // statement a ?2, which the one for profiles otherwise lacks.
    for (const [sql, count] of steps) database.run(`${numbers} ${sql} WHERE ?2`, [count, now()]);
  });
}
