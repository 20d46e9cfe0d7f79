/*
 * Holds the tables behind groups: the groups themselves, their members, announcements,
 * applications, invitations, check-ins and shared links. Everything hangs on chat_group, and the
 * other tables lose their rows with it through ON DELETE CASCADE. Leaving a group deletes nothing;
 * it sets gone in group_member, so a query for present members has to say NOT gone. The version in
 * chat_group is one count across all groups, not one for each: if the highest is 41, the next
 * group created gets 42. Flags, enums and times are all INTEGER, and STRICT refuses values of
 * another type.
 */
import type { Tables } from '#server/base/database';

/**
 * Step 1 makes the tables that all others alter, index or refer to, so it has to come first.
 * JavaScript lists number-like keys in rising order before named ones, which follow as written.
 * SQLite accepts an added NOT NULL column only with a default other than NULL, hence each DEFAULT
 * 0; showNewPictures relies on that 0 by looking from 1 upwards. The key (group_id, uid) of
 * group_member allows one row per person and group, and letIn needs it to revive who comes back.
 * Applications have no such key, so one person can have several rows there.
 */
export const groupTables: Tables = {
  area: 'groups',
  steps: {
    1: `
    CREATE TABLE chat_group (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      display_id INTEGER NOT NULL UNIQUE,      -- the number that people tell each other
      owner INTEGER NOT NULL REFERENCES account,
      name TEXT NOT NULL,
      introduction TEXT NOT NULL DEFAULT '',
      avatar_key TEXT NOT NULL DEFAULT '',
      attribute INTEGER NOT NULL DEFAULT 1,    -- GroupAttribute
      validation INTEGER NOT NULL DEFAULT 2,   -- ValidationSetting
      auto_validation BLOB,                    -- AutoValidationSetting
      remove_member INTEGER NOT NULL DEFAULT 2,-- RemoveMemberSetting
      source_type INTEGER NOT NULL DEFAULT 0,  -- GroupSourceType
      source_id INTEGER NOT NULL DEFAULT 0,
      tag_ids TEXT NOT NULL DEFAULT '[]',
      labels TEXT NOT NULL DEFAULT '[]',
      place_id INTEGER NOT NULL DEFAULT 0,
      place_mark BLOB,                         -- PlaceMark
      muted INTEGER NOT NULL DEFAULT 0,        -- only who looks after the group may write
      ended INTEGER NOT NULL DEFAULT 0,
      version INTEGER NOT NULL,                -- rises over all groups with each change that members see
      created_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX chat_group_version ON chat_group (version);

    -- Who has left stays, so that their other devices hear of it.
    CREATE TABLE group_member (
      group_id INTEGER NOT NULL REFERENCES chat_group ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      role INTEGER NOT NULL DEFAULT 0,         -- MemberRole
      joined_at INTEGER NOT NULL,
      muted INTEGER NOT NULL DEFAULT 0,
      notification INTEGER NOT NULL DEFAULT 0, -- GroupNotificationSetting
      gone INTEGER NOT NULL DEFAULT 0,
      PRIMARY KEY (group_id, uid)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX group_member_of ON group_member (uid);

    CREATE TABLE group_announcement (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      group_id INTEGER NOT NULL REFERENCES chat_group ON DELETE CASCADE,
      text TEXT NOT NULL,
      editor INTEGER NOT NULL REFERENCES account,
      created_at INTEGER NOT NULL,
      updated_at INTEGER NOT NULL
    ) STRICT;

    CREATE TABLE group_application (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      group_id INTEGER NOT NULL REFERENCES chat_group ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      reason TEXT NOT NULL,
      applied_at INTEGER NOT NULL,
      status INTEGER NOT NULL DEFAULT 1        -- GroupAuditStatus
    ) STRICT;
    CREATE INDEX group_application_of ON group_application (group_id, status);

    -- Who was asked in, by whom. It opens private groups, and groups that check who comes.
    CREATE TABLE group_invitation (
      group_id INTEGER NOT NULL REFERENCES chat_group ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      inviter INTEGER NOT NULL REFERENCES account,
      PRIMARY KEY (group_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
    // When somebody was put out; they can't come back for some days.
    2: 'ALTER TABLE group_member ADD COLUMN removed_at INTEGER NOT NULL DEFAULT 0',
    // Nobody is in more than one family.
    3: 'ALTER TABLE chat_group ADD COLUMN family INTEGER NOT NULL DEFAULT 0',
    checkIns: `
    -- Who of a family was there on a day, counted since 1970, in the order in which they said so
    CREATE TABLE group_check_in (
      group_id INTEGER NOT NULL REFERENCES chat_group ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      day INTEGER NOT NULL,
      place INTEGER NOT NULL,
      PRIMARY KEY (group_id, day, uid)
    ) STRICT, WITHOUT ROWID;
    `,
    announcements: 'CREATE INDEX group_announcement_of ON group_announcement (group_id)',
    links: `
    -- The links to private groups that members have shared. Nobody can guess a code.
    CREATE TABLE group_link (
      group_id INTEGER NOT NULL REFERENCES chat_group ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account ON DELETE CASCADE,
      code INTEGER NOT NULL,
      PRIMARY KEY (group_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
    // When the group got a new picture that still has to be looked at; 0 for none
    newPictures: 'ALTER TABLE chat_group ADD COLUMN new_picture_at INTEGER NOT NULL DEFAULT 0',
  },
};
