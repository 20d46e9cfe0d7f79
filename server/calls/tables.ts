/*
 * Holds the SQL that creates the storage of calls, as named steps of one area. The first step
 * makes the call table and the remarks about calls, and the later ones add offers, a column and an
 * index. The two partial indexes cover calls without an ended_at, so that finding somebody's
 * running call doesn't go through the finished ones.
 */
import type { Tables } from '#server/base/database';

/**
 * The steps named promised and history change the table that the first step creates, so they have
 * to run after it. The primary key of call_remark allows one remark a person and call.
 */
export const callTables: Tables = {
  area: 'calls',
  steps: {
    calls: `
    CREATE TABLE call (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      caller INTEGER NOT NULL REFERENCES account,
      callee INTEGER NOT NULL REFERENCES account,
      has_pictures INTEGER NOT NULL,
      payer INTEGER REFERENCES account,        -- nobody, in a free call
      price INTEGER NOT NULL DEFAULT 0,        -- coins a minute
      invited_at INTEGER NOT NULL,
      answered_at INTEGER,
      together_at INTEGER,                     -- when both were last connected
      talked_ms INTEGER NOT NULL DEFAULT 0,    -- for how long both were connected
      paid_minutes INTEGER NOT NULL DEFAULT 0,
      paid_until INTEGER NOT NULL DEFAULT 0,   -- when the payer's coins end
      ended_at INTEGER,
      ending INTEGER                           -- OneVOneChangeType
    ) STRICT;
    CREATE INDEX call_caller ON call (caller) WHERE ended_at IS NULL;
    CREATE INDEX call_callee ON call (callee) WHERE ended_at IS NULL;

    CREATE TABLE call_remark (
      call_id INTEGER NOT NULL REFERENCES call,
      uid INTEGER NOT NULL REFERENCES account,
      satisfaction INTEGER NOT NULL,
      PRIMARY KEY (call_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
    offers: `
    CREATE TABLE call_offer (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      target INTEGER NOT NULL REFERENCES account,  -- whom the service proposes to call
      offered_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX call_offer_uid ON call_offer (uid, offered_at);
    `,
    promised: 'ALTER TABLE call ADD COLUMN promised INTEGER', // the gift for who takes up a proposed call
    history: 'CREATE INDEX call_pair ON call (callee, caller)',
  },
};
