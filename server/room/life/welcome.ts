/**
 * For queries: whether somebody of the world may come into the room ?1 at the moment ?2. Nobody has put them out there, and
 * none of the guests wants nothing to do with them.
 */
export const isWelcome = (
  uid: string,
): string => `${uid} NOT IN (SELECT room_ban.uid FROM room_ban WHERE room_ban.room_id = ?1 AND until > ?2)
  AND ${uid} NOT IN (SELECT other FROM apart JOIN presence AS guest USING (uid) WHERE guest.room_id = ?1)`;
