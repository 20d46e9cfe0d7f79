import { database, openUserDatabase } from '#core/database/database';

/**
 * Runs in the page: puts messages of two people into the database of one of them. Every second one is a numbered text,
 * the others are of all kinds: `payloads` has one of each, in hexadecimal digits.
 */
export async function fillChat(uid: bigint, other: bigint, count: number, payloads: readonly string[]): Promise<void> {
  await openUserDatabase(uid);
  // A payload is a text message (10, length) whose content (10, length) is the text.
  await database.run(
    `WITH RECURSIVE number(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM number WHERE n < ?3),
       written AS (SELECT n, n || substr(' so what do you think about the new room where we played until late', 1, 5 + n * 7 % 60) AS text FROM number),
       kind AS MATERIALIZED (SELECT key AS place, unhex(value) AS payload FROM json_each(?4))
     INSERT INTO messages (session_id, seq_id, server_id, client_id, sender_id, sender_type, receiver_id, receiver_type, type, payload_data,
       client_time, server_time, status, has_read, other_type)
     SELECT ?2 || '_1', n, n, 0, iif(n % 3, ?2, ?1), 1, iif(n % 3, ?1, ?2), 1, 0,
       iif(n % 2, payload, CAST(char(10, length(text) + 2, 10, length(text)) || text AS BLOB)),
       0, 1700000000000 + n * 60000, 0, 1, 0 FROM written JOIN kind ON place = n / 2 % json_array_length(?4)`,
    [uid, other, count, JSON.stringify(payloads)],
  );
  await database.run(
    `INSERT INTO chat_info (session_id, title, server_msg_id, msg_time, operate_time, unread_count, msg_count)
     VALUES (?1 || '_1', 'Ben', ?2, 1700000000000, 1700000000000, 0, ?2)`,
    [other, count],
  );
}
