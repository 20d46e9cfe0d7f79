/*
 * Defines the table by which uploads are counted, cleared away and held back. Its partial indexes
 * contain only the rows that are unused or waiting, so kept files don't make them grow. SQLite
 * adds a NOT NULL column to a table only with a default.
 */
import type { Tables } from '#server/base/database';

export const fileTables: Tables = {
  area: 'files',
  steps: {
    uploads: `
    -- Every place that was handed out for a file. Older files have none, and stay.
    CREATE TABLE upload (
      object_key TEXT PRIMARY KEY,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      at INTEGER NOT NULL,
      bytes INTEGER NOT NULL DEFAULT 0,
      is_kept INTEGER NOT NULL DEFAULT 0       -- some record refers to it
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX upload_uid ON upload (uid, at);
    CREATE INDEX upload_unused ON upload (at) WHERE NOT is_kept;
    `,
    review: `
    -- Somebody has to look at the picture before others see it, see review.ts
    ALTER TABLE upload ADD COLUMN is_waiting INTEGER NOT NULL DEFAULT 0;
    CREATE INDEX upload_waiting ON upload (object_key) WHERE is_waiting;
    `,
  },
};
