/*
 * Defines the tables behind accounts as named steps of SQL. The account row is the centre: outside
 * identities, sessions and known devices refer to it and are deleted with it. Codes and validated
 * tokens hang on a receiver instead, because they can exist before there is any account. Codes and
 * tokens are kept as hashes, so the table alone doesn't give them away.
 */
import type { Tables } from '#server/base/database';

/**
 * Later steps build on earlier ones: `codesForDevices` drops a table of step 1 and fills
 * `known_device` from `session`. JavaScript lists keys that look like integers before all others,
 * so a step named `2` would come ahead of the named ones. `latestDevices` puts `at` third, the
 * order on which the insert in `sessions.ts` relies; rows from before get 0 and so count as the
 * oldest.
 */
export const accountTables: Tables = {
  area: 'account',
  steps: {
    1: `
    CREATE TABLE account (
      uid INTEGER PRIMARY KEY AUTOINCREMENT,
      phone TEXT UNIQUE,
      email TEXT UNIQUE,
      password TEXT,                          -- scrypt, see passwords.ts
      scopes TEXT NOT NULL DEFAULT '[]',      -- JSON: "COMPANION", "ANCHOR_CENTER" …
      created_at INTEGER NOT NULL,
      ban_reason TEXT,                        -- told to the banned person; null when not banned
      cancelled_at INTEGER
    ) STRICT;

    CREATE TABLE outside_account (
      platform INTEGER NOT NULL,
      identifier TEXT NOT NULL,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      PRIMARY KEY (platform, identifier)
    ) STRICT, WITHOUT ROWID;

    -- One sign-in on one device. Deleting the row ends it: its access tokens stop working at once.
    CREATE TABLE session (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      refresh_hash BLOB NOT NULL UNIQUE,
      device_id TEXT NOT NULL,
      expires_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX session_of ON session (uid);

    CREATE TABLE verification_code (
      receiver TEXT PRIMARY KEY,
      scopes TEXT NOT NULL,
      code_hash BLOB NOT NULL,
      expires_at INTEGER NOT NULL,
      wrong_tries INTEGER NOT NULL DEFAULT 0
    ) STRICT;

    -- Proof that somebody answered a code, usable until it expires or has made an account or a password.
    CREATE TABLE validated_token (
      token_hash BLOB PRIMARY KEY,
      receiver TEXT NOT NULL,
      scopes TEXT NOT NULL,
      expires_at INTEGER NOT NULL
    ) STRICT;
    `,
    codesForDevices: `
    DROP TABLE verification_code;
    CREATE TABLE device_code (
      receiver TEXT NOT NULL,
      device_id TEXT NOT NULL,                -- which asked for it
      scopes TEXT NOT NULL,
      code_hash BLOB NOT NULL,
      expires_at INTEGER NOT NULL,
      wrong_tries INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (receiver, device_id)
    ) STRICT, WITHOUT ROWID;

    -- Where somebody has been signed in.
    CREATE TABLE known_device (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      device_id TEXT NOT NULL,
      PRIMARY KEY (uid, device_id)
    ) STRICT, WITHOUT ROWID;
    INSERT INTO known_device SELECT DISTINCT uid, device_id FROM session;
    `,
    newcomers: 'CREATE INDEX account_created ON account (created_at)',
    latestDevices: 'ALTER TABLE known_device ADD COLUMN at INTEGER NOT NULL DEFAULT 0',
    ends: 'CREATE INDEX device_code_ends ON device_code (expires_at); CREATE INDEX validated_token_ends ON validated_token (expires_at)',
  },
};
