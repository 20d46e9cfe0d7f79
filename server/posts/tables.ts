/*
 * Describes the tables for posts as a series of named SQL steps. Everything hangs on `post`:
 * comments, likes and shares are deleted along with it, whereas `interaction` has no such
 * reference and can outlive it. The numbers for topics are kept by triggers, so code that writes
 * or deletes posts, likes and comments must not adjust them itself. `topic_post` holds the likes
 * of each post in a topic, `topic_person` how many likes and comments somebody has left there, and
 * `topic` the totals of both.
 */
import type { Tables } from '#server/base/database';

/**
 * Each step builds on those before it, so their order matters: `counted` fills its tables from
 * existing rows before it creates the triggers, and `labels` reads `by_itself` before dropping it.
 * Somebody enters `topic_person` with 0 times, which raises `people`, and is then set to 1. With a
 * like and a comment they stand at 2; taking back the like leaves 1, and losing the comment leaves
 * 0, upon which `topic_left` removes the row and lowers `people`. The unique index on likes uses 0
 * for a missing comment id, because SQLite treats nulls as different from each other.
 */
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
    counted: `
    -- Counted as it happens, for the lists of topics: to count for each reader would take longer with each like.
    ALTER TABLE topic ADD COLUMN posts INTEGER NOT NULL DEFAULT 0;
    ALTER TABLE topic ADD COLUMN people INTEGER NOT NULL DEFAULT 0; -- who liked or commented
    CREATE TABLE topic_post (
      post_id INTEGER PRIMARY KEY,
      topic_id INTEGER NOT NULL REFERENCES topic,
      likes INTEGER NOT NULL
    ) STRICT;
    CREATE INDEX topic_post_best ON topic_post (topic_id, likes, post_id);
    CREATE TABLE topic_person (
      topic_id INTEGER NOT NULL REFERENCES topic,
      uid INTEGER NOT NULL,
      times INTEGER NOT NULL,
      PRIMARY KEY (topic_id, uid)
    ) STRICT, WITHOUT ROWID;

    INSERT INTO topic_post SELECT id, topic_id, (SELECT count(*) FROM post_like WHERE post_id = post.id) FROM post WHERE topic_id NOT NULL;
    INSERT INTO topic_person SELECT topic_id, uid, count(*) FROM topic_post
      JOIN (SELECT post_id, uid FROM post_like UNION ALL SELECT post_id, uid FROM comment) USING (post_id) GROUP BY topic_id, uid;
    UPDATE topic SET posts = (SELECT count(*) FROM topic_post WHERE topic_id = id), people = (SELECT count(*) FROM topic_person WHERE topic_id = id);

    CREATE TRIGGER topic_written AFTER INSERT ON post WHEN new.topic_id NOT NULL BEGIN
      INSERT INTO topic_post VALUES (new.id, new.topic_id, 0);
      UPDATE topic SET posts = posts + 1 WHERE id = new.topic_id;
    END;
    -- Its likes and comments go first, while it is known to what topic they belong.
    CREATE TRIGGER topic_deleted BEFORE DELETE ON post WHEN old.topic_id NOT NULL BEGIN
      DELETE FROM post_like WHERE post_id = old.id;
      DELETE FROM comment WHERE post_id = old.id;
      DELETE FROM topic_post WHERE post_id = old.id;
      UPDATE topic SET posts = posts - 1 WHERE id = old.topic_id;
    END;
    CREATE TRIGGER topic_liked AFTER INSERT ON post_like BEGIN
      UPDATE topic_post SET likes = likes + 1 WHERE post_id = new.post_id;
      INSERT OR IGNORE INTO topic_person SELECT topic_id, new.uid, 0 FROM topic_post WHERE post_id = new.post_id;
      UPDATE topic_person SET times = times + 1 WHERE uid = new.uid AND topic_id = (SELECT topic_id FROM topic_post WHERE post_id = new.post_id);
    END;
    CREATE TRIGGER topic_unliked AFTER DELETE ON post_like BEGIN
      UPDATE topic_post SET likes = likes - 1 WHERE post_id = old.post_id;
      UPDATE topic_person SET times = times - 1 WHERE uid = old.uid AND topic_id = (SELECT topic_id FROM topic_post WHERE post_id = old.post_id);
    END;
    CREATE TRIGGER topic_commented AFTER INSERT ON comment BEGIN
      INSERT OR IGNORE INTO topic_person SELECT topic_id, new.uid, 0 FROM topic_post WHERE post_id = new.post_id;
      UPDATE topic_person SET times = times + 1 WHERE uid = new.uid AND topic_id = (SELECT topic_id FROM topic_post WHERE post_id = new.post_id);
    END;
    CREATE TRIGGER topic_uncommented AFTER DELETE ON comment BEGIN
      UPDATE topic_person SET times = times - 1 WHERE uid = old.uid AND topic_id = (SELECT topic_id FROM topic_post WHERE post_id = old.post_id);
    END;
    CREATE TRIGGER topic_joined AFTER INSERT ON topic_person BEGIN
      UPDATE topic SET people = people + 1 WHERE id = new.topic_id;
    END;
    CREATE TRIGGER topic_left AFTER UPDATE ON topic_person WHEN new.times = 0 BEGIN
      DELETE FROM topic_person WHERE topic_id = old.topic_id AND uid = old.uid;
      UPDATE topic SET people = people - 1 WHERE id = old.topic_id;
    END;
    `,
    // The app makes somebody's first post from their game card.
    byItself: 'ALTER TABLE post ADD COLUMN by_itself INTEGER NOT NULL DEFAULT 0',
    teamCard: `
    -- The team card under whose page people answer: it stands on the team wall and in no list of posts.
    ALTER TABLE post ADD COLUMN card_id INTEGER;
    CREATE UNIQUE INDEX post_card ON post (card_id) WHERE card_id NOT NULL;
    `,
    commentLikes: `
    CREATE TABLE comment_like (
      comment_id INTEGER NOT NULL REFERENCES comment ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      at INTEGER NOT NULL,
      PRIMARY KEY (comment_id, uid)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX comment_like_of ON comment_like (uid);
    DROP INDEX interaction_like;
    CREATE UNIQUE INDEX interaction_liked ON interaction (post_id, actor, coalesce(comment_id, 0)) WHERE kind = 2; -- MsgType.NEW_ATTITUDE
    `,
    sharers: `
    -- Who has passed a post on: each counts once
    CREATE TABLE post_share (
      post_id INTEGER NOT NULL REFERENCES post ON DELETE CASCADE,
      uid INTEGER NOT NULL REFERENCES account,
      PRIMARY KEY (post_id, uid)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX post_share_of ON post_share (uid);
    `,
    interest: `
    -- How often somebody had to do with what another writes, see trend.ts
    CREATE TABLE post_interest (
      uid INTEGER NOT NULL REFERENCES account,
      writer INTEGER NOT NULL REFERENCES account,
      times INTEGER NOT NULL,
      PRIMARY KEY (uid, writer)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX post_interest_writer ON post_interest (writer);
    `,
    words: `
    -- A post as it is read, with people's names in it: what a search looks through
    ALTER TABLE post ADD COLUMN words TEXT;
    UPDATE post SET words = content WHERE content NOT LIKE '%$%@%$%';
    `,
    labels: `
    ALTER TABLE post ADD COLUMN label INTEGER NOT NULL DEFAULT 0; -- PostLabel
    UPDATE post SET label = 2 WHERE by_itself; -- PostLabel.POST_LABEL_REGISTER
    ALTER TABLE post DROP COLUMN by_itself;
    `,
    groupInvitations: 'ALTER TABLE interaction ADD COLUMN group_id INTEGER; -- into which somebody was invited: no post is 0',
  },
};
