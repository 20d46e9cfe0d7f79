/*
 * Defines the database tables for rooms and what belongs to them: seats, people present, roles,
 * bans, events, battles, coin packets, bookings and more. The schema is written as steps, each
 * adding to what earlier ones left, so a table's present shape is its CREATE TABLE plus the later
 * ALTER TABLE statements. Order matters: step 5 drops the charm column that step 4 added, and
 * in_sight needs seat and presence. Most rules about rooms are held by keys and indexes here, so
 * code that writes to these tables can count on the database to refuse a second seat or a second
 * presence for one person.
 */
import type { Tables } from '#server/base/database';

/**
 * JavaScript lists whole-number keys first, ascending, then the named ones as written, so new
 * named steps belong at the end. SQLite adds a NOT NULL column only with a default, which existing
 * rows then take. seat.uid is unique but may be NULL, so many seats can be empty while nobody
 * holds two. room_pk_running covers only unfinished rows: one running battle per room, any number
 * of finished ones. Step 5 turns since into thousandths: 1700 becomes 1700000. Deleting a room
 * takes along rows that cascade from it, but packet.room_id has no reference, so packets stay.
 */
export const roomTables: Tables = {
  area: 'room',
  steps: {
    1: `
    CREATE TABLE room (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      display_id INTEGER NOT NULL UNIQUE,      -- the number that people tell each other
      owner_uid INTEGER NOT NULL REFERENCES account,
      name TEXT NOT NULL,
      slogan TEXT NOT NULL DEFAULT '',
      topic TEXT NOT NULL DEFAULT '',
      topic_content TEXT NOT NULL DEFAULT '',
      welcome TEXT NOT NULL DEFAULT '',
      password TEXT NOT NULL DEFAULT '',
      tab_id INTEGER NOT NULL,
      secondary_tab_ids TEXT NOT NULL DEFAULT '[]',
      mic_mode INTEGER NOT NULL,
      space_mode INTEGER NOT NULL DEFAULT 1,
      auto_lock INTEGER NOT NULL DEFAULT 0,
      auto_invite INTEGER NOT NULL DEFAULT 1,
      close_to_talk INTEGER NOT NULL DEFAULT 2,
      prohibition_of_figure INTEGER NOT NULL DEFAULT 0,
      background TEXT NOT NULL DEFAULT '',
      avatar_key TEXT NOT NULL DEFAULT '',
      country TEXT NOT NULL DEFAULT '',
      seat_version INTEGER NOT NULL DEFAULT 1, -- one more with each seat operation
      event_number INTEGER NOT NULL DEFAULT 0, -- of the latest entry in room_event
      created_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX room_owner ON room (owner_uid);

    CREATE TABLE seat (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      number INTEGER NOT NULL,                 -- from 1
      kind INTEGER NOT NULL DEFAULT 0,         -- MicType
      status INTEGER NOT NULL DEFAULT 1,       -- MicStatus
      uid INTEGER UNIQUE,                      -- nobody sits on two seats
      since INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (room_id, number)
    ) STRICT, WITHOUT ROWID;

    -- Who is in which room now; everybody is in one at most.
    CREATE TABLE presence (
      uid INTEGER PRIMARY KEY REFERENCES account,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      entered_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX presence_room ON presence (room_id, entered_at);

    CREATE TABLE room_role (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      role INTEGER NOT NULL,                   -- ChannelAdminRole; the owner stands in "room"
      PRIMARY KEY (room_id, uid)
    ) STRICT, WITHOUT ROWID;

    CREATE TABLE room_ban (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      until INTEGER NOT NULL,
      PRIMARY KEY (room_id, uid)
    ) STRICT, WITHOUT ROWID;

    CREATE TABLE room_favourite (
      uid INTEGER NOT NULL REFERENCES account,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      added_at INTEGER NOT NULL,
      PRIMARY KEY (uid, room_id)
    ) STRICT, WITHOUT ROWID;

    CREATE TABLE room_visit (
      uid INTEGER NOT NULL REFERENCES account,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      visited_at INTEGER NOT NULL,
      PRIMARY KEY (uid, room_id)
    ) STRICT, WITHOUT ROWID;

    -- The latest events of each room, for those who come in later.
    CREATE TABLE room_event (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      number INTEGER NOT NULL,
      at INTEGER NOT NULL,
      event BLOB NOT NULL,                     -- ChannelNotifyMessage
      PRIMARY KEY (room_id, number)
    ) STRICT, WITHOUT ROWID;
    `,
    // Whoever isn't heard of until then is gone.
    2: 'ALTER TABLE presence ADD COLUMN known_until INTEGER NOT NULL DEFAULT 0',
    3: `
    -- Grows with everybody who comes in.
    ALTER TABLE presence ADD COLUMN revision INTEGER NOT NULL DEFAULT 0;

    -- Who may not write in the room's chat.
    CREATE TABLE room_silence (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      since INTEGER NOT NULL,
      PRIMARY KEY (room_id, uid)
    ) STRICT, WITHOUT ROWID;

    -- Who waits for a seat.
    CREATE TABLE seat_wish (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      joined_at INTEGER NOT NULL,
      PRIMARY KEY (room_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
    4: `
    ALTER TABLE room ADD COLUMN counts_charm INTEGER NOT NULL DEFAULT 0;
    -- What the gifts were worth that the person got on this seat.
    ALTER TABLE seat ADD COLUMN charm INTEGER NOT NULL DEFAULT 0;
    `,
    5: `
    -- Gifts count from this moment on for whoever sits there.
    ALTER TABLE seat DROP COLUMN charm;
    ALTER TABLE seat ADD COLUMN charm_since INTEGER NOT NULL DEFAULT 0;
    UPDATE seat SET charm_since = since * 1000;
    `,
    6: `
    -- The group that the room invites into: 0 for none.
    ALTER TABLE room ADD COLUMN fan_group INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE room ADD COLUMN shows_fan_group INTEGER NOT NULL DEFAULT 0;
    `,
    7: `
    -- Two teams of seats against each other.
    CREATE TABLE room_pk (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      started_by INTEGER NOT NULL REFERENCES account,
      started_at INTEGER NOT NULL,
      ends_at INTEGER NOT NULL,
      is_over INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE UNIQUE INDEX room_pk_running ON room_pk (room_id) WHERE NOT is_over;

    CREATE TABLE room_pk_gift (
      pk_id INTEGER NOT NULL REFERENCES room_pk ON DELETE CASCADE,
      side TEXT NOT NULL,                      -- "left" or "right"
      sender INTEGER NOT NULL REFERENCES account,
      receiver INTEGER NOT NULL REFERENCES account,
      price INTEGER NOT NULL                   -- in coins
    ) STRICT;
    CREATE INDEX room_pk_gift_pk ON room_pk_gift (pk_id, side);
    `,
    8: `
    -- The treasure boxes that gifts have opened.
    CREATE TABLE room_box (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      at INTEGER NOT NULL,
      level INTEGER NOT NULL,
      trigger_uid INTEGER NOT NULL REFERENCES account, -- whose gift opened it
      best_uid INTEGER NOT NULL REFERENCES account     -- who had given most
    ) STRICT;
    CREATE INDEX room_box_room ON room_box (room_id, at);
    `,
    9: `
    -- The room that another one plays against; without it, a room's own seats play.
    ALTER TABLE room_pk ADD COLUMN other_room_id INTEGER REFERENCES room ON DELETE CASCADE;

    CREATE TABLE battle_invitation (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      other_room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      by_uid INTEGER NOT NULL REFERENCES account,
      expires_at INTEGER NOT NULL
    ) STRICT;
    `,
    10: `
    -- What people have said of those they played with, see praise.ts.
    CREATE TABLE praise (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      by_uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      at INTEGER NOT NULL,
      phrases TEXT NOT NULL                    -- a JSON list
    ) STRICT;
    CREATE INDEX praise_uid ON praise (uid, by_uid, at);
    `,
    deadlines: `
    -- What a treasure box holds for somebody, until its lid is open.
    CREATE TABLE box_prize (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      gift_id INTEGER,                         -- nothing for who had no luck
      opens_at INTEGER NOT NULL
    ) STRICT;

    -- The last hour whose first room was rewarded.
    CREATE TABLE ended_hour (at INTEGER PRIMARY KEY) STRICT;
    `,
    company: `
    -- How long two people have sat on seats together, see company.ts.
    CREATE TABLE seat_company (
      uid INTEGER NOT NULL REFERENCES account, -- the lower of the two
      other INTEGER NOT NULL REFERENCES account,
      seconds INTEGER NOT NULL,
      PRIMARY KEY (uid, other)
    ) STRICT, WITHOUT ROWID;
    `,
    // When somebody on a seat last went on to the game that the room is for.
    outsideGame: 'ALTER TABLE room ADD COLUMN game_started_at INTEGER NOT NULL DEFAULT 0',
    // Whether the person has taken a seat there
    sat: 'ALTER TABLE room_visit ADD COLUMN sat INTEGER NOT NULL DEFAULT 0',
    // The room of the game outside in which these people meet
    gameRoomId: "ALTER TABLE room ADD COLUMN game_room_id TEXT NOT NULL DEFAULT ''",
    packets: `
    -- Bags of coins for the people of a room. They outlive the room, so that the rest finds its way back.
    CREATE TABLE packet (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      room_id INTEGER NOT NULL,
      sender_uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      amount INTEGER NOT NULL,
      count INTEGER NOT NULL,                  -- of people who may take a share
      amount_left INTEGER NOT NULL,
      count_left INTEGER NOT NULL,
      condition INTEGER NOT NULL,              -- RedPacketReceiveCondition
      created_at INTEGER NOT NULL,
      expires_at INTEGER NOT NULL,
      is_over INTEGER NOT NULL DEFAULT 0       -- empty, or the rest has gone back
    ) STRICT;
    CREATE INDEX packet_open ON packet (room_id) WHERE NOT is_over;
    CREATE INDEX packet_sender ON packet (sender_uid, created_at);

    CREATE TABLE packet_share (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      packet_id INTEGER NOT NULL REFERENCES packet ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      amount INTEGER NOT NULL,
      taken_at INTEGER NOT NULL,
      is_thanked INTEGER NOT NULL DEFAULT 0,
      UNIQUE (packet_id, uid)
    ) STRICT;
    CREATE INDEX packet_share_uid ON packet_share (uid);
    `,
    ownBackgrounds: `
    -- Pictures of their own that people have paid to see behind a room.
    CREATE TABLE room_background (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account, -- who has sent it
      object_key TEXT NOT NULL,
      starts_at INTEGER NOT NULL,
      ends_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX room_background_room ON room_background (room_id);
    CREATE INDEX room_background_end ON room_background (ends_at);
    `,
    battleSearch: `
    -- Rooms that play against whoever looks for an opponent, too.
    CREATE TABLE battle_search (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      by_uid INTEGER NOT NULL REFERENCES account,
      since INTEGER NOT NULL
    ) STRICT;
    `,
    grounds: `
    -- What somebody has bought lies behind the room as long as it is theirs.
    ALTER TABLE room ADD COLUMN ground INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE room ADD COLUMN ground_uid INTEGER NOT NULL DEFAULT 0;
    CREATE INDEX room_ground ON room (ground) WHERE ground > 0;
    `,
    rankRaces: `
    ALTER TABLE room_pk ADD COLUMN is_ranked INTEGER NOT NULL DEFAULT 0; -- whoever wins gets a star
    ALTER TABLE room ADD COLUMN pk_stars INTEGER NOT NULL DEFAULT 0;
    `,
    passwordSince: 'ALTER TABLE room ADD COLUMN password_at INTEGER NOT NULL DEFAULT 0',
    inSight: `
    -- Who may be seen by whom, in which room, and on which seat (none: no number). Lists of people in rooms read this, not
    -- "seat" and "presence": a locked room shows its people only to each other and to its owner, and nobody across a block.
    -- SELECT uid FROM in_sight WHERE reader = ? AND room_id = ?
    CREATE VIEW in_sight AS
      SELECT reader.uid AS reader, presence.uid, presence.room_id, entered_at, seat.number, seat.since
      FROM account AS reader CROSS JOIN presence JOIN room ON room.id = presence.room_id
      LEFT JOIN seat ON seat.uid = presence.uid
      WHERE NOT EXISTS (SELECT 1 FROM apart WHERE apart.uid = reader.uid AND other = presence.uid)
        AND (room.password = '' OR room.owner_uid = reader.uid
          OR EXISTS (SELECT 1 FROM presence AS own WHERE own.uid = reader.uid AND own.room_id = room.id));
    `,
    byRoom: `
    CREATE INDEX packet_room ON packet (room_id);
    CREATE INDEX room_favourite_room ON room_favourite (room_id);
    `,
    // Who sits there has gone on to the game outside.
    backstage: 'ALTER TABLE seat ADD COLUMN backstage INTEGER NOT NULL DEFAULT 0',
    ofTeams: `
    ALTER TABLE room ADD COLUMN type INTEGER NOT NULL DEFAULT 1; -- ChannelType: whose it is
    CREATE INDEX room_of_team ON room (id) WHERE type = 4;
    `,
    beans: `
    -- How long somebody has been in rooms on the last day that they were, see beans.ts
    CREATE TABLE bean_time (
      uid INTEGER PRIMARY KEY REFERENCES account,
      day INTEGER NOT NULL,
      seconds INTEGER NOT NULL,
      counted_at INTEGER NOT NULL
    ) STRICT;
    `,
    quickChats: `
    -- When somebody last sent a quick chat from the voice ball, and when one while they were in a game
    CREATE TABLE quick_chat_use (
      uid INTEGER PRIMARY KEY REFERENCES account,
      used_at INTEGER,
      taken_at INTEGER
    ) STRICT;
    `,
    newPicture: `
    -- A picture that is still looked at, and until when
    ALTER TABLE room ADD COLUMN next_avatar_key TEXT NOT NULL DEFAULT '';
    ALTER TABLE room ADD COLUMN next_avatar_at INTEGER;
    CREATE INDEX room_picture ON room (next_avatar_at) WHERE next_avatar_at NOT NULL;
    `,
    bookings: `
    -- Who was asked by whom to play at which time, until they answer
    CREATE TABLE booking (
      receiver INTEGER NOT NULL REFERENCES account,
      sender INTEGER NOT NULL REFERENCES account,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      time INTEGER NOT NULL,
      asked_at INTEGER NOT NULL,
      PRIMARY KEY (receiver, sender, room_id, time)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX booking_sender ON booking (sender);
    CREATE INDEX booking_room ON booking (room_id);
    CREATE INDEX booking_asked ON booking (asked_at);
    `,
    // When somebody who looks after the room has muted the person: they take that along to other seats.
    muted: 'ALTER TABLE room_visit ADD COLUMN muted_at INTEGER NOT NULL DEFAULT 0',
    // What the room was for where it was said
    praiseInGame: "ALTER TABLE praise ADD COLUMN game TEXT NOT NULL DEFAULT ''",
    // Who has muted them: nobody below can undo it.
    mutedBy: 'ALTER TABLE room_visit ADD COLUMN muted_by INTEGER NOT NULL DEFAULT 0',
  },
};
