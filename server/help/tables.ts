/*
 * Defines where help conversations are kept, in steps that build on each other: the tables first,
 * then the columns for waiting and reading with a view of who waits, and last a new form of that
 * view that tells signed-in people from claims.
 */
import type { Tables } from '#server/base/database';

/**
 * In the last view, a row with person “person 12” and uid 12 shows uid 12. A device's row with uid
 * 12 shows claims_to_be 12 instead, and with uid 0 neither. The defaults of help_line matter to
 * tellAnswers: an INSERT of talk and text alone counts as an untold answer. The partial index
 * holds just those, as they are looked for each second.
 */
export const helpTables: Tables = {
  area: 'help',
  steps: {
    talks: `
    CREATE TABLE help_talk (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      person TEXT NOT NULL UNIQUE,             -- who is signed in, or else the device
      uid INTEGER NOT NULL                     -- who they are; without a sign-in, who they say they are
    ) STRICT;
    CREATE INDEX help_talk_of ON help_talk (uid);
    CREATE TABLE help_line (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      talk INTEGER NOT NULL REFERENCES help_talk ON DELETE CASCADE,
      text TEXT NOT NULL,
      source TEXT NOT NULL DEFAULT 'answer',   -- "person", "service" by itself, or "answer" of whoever runs it
      at INTEGER NOT NULL DEFAULT (unixepoch() * 1000),
      is_told INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE INDEX help_line_of ON help_line (talk, source);
    CREATE INDEX help_line_untold ON help_line (id) WHERE source = 'answer' AND NOT is_told;
    `,
    waiting: `
    ALTER TABLE help_talk ADD waits_since INTEGER;
    ALTER TABLE help_talk ADD seen INTEGER NOT NULL DEFAULT 0; -- the last line that was there when the person looked
    CREATE VIEW help_waiting AS
      SELECT talk.id AS talk, talk.uid, datetime(waits_since / 1000, 'unixepoch') AS since,
        (SELECT text FROM help_line WHERE talk = talk.id AND source = 'person' ORDER BY id DESC LIMIT 1) AS text
      FROM help_talk AS talk WHERE waits_since IS NOT NULL ORDER BY waits_since;
    `,
    // Whoever isn't signed in can say that they are anybody.
    claimed: `
    DROP VIEW help_waiting;
    CREATE VIEW help_waiting AS
      SELECT talk.id AS talk, iif(person = 'person ' || uid, uid, NULL) AS uid, iif(person = 'person ' || uid, NULL, nullif(uid, 0)) AS claims_to_be,
        datetime(waits_since / 1000, 'unixepoch') AS since,
        (SELECT text FROM help_line WHERE talk = talk.id AND source = 'person' ORDER BY id DESC LIMIT 1) AS text
      FROM help_talk AS talk WHERE waits_since IS NOT NULL ORDER BY waits_since;
    `,
  },
};
