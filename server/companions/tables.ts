import type { Tables } from '#server/database';

export const companionTables: Tables = {
  area: 'companions',
  steps: [
    `
    CREATE TABLE companion_skill (
      uid INTEGER NOT NULL REFERENCES account,
      collection TEXT NOT NULL,                -- a game, see tagCollections.ts
      price INTEGER NOT NULL CHECK (price > 0), -- coins for one game
      discount INTEGER NOT NULL DEFAULT 100,   -- per cent of the price that are paid
      introduction TEXT NOT NULL DEFAULT '',
      PRIMARY KEY (uid, collection)
    ) STRICT, WITHOUT ROWID;

    CREATE TABLE companion_order (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      companion_uid INTEGER NOT NULL REFERENCES account,
      collection TEXT NOT NULL,
      price INTEGER NOT NULL,
      discount INTEGER NOT NULL,
      times INTEGER NOT NULL,
      total INTEGER NOT NULL,
      state INTEGER NOT NULL,                  -- OrderState
      created_at INTEGER NOT NULL,
      paid_at INTEGER,
      accepted_at INTEGER,
      served_at INTEGER,                       -- when the companion said that it is done
      ended_at INTEGER,
      score_skill INTEGER NOT NULL DEFAULT 0,  -- twice the stars
      score_attitude INTEGER NOT NULL DEFAULT 0,
      evaluation TEXT NOT NULL DEFAULT '',
      evaluated_at INTEGER
    ) STRICT;
    CREATE INDEX companion_order_customer ON companion_order (uid, created_at);
    CREATE INDEX companion_order_companion ON companion_order (companion_uid, created_at);
    CREATE INDEX companion_order_state ON companion_order (state);

    CREATE TABLE quick_order (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      wishes BLOB NOT NULL,                    -- CreateFlashOrderReq
      state INTEGER NOT NULL,                  -- FlashOrderMatchStatus
      created_at INTEGER NOT NULL
    ) STRICT;
    CREATE TABLE quick_offer (
      order_id INTEGER NOT NULL REFERENCES quick_order,
      uid INTEGER NOT NULL REFERENCES account,
      at INTEGER NOT NULL,
      PRIMARY KEY (order_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
  ],
};
