/*
 * Holds the SQL that builds the tables of the games and changes them step by step. The steps build
 * on each other: step 3 drops the `game_set` of step 1 and makes it anew, and `ludoOnACross` and
 * `escaped` then work on that newer form. JavaScript lists whole-number keys first, in rising
 * order, and then the named ones as written, so a new step belongs at the end under a name. A
 * CREATE TABLE here fails if its table exists, so a step can't run twice on one database.
 */
import type { Tables } from '#server/base/database';

/**
 * `game_set` holds at most one row for a room, as `room_id` is its key. `ludoOnACross` empties
 * only `state`, so the row and its players stay, as before a match starts. `escaped` needs its
 * default because rows may exist already and the column can't be null. `played_with` doesn't
 * cascade from `account` as `game_season` does: where foreign keys are enforced, its rows must go
 * before the account can.
 */
export const gameTables: Tables = {
  area: 'games',
  steps: {
    1: `
    -- The game of a room: who has joined, and how it stands while it runs.
    CREATE TABLE game_set (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      number INTEGER NOT NULL,                 -- grows with each match
      players TEXT NOT NULL,                   -- [{ uid, isReady }], the leader first
      race TEXT,                               -- see race.ts; null until the match starts
      turn_until INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    `,
    2: `
    -- Whom somebody has played with, and where they did so last.
    CREATE TABLE played_with (
      uid INTEGER NOT NULL REFERENCES account,
      other INTEGER NOT NULL REFERENCES account,
      tab_id INTEGER NOT NULL,                 -- the game
      room_id INTEGER NOT NULL,
      played_at INTEGER NOT NULL,
      PRIMARY KEY (uid, other)
    ) STRICT, WITHOUT ROWID;
    `,
    3: `
    -- Matches of several games, each with modes. Those that were running are forgotten.
    DROP TABLE game_set;
    CREATE TABLE game_set (
      room_id INTEGER PRIMARY KEY REFERENCES room ON DELETE CASCADE,
      tab_id INTEGER NOT NULL,                 -- which game it is
      number INTEGER NOT NULL,                 -- grows with each match
      mode TEXT NOT NULL,
      players TEXT NOT NULL,                   -- [{ uid, isReady }], the leader first
      state TEXT                               -- as the game's rules keep it; null until the match starts
    ) STRICT;
    `,
    seasons: `
    -- How people do in a game within a month.
    CREATE TABLE game_season (
      tab_id INTEGER NOT NULL,
      season INTEGER NOT NULL,                 -- the month, counted on from the year 0
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      points INTEGER NOT NULL,
      exp INTEGER NOT NULL,
      matches INTEGER NOT NULL,
      PRIMARY KEY (tab_id, season, uid)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX game_season_points ON game_season (tab_id, season, points);
    `,
    webGames: `
    -- How much luck a room has had with its wheel in a day.
    CREATE TABLE web_game_day (
      room_id INTEGER NOT NULL REFERENCES room ON DELETE CASCADE,
      day INTEGER NOT NULL,
      turns INTEGER NOT NULL,
      wins INTEGER NOT NULL,
      coins INTEGER NOT NULL,
      PRIMARY KEY (room_id, day)
    ) STRICT, WITHOUT ROWID;
    `,
    ludoOnACross: `
    -- Matches that were running on the old board are forgotten.
    UPDATE game_set SET state = NULL WHERE tab_id = 301;
    `,
    escaped: `
    -- Who has left a match that is running, as a list of uids.
    ALTER TABLE game_set ADD COLUMN escaped TEXT NOT NULL DEFAULT '[]';
    `,
  },
};
