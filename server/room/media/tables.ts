/*
 * Sets up the storage for karaoke, shared music and shared films as SQL texts, grouped into named
 * steps under one area. In karaoke, song_wish is the waiting list of a room, stage holds the one
 * turn that is on, and sung_song counts songs per person, whatever the room. The room_music and
 * room_film tables hold one row of playback state per room, while room_song and film_wish hold
 * what may be played there. References to a room or an account are declared with ON DELETE
 * CASCADE, so these rows go when the room or person they point to goes.
 */
import type { Tables } from '#server/base/database';

/**
 * The karaoke step also deletes rows from seat by a look at room.mic_mode, so both tables must be
 * there before it runs. Keys carry most of the rules. With room_id alone as primary key, stage
 * can't hold two singers for a room. The key of song_wish begins with room and joined_at, so a
 * room's wishes lie in the order of joining, and uid tells apart two people who joined at the same
 * moment. A song is in room_song once per room, and AUTOINCREMENT never gives a film_wish id
 * twice, so a later wish has the higher id.
 */
export const mediaTables: Tables = {
  area: 'media',
  steps: {
    karaoke: `
    -- Who wants to sing what. The first is called to the stage, and stays in the list until the song is over.
    CREATE TABLE song_wish (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      song_id INTEGER NOT NULL,
      joined_at INTEGER NOT NULL,
      PRIMARY KEY (room_id, joined_at, uid)
    ) STRICT, WITHOUT ROWID;

    -- Whose turn it is.
    CREATE TABLE stage (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      song_id INTEGER NOT NULL,
      joined_at INTEGER NOT NULL,              -- of the wish
      status INTEGER NOT NULL,                 -- KtvCurrentInfoRespStatus
      since INTEGER NOT NULL,                  -- when they were called, then when the song began
      likes INTEGER NOT NULL DEFAULT 0
    ) STRICT;

    -- Who has to leave the stage because somebody else will sing.
    CREATE TABLE stage_notice (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      uid INTEGER NOT NULL,
      until INTEGER NOT NULL
    ) STRICT;

    CREATE TABLE sung_song (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      song_id INTEGER NOT NULL,
      times INTEGER NOT NULL,
      last_at INTEGER NOT NULL,
      PRIMARY KEY (uid, song_id)
    ) STRICT, WITHOUT ROWID;

    -- In karaoke rooms one sings and all others listen.
    DELETE FROM seat WHERE number > 1 AND room_id IN (SELECT id FROM room WHERE mic_mode = 6);
    `,
    music: `
    -- What a room can play, in its order.
    CREATE TABLE room_song (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      song_id TEXT NOT NULL,
      name TEXT NOT NULL,
      singer TEXT NOT NULL,
      owner_uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE, -- who added it, and has it if it isn't the library's
      kind INTEGER NOT NULL,                   -- MusicSongType
      url TEXT NOT NULL,
      place INTEGER NOT NULL,
      PRIMARY KEY (room_id, song_id)
    ) STRICT, WITHOUT ROWID;

    CREATE TABLE room_music (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      play_mode INTEGER NOT NULL DEFAULT 2,    -- PlayMode
      permission TEXT NOT NULL DEFAULT '[1,2]', -- PlayPermission, as a JSON list
      op_id INTEGER NOT NULL DEFAULT 0,        -- grows with everything that is told
      play_id INTEGER NOT NULL DEFAULT 0,
      song_id TEXT NOT NULL DEFAULT '',        -- that plays, or is paused
      player_uid INTEGER NOT NULL DEFAULT 0,
      status INTEGER NOT NULL DEFAULT 3        -- MusicStatus
    ) STRICT;
    `,
    films: `
    CREATE TABLE room_film (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      video TEXT NOT NULL DEFAULT '',          -- Video, as JSON
      permission TEXT NOT NULL DEFAULT '[1,2]',
      version INTEGER NOT NULL DEFAULT 0,      -- grows with everything that is told
      play_id INTEGER NOT NULL DEFAULT 0,
      status INTEGER NOT NULL DEFAULT 0,       -- PlayStatus
      progress INTEGER NOT NULL DEFAULT 0,     -- in milliseconds, at the moment "at"
      at INTEGER NOT NULL DEFAULT 0,
      operator_uid INTEGER NOT NULL DEFAULT 0, -- who did something last
      player_uid INTEGER NOT NULL DEFAULT 0    -- whom the others follow
    ) STRICT;

    CREATE TABLE film_wish (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      video TEXT NOT NULL,
      adder INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX film_wish_room ON film_wish (room_id, id);
    `,
    filmViewers: `
    CREATE TABLE film_viewer (
      video_id TEXT NOT NULL,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      PRIMARY KEY (video_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
  },
};
