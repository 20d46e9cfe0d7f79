/*
 * Describes the SQLite tables of the tournaments as named steps, where later steps alter tables
 * that earlier ones create, so their order matters. Teams and members are what is current: uid is
 * the primary key of champion_member, so a person has one team at a time, and deleting a team
 * takes its member rows along. Matches, lineups, reports and prizes are the memory of what was
 * played. Their team_id has no REFERENCES, so they outlast the team. What a person has played is
 * kept by uid and game_id in champion_played.
 */
import type { Tables } from '#server/base/database';

/**
 * JavaScript lists whole-number keys first and in ascending order, then the others as written, so
 * a new step belongs at the end under a word, not a number. Columns added as NOT NULL carry a
 * default, which SQLite needs for the rows already there. The ranking step fills begins_at from
 * the id: "1-487123" gives 487123 * 3600000 = 1753642800000, and "1-487123-2" gives the same, as
 * CAST stops at the second hyphen. Only proves may be NULL, which keeps "not looked at yet" apart
 * from 0. Partial indexes such as champion_match_open help only queries that repeat their
 * condition.
 */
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
    games: `
    ALTER TABLE champion_team ADD COLUMN state INTEGER NOT NULL DEFAULT 1;    -- how its game stands: TeamGameStatus
    ALTER TABLE champion_team ADD COLUMN result INTEGER NOT NULL DEFAULT 0;   -- how that ended: TeamGameResult
    ALTER TABLE champion_team ADD COLUMN match_id INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE champion_team ADD COLUMN is_reminded INTEGER NOT NULL DEFAULT 0; -- that places are free
    ALTER TABLE champion_team ADD COLUMN ended_at INTEGER NOT NULL DEFAULT 0; -- nobody plays in it any more
    CREATE INDEX champion_team_begins ON champion_team (begins_at);
    CREATE TABLE champion_match (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      game_id TEXT NOT NULL,
      begins_at INTEGER NOT NULL,
      matched_at INTEGER NOT NULL,
      ended_at INTEGER NOT NULL DEFAULT 0,
      winner INTEGER NOT NULL DEFAULT 0        -- the team, or 0 when nobody has won
    ) STRICT;
    CREATE INDEX champion_match_open ON champion_match (begins_at) WHERE ended_at = 0;
    -- Who has played for which team: teams end, and games are remembered
    CREATE TABLE champion_lineup (
      match_id INTEGER NOT NULL REFERENCES champion_match,
      team_id INTEGER NOT NULL,
      uid INTEGER NOT NULL REFERENCES account,
      leads INTEGER NOT NULL,
      PRIMARY KEY (match_id, uid)
    ) STRICT;
    CREATE INDEX champion_lineup_uid ON champion_lineup (uid, match_id);
    -- What the leader of a team says of the result
    CREATE TABLE champion_report (
      match_id INTEGER NOT NULL REFERENCES champion_match,
      team_id INTEGER NOT NULL,
      result INTEGER NOT NULL,
      picture TEXT NOT NULL,
      profile_picture TEXT NOT NULL,
      reported_at INTEGER NOT NULL,
      PRIMARY KEY (match_id, team_id)
    ) STRICT;
    -- Crystals that somebody has won; they are paid when the team ends
    CREATE TABLE champion_prize (
      uid INTEGER NOT NULL REFERENCES account,
      match_id INTEGER NOT NULL REFERENCES champion_match,
      amount INTEGER NOT NULL,
      paid_at INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (uid, match_id)
    ) STRICT;
    ALTER TABLE champion_played ADD COLUMN has_won INTEGER NOT NULL DEFAULT 0; -- against people who have really played
    `,
    weeklyPrizes: `
    -- Weeks whose best players have their prize
    CREATE TABLE champion_week (begins_at INTEGER PRIMARY KEY, paid_at INTEGER NOT NULL) STRICT;
    `,
    applications: `
    CREATE TABLE champion_application (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      team_id INTEGER NOT NULL,                -- which may have ended
      uid INTEGER NOT NULL REFERENCES account,
      leader_uid INTEGER NOT NULL,
      status INTEGER NOT NULL,                 -- ApplyStatus
      applied_at INTEGER NOT NULL,
      message_id INTEGER NOT NULL DEFAULT 0    -- its card in the conversation with the leader
    ) STRICT;
    CREATE INDEX champion_application_team ON champion_application (team_id, status);
    CREATE INDEX champion_application_uid ON champion_application (uid, status);
    CREATE INDEX champion_application_open ON champion_application (applied_at) WHERE status = 1;
    `,
    alone: `
    -- Who has signed up for a game without a team
    CREATE TABLE champion_alone (
      uid INTEGER PRIMARY KEY REFERENCES account,
      game_id TEXT NOT NULL,
      begins_at INTEGER NOT NULL,
      fee INTEGER NOT NULL,                    -- crystals that were paid
      registered_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX champion_alone_game ON champion_alone (game_id);
    `,
    // Points for a victory together with somebody who is new
    newcomers: 'ALTER TABLE champion_played ADD COLUMN extra INTEGER NOT NULL DEFAULT 0',
    welcome: `
    -- Who has got the crystals with which newcomers begin
    CREATE TABLE champion_welcome (uid INTEGER PRIMARY KEY REFERENCES account, at INTEGER NOT NULL) STRICT;
    `,
    // The card in the conversation of both leaders
    matchCard: 'ALTER TABLE champion_match ADD COLUMN message_id INTEGER NOT NULL DEFAULT 0',
    // The team that has won, as the picture of the result shows it; 0 when it tells nothing, none before somebody has looked
    proofs: 'ALTER TABLE champion_report ADD COLUMN proves INTEGER',
    // That teammates can be found now
    aloneReminded: 'ALTER TABLE champion_alone ADD COLUMN is_reminded INTEGER NOT NULL DEFAULT 0',
  },
};
