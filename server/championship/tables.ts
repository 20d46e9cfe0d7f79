import type { Tables } from '#server/database';

export const championshipTables: Tables = {
  area: 'championship',
  steps: {
    1: `
    CREATE TABLE champion_team (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      game_id TEXT NOT NULL,                   -- see schedule.ts
      begins_at INTEGER NOT NULL,
      leader_uid INTEGER NOT NULL REFERENCES account,
      created_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX champion_team_game ON champion_team (game_id);
    CREATE TABLE champion_member (
      uid INTEGER PRIMARY KEY REFERENCES account,
      team_id INTEGER NOT NULL REFERENCES champion_team ON DELETE CASCADE,
      fee INTEGER NOT NULL,                    -- crystals that were paid
      joined_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX champion_member_team ON champion_member (team_id);
    `,
    2: `
    -- Who was in a team when its game began
    CREATE TABLE champion_played (
      uid INTEGER NOT NULL REFERENCES account,
      game_id TEXT NOT NULL,
      PRIMARY KEY (uid, game_id)
    ) STRICT, WITHOUT ROWID;
    `,
    // Where the team meets for its game, once that is near
    meeting: 'ALTER TABLE champion_team ADD COLUMN room_id INTEGER NOT NULL DEFAULT 0',
    ranking: `
    ALTER TABLE champion_played ADD COLUMN begins_at INTEGER NOT NULL DEFAULT 0;
    UPDATE champion_played SET begins_at = CAST(substr(game_id, instr(game_id, '-') + 1) AS INTEGER) * 3600000;
    CREATE INDEX champion_played_when ON champion_played (begins_at);
    `,
  },
};
