/*
 * Declares what the wallet stores, in named steps of SQL. `balance` holds what somebody has now
 * and `payment` how it came about; `pay_order` and `test_purchase` are the two sides of buying
 * coins, joined by the order's id.
 */
import type { Tables } from '#server/base/database';

/**
 * The keys carry rules that the code builds on: `request_id` lets a movement happen once, the
 * unique `order_id` allows one purchase for each order, and `bonus_offer` has one row for each
 * person. Only that last table cascades, so where foreign keys are enforced the other rows that
 * refer to an account have to be dealt with before it can be deleted.
 */
export const walletTables: Tables = {
  area: 'wallet',
  steps: {
    1: `
    CREATE TABLE balance (
      uid INTEGER NOT NULL REFERENCES account,
      currency TEXT NOT NULL,                  -- see wallet.ts
      amount INTEGER NOT NULL CHECK (amount >= 0),
      PRIMARY KEY (uid, currency)
    ) STRICT, WITHOUT ROWID;

    -- Every movement, once. Nobody (null) is the house: it sells coins and takes the price of gifts.
    CREATE TABLE payment (
      request_id TEXT PRIMARY KEY,
      currency TEXT NOT NULL,
      amount INTEGER NOT NULL CHECK (amount > 0),
      from_uid INTEGER REFERENCES account,
      to_uid INTEGER REFERENCES account,
      reason TEXT NOT NULL,
      at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX payment_from ON payment (from_uid, at);
    CREATE INDEX payment_to ON payment (to_uid, at);
    `,
    2: `
    CREATE TABLE pay_order (
      id TEXT PRIMARY KEY,
      uid INTEGER NOT NULL REFERENCES account,
      product TEXT NOT NULL,
      at INTEGER NOT NULL
    ) STRICT, WITHOUT ROWID;

    -- What was bought at the test shop, as a phone's shop would remember it. It knows customers, not accounts.
    CREATE TABLE test_purchase (
      token TEXT PRIMARY KEY,
      customer TEXT NOT NULL,
      order_id TEXT NOT NULL UNIQUE,
      product TEXT NOT NULL,
      finished INTEGER NOT NULL DEFAULT 0,
      at INTEGER NOT NULL
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX test_purchase_customer ON test_purchase (customer, finished);
    `,
    offer: `
    -- The latest offer of a bonus with the next purchase, and how many there were before
    CREATE TABLE bonus_offer (uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE, made_at INTEGER NOT NULL, purchases INTEGER NOT NULL) STRICT;
    `,
  },
};
