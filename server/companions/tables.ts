/*
 * Lays out the tables behind hiring: the games on offer, orders with their reviews and refunds,
 * quick orders, coupons, applications, working hours and the weekly score. The steps build on each
 * other, as later ones add columns and indexes to tables that earlier ones create, so their order
 * matters. JavaScript lists whole-number keys first and the named ones as they are written, which
 * puts 1 and 2 before callPrice. Nearly all tables hang on account through a uid. Percentages are
 * the share that is paid, and scores are kept as twice the stars.
 */
import type { Tables } from '#server/base/database';

/**
 * A column added later needs a DEFAULT if it is NOT NULL, because SQLite refuses it otherwise;
 * where a value may be missing, as in together_since or granted_for, it is nullable instead. Code
 * relies on these defaults: hire in testing.ts fills in only uid, collection and price. rate there
 * inserts into companion_standing without naming columns, so uid, week and score have to keep this
 * order. The partial indexes serve only queries that carry their condition, such as refund = 1.
 */
export const companionTables: Tables = {
  area: 'companions',
  steps: {
    1: `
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
    2: `
    ALTER TABLE companion_skill ADD COLUMN voice TEXT NOT NULL DEFAULT '';          -- an uploaded file
    ALTER TABLE companion_skill ADD COLUMN voice_seconds INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE companion_skill ADD COLUMN buy_n INTEGER NOT NULL DEFAULT 0;        -- with so many games one more is free
    ALTER TABLE companion_skill ADD COLUMN win_rank TEXT NOT NULL DEFAULT '';       -- up to this rank a win is promised
    ALTER TABLE companion_order ADD COLUMN win_rank TEXT NOT NULL DEFAULT '';

    CREATE TABLE companion_coupon (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      percent INTEGER NOT NULL,                -- of the price of one game that are paid
      highest_price INTEGER NOT NULL,          -- of a game that it can be used for
      granted_at INTEGER NOT NULL,
      expires_at INTEGER NOT NULL,
      order_id INTEGER REFERENCES companion_order
    ) STRICT;
    CREATE INDEX companion_coupon_uid ON companion_coupon (uid);
    CREATE INDEX companion_coupon_order ON companion_coupon (order_id);
    `,
    callPrice: 'ALTER TABLE companion_skill ADD COLUMN call_price INTEGER NOT NULL DEFAULT 20', // coins a minute; 0 takes no paid calls
    skillOrder: 'ALTER TABLE companion_skill ADD COLUMN place INTEGER NOT NULL DEFAULT 0', // what a companion plays before all
    refunds: `
    ALTER TABLE companion_order ADD COLUMN refund INTEGER NOT NULL DEFAULT 0; -- RefundState
    ALTER TABLE companion_order ADD COLUMN refund_asked_at INTEGER;
    CREATE INDEX companion_order_refund ON companion_order (refund, refund_asked_at) WHERE refund = 1;
    `,
    applications: `
    CREATE TABLE companion_application (
      uid INTEGER NOT NULL REFERENCES account,
      collection TEXT NOT NULL,                -- the game that they want to be hired for
      form BLOB NOT NULL,                      -- TagCollection
      sent_at INTEGER,                         -- none while they still fill it in, or have been told no
      refused TEXT NOT NULL DEFAULT '',        -- why
      PRIMARY KEY (uid, collection)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX companion_application_sent ON companion_application (sent_at);
    CREATE TABLE companion_centre (
      uid INTEGER PRIMARY KEY REFERENCES account,
      phone TEXT NOT NULL                      -- hears of new orders
    ) STRICT;
    `,
    week: 'CREATE TABLE companion_week (begins_at INTEGER PRIMARY KEY, paid_at INTEGER NOT NULL) STRICT', // whose best customers have their prize
    hours: `
    CREATE TABLE companion_hours (
      uid INTEGER PRIMARY KEY REFERENCES account,
      takes_orders INTEGER NOT NULL DEFAULT 1,
      days TEXT NOT NULL DEFAULT '[]',         -- JSON: days of the week on which they begin, 0 for Sunday; none while nothing is set
      since INTEGER NOT NULL DEFAULT 0,        -- minutes of the day, in UTC as the days
      until INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    ALTER TABLE companion_skill ADD COLUMN greeting TEXT NOT NULL DEFAULT '';      -- for who comes in working hours
    ALTER TABLE companion_skill ADD COLUMN greeting_away TEXT NOT NULL DEFAULT ''; -- and for who comes outside of them
    `,
    survey: `
    CREATE TABLE companion_survey (
      uid INTEGER PRIMARY KEY REFERENCES account,
      answers BLOB NOT NULL,                   -- SubmitSurveyRequest
      at INTEGER NOT NULL
    ) STRICT;
    `,
    standing: `
    CREATE TABLE companion_online (
      uid INTEGER NOT NULL REFERENCES account,
      day INTEGER NOT NULL,                    -- since 1970
      minutes INTEGER NOT NULL,                -- with the app open
      counted_at INTEGER NOT NULL,
      PRIMARY KEY (uid, day)
    ) STRICT, WITHOUT ROWID;
    CREATE TABLE companion_standing (
      uid INTEGER PRIMARY KEY REFERENCES account,
      week INTEGER NOT NULL,                   -- when it began
      score INTEGER NOT NULL                   -- at that moment
    ) STRICT;
    `,
    latestReviews: 'CREATE INDEX companion_order_evaluated ON companion_order (evaluated_at) WHERE evaluated_at IS NOT NULL',
    comments: "ALTER TABLE companion_order ADD COLUMN comments TEXT NOT NULL DEFAULT '[]'", // JSON: ids of phrases in room/praise.ts
    together: `
    ALTER TABLE companion_order ADD COLUMN together INTEGER NOT NULL DEFAULT 0;     -- milliseconds that the two were in one room since it was accepted
    ALTER TABLE companion_order ADD COLUMN together_since INTEGER;                  -- when they met there, while they are
    `,
    thanks: 'ALTER TABLE companion_coupon ADD COLUMN granted_for INTEGER REFERENCES companion_order', // whose review it thanks for
  },
};
