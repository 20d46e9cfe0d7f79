import type { Tables } from '#server/database';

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
  },
};
