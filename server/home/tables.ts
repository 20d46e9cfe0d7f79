/*
 * Defines the SQLite tables of the home area as SQL steps under their own keys, from rooms kept
 * off the lists to rewards for newcomers and daily visits.
 */
import type { Tables } from '#server/base/database';

/**
 * Each table has the room or the account as its primary key, so there is at most one row for
 * either. Rows about a room vanish with it through the cascade. References to account have no
 * cascade: with foreign keys enforced, such rows must be deleted before the account can go.
 */
export const homeTables: Tables = {
  area: 'home',
  steps: {
    1: `
    -- Rooms that their owners keep off the public lists.
    CREATE TABLE room_unlisted (room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE) STRICT;

    -- What is on in a room: shown above all lists while it lasts.
    CREATE TABLE room_activity (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      theme TEXT NOT NULL,
      time_text TEXT NOT NULL,
      name_colours TEXT NOT NULL               -- JSON: ["#FFFCBF", …]
    ) STRICT;
    `,
    2: `
    -- Who works with one of the agencies of agencies.ts.
    CREATE TABLE agency_member (uid INTEGER PRIMARY KEY REFERENCES account, agency INTEGER NOT NULL) STRICT;
    `,
    3: `
    -- Rooms that look for company: first in the lists until then, and not again before that moment.
    CREATE TABLE room_publication (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      until INTEGER NOT NULL,
      again_at INTEGER NOT NULL
    ) STRICT;
    `,
    welcomeGift: `
    -- Who has got what newcomers get.
    CREATE TABLE welcome_gift (uid INTEGER PRIMARY KEY REFERENCES account, at INTEGER NOT NULL) STRICT;
    `,
    checkIn: `
    -- On which day somebody last took the reward for coming, and how many days in a row, see checkIn.ts
    CREATE TABLE check_in (
      uid INTEGER PRIMARY KEY REFERENCES account,
      day INTEGER NOT NULL,
      streak INTEGER NOT NULL
    ) STRICT;
    `,
  },
};
