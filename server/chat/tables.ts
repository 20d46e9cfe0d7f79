/*
 * Defines the SQLite tables of the chat as a set of named schema steps. A message is stored once
 * in `message`, and `message_stream` gives each owner, a person or a group, their own numbered
 * view of it, so a private message has two stream rows that point to one message. What differs
 * from person to person lies beside the shared row: how far they have read in a group, and what
 * they have deleted for themselves. Later steps build on earlier ones, above all on the tables and
 * the index of step 1.
 */
import type { Tables } from '#server/base/database';

/**
 * The steps depend on their order: `devices` drops the `message_once` index that step 1 creates,
 * and most later ones alter or refer to `message`. JavaScript lists the whole-number keys first,
 * in rising order, and then the named ones as they are written here, so a new named step belongs
 * at the end. A column added to a filled table needs a default other than NULL when it is NOT
 * NULL, hence `DEFAULT ''` and `DEFAULT 1`. The unique index covers only rows with `client_id >
 * 0`: the same sender, device, id and time fail the second time, while rows left at 0 may repeat
 * freely.
 */
export const chatTables: Tables = {
  area: 'chat',
  steps: {
    1: `
    CREATE TABLE message (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      sender_kind INTEGER NOT NULL,            -- PeerType
      sender INTEGER NOT NULL,
      receiver_kind INTEGER NOT NULL,
      receiver INTEGER NOT NULL,
      payload BLOB NOT NULL,                   -- Payload
      client_id INTEGER NOT NULL DEFAULT 0,
      client_time INTEGER NOT NULL DEFAULT 0,
      sent_at INTEGER NOT NULL,
      status INTEGER NOT NULL DEFAULT 0,       -- MessageStatus
      read INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE INDEX message_pair ON message (receiver, sender, id);
    -- A message that the app sends again, because no answer came, is still one message.
    CREATE UNIQUE INDEX message_once ON message (sender, client_id, client_time) WHERE client_id > 0;

    -- The numbered messages that a person (or a group) has; both ends of a private message have it.
    CREATE TABLE message_stream (
      kind INTEGER NOT NULL,                   -- PeerType of the owner
      owner INTEGER NOT NULL,
      sequence INTEGER NOT NULL,
      message_id INTEGER NOT NULL REFERENCES message ON DELETE CASCADE,
      PRIMARY KEY (kind, owner, sequence)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX message_stream_of ON message_stream (message_id);
    `,
    2: `
    -- How far each member has read in a group
    CREATE TABLE group_read (
      group_id INTEGER NOT NULL,
      uid INTEGER NOT NULL,
      up_to INTEGER NOT NULL,                  -- a message's id
      PRIMARY KEY (group_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
    // Set when the owner has deleted the message for themselves.
    3: 'ALTER TABLE message_stream ADD COLUMN deleted INTEGER NOT NULL DEFAULT 0',
    // Two devices of one person may write in the same millisecond.
    devices: `
    ALTER TABLE message ADD COLUMN device TEXT NOT NULL DEFAULT '';
    DROP INDEX message_once;
    CREATE UNIQUE INDEX message_once ON message (sender, device, client_id, client_time) WHERE client_id > 0;
    `,
    greetings: `
    -- What people have prepared to greet newcomers with: pictures with a text, or a voice
    CREATE TABLE greeting (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      slot INTEGER NOT NULL,
      text TEXT NOT NULL,
      pictures TEXT NOT NULL,                  -- JSON list of keys of files
      voice TEXT NOT NULL,
      seconds INTEGER NOT NULL,
      written_at INTEGER NOT NULL,
      PRIMARY KEY (uid, slot)
    ) STRICT, WITHOUT ROWID;
    -- Which of them goes out by itself
    CREATE TABLE greeting_choice (uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE, slot INTEGER NOT NULL) STRICT;
    -- Who may greet whom
    CREATE TABLE newcomer_call (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      newcomer INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      at INTEGER NOT NULL,
      done INTEGER NOT NULL DEFAULT 0,
      UNIQUE (newcomer, uid)
    ) STRICT;
    CREATE INDEX newcomer_call_of ON newcomer_call (uid, done);
    `,
    whatWaits: `
    CREATE INDEX message_sent ON message (sender, sent_at);
    CREATE INDEX message_unread ON message (receiver) WHERE NOT read;
    `,
    // Whether somebody has said it themselves, and not the service in their name
    said: 'ALTER TABLE message ADD COLUMN said INTEGER NOT NULL DEFAULT 1',
    hiddenInGroups: `
    -- What somebody has deleted for themselves of a group's messages, which all its members share
    CREATE TABLE group_message_hidden (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      message_id INTEGER NOT NULL REFERENCES message ON DELETE CASCADE,
      PRIMARY KEY (uid, message_id)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX group_message_hidden_from ON group_message_hidden (message_id);
    `,
    bothers: `
    -- The day on which somebody was first told that a much better player isn't to be written to out of the blue
    CREATE TABLE bother (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      other INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      day INTEGER NOT NULL,
      PRIMARY KEY (uid, other)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX bother_of ON bother (other);
    `,
  },
};
