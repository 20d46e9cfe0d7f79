/*
 * Declares the tables around a profile as a list of steps, from the profile row itself to tags,
 * privacy, earnings, wardrobe, medals, visits and album. Later steps build on earlier ones:
 * gameRecord adds a column to person_tags, vipFrozen to earned, inviters to notice_setting and
 * city to profile, so each must come after the step that creates its table. Listing an object's
 * keys in JavaScript gives the integer ones first, ascending, and then the named ones as written;
 * a new step therefore needs a name and belongs at the end.
 */
import type { Tables } from '#server/base/database';

/**
 * Queries elsewhere lean on these keys. The primary key of earned lets countGiven add to an
 * existing row, and that of shown_screenshot gives a piece of content one owner. The key of
 * wardrobe allows a decoration once per person, whether worn or not. Most rows hang on account,
 * but person_tags and privacy hang on profile; the cascades fire when the parent row is deleted,
 * not when it is merely emptied as in forgetPerson. STRICT makes SQLite refuse values that don't
 * fit a column's type. Columns added later as NOT NULL need a default, because rows may already
 * exist.
 */
export const profileTables: Tables = {
  area: 'profile',
  steps: {
    1: `
    -- What others see of a person. Phone, mailbox and password are in the table "account".
    CREATE TABLE profile (
      uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE,
      username TEXT NOT NULL UNIQUE,           -- the number that people tell each other
      nickname TEXT NOT NULL,
      gender INTEGER NOT NULL DEFAULT 0,
      birthday TEXT,                           -- "1999-12-31"
      country TEXT NOT NULL DEFAULT '',
      country_changes INTEGER NOT NULL DEFAULT 0,
      language TEXT NOT NULL DEFAULT '',
      signature TEXT NOT NULL DEFAULT '',
      avatar_key TEXT NOT NULL DEFAULT '',
      avatar_url TEXT NOT NULL DEFAULT '',
      last_online_at INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE INDEX profile_nickname ON profile (nickname COLLATE NOCASE);
    `,
    2: `
    -- What people tell about themselves by choosing among the tags of tagCollections.ts
    CREATE TABLE person_tags (
      uid INTEGER NOT NULL REFERENCES profile ON DELETE CASCADE,
      collection TEXT NOT NULL,
      chosen TEXT NOT NULL,                    -- JSON: {"lane": ["lane_roam"]}
      PRIMARY KEY (uid, collection)
    ) STRICT;
    `,
    3: `
    -- Who may do what to a person: see privacy.ts
    CREATE TABLE privacy (
      uid INTEGER NOT NULL REFERENCES profile ON DELETE CASCADE,
      setting INTEGER NOT NULL,                -- PrivacyTypeTyp
      choice INTEGER NOT NULL,                 -- ChoiceValueVal
      PRIMARY KEY (uid, setting)
    ) STRICT, WITHOUT ROWID;
    `,
    4: `
    -- What people have earned. Their levels follow from it, see standing.ts
    CREATE TABLE earned (
      uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE,
      given INTEGER NOT NULL DEFAULT 0,        -- coins that they gave as gifts
      received INTEGER NOT NULL DEFAULT 0,     -- and that were given to them
      vip INTEGER NOT NULL DEFAULT 0           -- points for coins that they bought
    ) STRICT;

    -- What people have to wear. What it is stands in decorations.ts
    CREATE TABLE wardrobe (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      decoration INTEGER NOT NULL,
      type INTEGER NOT NULL,
      begins_at INTEGER NOT NULL,
      ends_at INTEGER NOT NULL,
      worn INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (uid, decoration)
    ) STRICT, WITHOUT ROWID;
    `,
    5: `
    -- What people say about themselves in their own voice
    CREATE TABLE voice_card (
      uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE,
      object_key TEXT NOT NULL,
      seconds INTEGER NOT NULL
    ) STRICT;
    `,
    6: `
    -- Medals for what somebody has done, see medals.ts
    CREATE TABLE achievement (
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      kind INTEGER NOT NULL,                   -- AchievementMedalType
      level INTEGER NOT NULL,
      at INTEGER NOT NULL,
      PRIMARY KEY (uid, kind, level)
    ) STRICT, WITHOUT ROWID;
    `,
    gameRecord: `
    -- What somebody has reached in a game, as JSON of gameRecords.ts
    ALTER TABLE person_tags ADD COLUMN record TEXT;
    `,
    visits: `
    -- Who has looked at whose profile
    CREATE TABLE visit (
      host INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      visitor INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      at INTEGER NOT NULL,                     -- the last time
      times INTEGER NOT NULL,
      seen INTEGER NOT NULL,                   -- whether the host knows of it
      PRIMARY KEY (host, visitor)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX visit_latest ON visit (host, at);
    CREATE INDEX visit_visitor ON visit (visitor);
    `,
    notices: `
    -- What people don't want to be told of: a PushSetting
    CREATE TABLE notice_setting (
      uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE,
      setting BLOB NOT NULL
    ) STRICT;
    `,
    inviters: `
    -- Whose invitations to play somebody wants to be told of: 0 friends and people they follow, 1 friends alone
    ALTER TABLE notice_setting ADD COLUMN friends_only INTEGER NOT NULL DEFAULT 0;
    `,
    // Whoever runs the service has suspended the rank.
    vipFrozen: 'ALTER TABLE earned ADD COLUMN vip_frozen INTEGER NOT NULL DEFAULT 0',
    shownScreenshots: `
    -- Whose screenshots of a game have been read: nobody else's strength is proven by them
    CREATE TABLE shown_screenshot (
      content TEXT PRIMARY KEY,                -- a hash of the file, or the figures on it
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX shown_screenshot_uid ON shown_screenshot (uid);
    `,
    album: `
    -- Photos on profiles; those of a game that somebody tells about have its collection
    CREATE TABLE album_photo (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      collection TEXT NOT NULL,
      picture TEXT NOT NULL,                   -- key of an uploaded file, or the address of a drawn picture
      at INTEGER NOT NULL,
      UNIQUE (uid, collection, picture)
    ) STRICT;
    `,
    // Where somebody is, for all to see: the city, and nothing closer.
    city: "ALTER TABLE profile ADD COLUMN city TEXT NOT NULL DEFAULT ''",
    premium: `
    -- Who belongs to the aristocracy, see premium.ts
    CREATE TABLE premium (
      uid INTEGER PRIMARY KEY REFERENCES account ON DELETE CASCADE,
      level INTEGER NOT NULL,
      ends_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX premium_end ON premium (ends_at);
    `,
  },
};
