/*
 * Describes the tables and indexes for ties between people as a series of named steps. Later steps
 * build on earlier ones: proposal adds a column to the table from step 4, invited indexes one from
 * step 3, and apart reads block from step 1. So a table's full shape is the sum of its steps.
 * JavaScript lists the numeric keys first, in rising order, and then the others as written here.
 */
import type { Tables } from '#server/base/database';

/**
 * A relation has one row per pair, which holds only while writers put the lower uid first; the
 * extra index serves lookups from the other side. Some inserts name no columns, so they depend on
 * the column order here. AUTOINCREMENT keeps the id of a deleted invitation from being given out
 * again. Rows of follow and block don't cascade with an account. The view apart turns one block of
 * 9 by 5 into both (5, 9) and (9, 5).
 */
export const contactTables: Tables = {
  area: 'contacts',
  steps: {
    1: `
    -- Who follows whom. Two who follow each other are friends. An ended follow stays, for apps that catch up later.
    CREATE TABLE follow (
      uid INTEGER NOT NULL REFERENCES account,
      target INTEGER NOT NULL REFERENCES account,
      sequence INTEGER NOT NULL,               -- rises with each change of uid's list
      ended INTEGER NOT NULL DEFAULT 0,
      since INTEGER NOT NULL,
      PRIMARY KEY (uid, target)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX follow_changes ON follow (uid, sequence);
    CREATE INDEX follow_target ON follow (target, since);

    CREATE TABLE block (
      uid INTEGER NOT NULL REFERENCES account,
      target INTEGER NOT NULL REFERENCES account,
      since INTEGER NOT NULL,
      PRIMARY KEY (uid, target)
    ) STRICT, WITHOUT ROWID;
    `,
    2: `
    -- What two people have shared, see intimacy.ts
    CREATE TABLE intimacy (
      lower_uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      higher_uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      score INTEGER NOT NULL,
      PRIMARY KEY (lower_uid, higher_uid)
    ) STRICT, WITHOUT ROWID;
    `,
    3: `
    -- Partners, besties and friends, see relations.ts. The lower uid stands first.
    CREATE TABLE relation (
      one INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      other INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      type INTEGER NOT NULL,
      since INTEGER NOT NULL,
      PRIMARY KEY (one, other)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX relation_other ON relation (other);

    CREATE TABLE relation_invite (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      inviter INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      invitee INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      type INTEGER NOT NULL,
      status INTEGER NOT NULL DEFAULT 0,
      at INTEGER NOT NULL
    ) STRICT;
    `,
    4: `
    -- Who takes a newcomer along, see confidants.ts. Until they are bound, the invitation that waits for an answer.
    CREATE TABLE confidant (
      mentor INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      message_id INTEGER,
      since INTEGER,
      PRIMARY KEY (mentor, uid)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX confidant_uid ON confidant (uid);
    `,
    invited: 'CREATE INDEX relation_invited ON relation_invite (invitee)',
    // The message that offers somebody to invite a newcomer, until they have, or it is too late
    proposal: 'ALTER TABLE confidant ADD COLUMN proposal_id INTEGER',
    apart: `
    -- Who is out of whose sight, as one of the two has blocked the other:
    -- AND person.uid NOT IN (SELECT other FROM apart WHERE uid = ?)
    CREATE INDEX block_target ON block (target);
    CREATE VIEW apart AS SELECT uid, target AS other FROM block UNION ALL SELECT target, uid FROM block;
    `,
    hello: `
    -- When somebody last greeted all newcomers at once, and with which words
    CREATE TABLE hello (
      uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE,
      at INTEGER NOT NULL,
      text TEXT NOT NULL
    ) STRICT;
    `,
  },
};
