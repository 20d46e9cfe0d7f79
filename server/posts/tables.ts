import type { Tables } from '#server/database';

export const postTables: Tables = {
  area: 'posts',
  steps: {
    1: `
    CREATE TABLE topic (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      name TEXT NOT NULL UNIQUE,
      icon TEXT NOT NULL DEFAULT 'sparkles',   -- Fluent emoji
      description TEXT NOT NULL DEFAULT ''
    ) STRICT;

    CREATE TABLE post (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      content TEXT NOT NULL,
      attachments BLOB,                        -- PostInfo with the attachments alone
      topic_id INTEGER REFERENCES topic,
      country TEXT NOT NULL DEFAULT '',
      shares INTEGER NOT NULL DEFAULT 0,
      created_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX post_of ON post (uid, id);
    CREATE INDEX post_topic ON post (topic_id, id);

    CREATE TABLE comment (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      post_id INTEGER NOT NULL REFERENCES post ON DELETE CASCADE,
      parent_id INTEGER REFERENCES comment ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      reply_to_uid INTEGER REFERENCES account,
      content TEXT NOT NULL,
      created_at INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX comment_post ON comment (post_id, id);

    CREATE TABLE post_like (
      post_id INTEGER NOT NULL REFERENCES post ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      at INTEGER NOT NULL,
      PRIMARY KEY (post_id, uid)
    ) STRICT, WITHOUT ROWID;
    `,
    2: 'ALTER TABLE post RENAME COLUMN attachments TO carried; -- PostInfo with the attachments and the place',
    answers: 'CREATE INDEX comment_parent ON comment (parent_id)',
    ofPerson: `
    CREATE INDEX comment_of ON comment (uid, post_id);
    CREATE INDEX post_like_of ON post_like (uid, post_id);
    `,
    interactions: `
    -- Who did what with what somebody wrote, see interactions.ts. What it was about may be gone.
    CREATE TABLE interaction (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account, -- who is told of it
      kind INTEGER NOT NULL,                   -- MsgType
      actor INTEGER NOT NULL REFERENCES account,
      post_id INTEGER NOT NULL,
      comment_id INTEGER,
      at INTEGER NOT NULL,
      read INTEGER NOT NULL DEFAULT 0
    ) STRICT;
    CREATE INDEX interaction_of ON interaction (uid, id);
    CREATE INDEX interaction_new ON interaction (uid, kind) WHERE NOT read;
    CREATE INDEX interaction_actor ON interaction (actor);
    CREATE UNIQUE INDEX interaction_like ON interaction (post_id, actor) WHERE kind = 2; -- MsgType.NEW_ATTITUDE
    `,
  },
};
