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
  },
};
