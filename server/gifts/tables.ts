/*
 * Holds the SQL that builds the tables for gifts, step by step. The first steps make the record of
 * gifts, the backpack and the points; the later ones derive sums from gift_record, so that
 * totals.ts can keep adding to them and needn't read every gift. Steps lean on earlier ones: the
 * sums need gift_record from step 1, and dropAnswers removes what step 2 made. Step 4 fills a
 * table named earned that isn't created here, so it must exist by then.
 */
import type { Tables } from '#server/base/database';

/**
 * Sums take whole hours and days since 1970 by integer division, and must cut time as hourOf and
 * dayOf do: 7,200,001 ms falls in hour 2. Each gift becomes two rows before grouping: 500 coins
 * from A to B count as 500 given for A and 500 received for B. UNION ALL matters, since a plain
 * UNION would merge equal gifts into one. When a room is deleted its records stay, with room_id
 * NULL, but its sums go with it.
 */
export const giftTables: Tables = {
  area: 'gifts',
  steps: {
    1: `
    -- What the gifts are stands in giftList.ts; here is who gave which to whom.
    CREATE TABLE gift_record (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      gift_id INTEGER NOT NULL,
      amount INTEGER NOT NULL,
      price INTEGER NOT NULL,                  -- of all together, in coins
      sender INTEGER NOT NULL REFERENCES account,
      receiver INTEGER NOT NULL REFERENCES account,
      room_id INTEGER REFERENCES room ON DELETE SET NULL,
      at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX gift_receiver ON gift_record (receiver, at);
    CREATE INDEX gift_room ON gift_record (room_id, at);

    CREATE TABLE backpack (
      uid INTEGER NOT NULL REFERENCES account,
      item TEXT NOT NULL,                      -- "gift 12", "ride 3" …
      amount INTEGER NOT NULL CHECK (amount >= 0),
      expires_at INTEGER,
      PRIMARY KEY (uid, item)
    ) STRICT, WITHOUT ROWID;
    `,
    2: `
    -- What was answered to who gave something, so that a request that comes twice is done once.
    CREATE TABLE gift_answer (
      request_id TEXT PRIMARY KEY,
      answer BLOB NOT NULL,
      at INTEGER NOT NULL
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX gift_sender ON gift_record (sender, at);
    `,
    3: `
    CREATE TABLE gift_points (
      uid INTEGER NOT NULL REFERENCES account,
      gift_id INTEGER NOT NULL,
      points INTEGER NOT NULL CHECK (points >= 0),
      PRIMARY KEY (uid, gift_id)
    ) STRICT, WITHOUT ROWID;
    `,
    4: `
    INSERT INTO earned (uid, given, received)
      SELECT uid, sum(given), sum(received) FROM (
        SELECT sender AS uid, price AS given, 0 AS received FROM gift_record
        UNION ALL SELECT receiver, 0, price FROM gift_record
      ) GROUP BY uid;
    `,
    dropAnswers: 'DROP TABLE gift_answer;',
    roomTotals: `
    -- What was given in rooms, added up: by the hour, and by the day for each who gave and got it. See totals.ts.
    CREATE TABLE room_hour (
      hour INTEGER NOT NULL,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      coins INTEGER NOT NULL,
      PRIMARY KEY (room_id, hour)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX room_hour_hour ON room_hour (hour);
    CREATE TABLE room_day (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      day INTEGER NOT NULL,
      uid INTEGER NOT NULL REFERENCES account,
      given INTEGER NOT NULL,
      received INTEGER NOT NULL,
      PRIMARY KEY (room_id, day, uid)
    ) STRICT, WITHOUT ROWID;
    INSERT INTO room_hour SELECT at / 3600000, room_id, sum(price) FROM gift_record WHERE room_id NOT NULL GROUP BY 1, 2;
    INSERT INTO room_day SELECT room_id, day, uid, sum(given), sum(received) FROM (
        SELECT room_id, at / 86400000 AS day, sender AS uid, price AS given, 0 AS received FROM gift_record WHERE room_id NOT NULL
        UNION ALL SELECT room_id, at / 86400000, receiver, 0, price FROM gift_record WHERE room_id NOT NULL
      ) GROUP BY 1, 2, 3;
    `,
    personTotals: `
    -- The same for people, wherever it was given.
    CREATE TABLE person_day (
      day INTEGER NOT NULL,
      uid INTEGER NOT NULL REFERENCES account,
      given INTEGER NOT NULL,
      received INTEGER NOT NULL,
      PRIMARY KEY (day, uid)
    ) STRICT, WITHOUT ROWID;
    INSERT INTO person_day SELECT day, uid, sum(given), sum(received) FROM (
        SELECT at / 86400000 AS day, sender AS uid, price AS given, 0 AS received FROM gift_record
        UNION ALL SELECT at / 86400000, receiver, 0, price FROM gift_record
      ) GROUP BY 1, 2;
    `,
  },
};
