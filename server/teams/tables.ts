/*
 * Keeps the team cards, the players each person was shown on a day, and the cards each person has
 * seen. A person has one card for each game, so posting again must update the row. Each card also
 * has a post that carries its comments, and deleting this post removes the card through the
 * trigger.
 */
import type { Tables } from '#server/base/database';

/**
 * JavaScript lists the number keys first and the named ones after them as written, so seenBy
 * follows wantedSeen, whose table it indexes.
 */
export const teamTables: Tables = {
  area: 'teams',
  steps: {
    1: `
    -- Who looks for people to play with: one card for each game of a person.
    CREATE TABLE wanted_post (
      id INTEGER PRIMARY KEY AUTOINCREMENT,
      uid INTEGER NOT NULL REFERENCES account,
      collection TEXT NOT NULL,
      content TEXT NOT NULL,
      attachments BLOB,
      updated_at INTEGER NOT NULL,
      UNIQUE (uid, collection)
    ) STRICT;
    CREATE INDEX wanted_post_game ON wanted_post (collection, updated_at);

    -- Whom somebody was shown among the players of the day
    CREATE TABLE player_shown (
      uid INTEGER NOT NULL REFERENCES account,
      day INTEGER NOT NULL,                    -- days since 1970
      player INTEGER NOT NULL REFERENCES account,
      PRIMARY KEY (uid, day, player)
    ) STRICT, WITHOUT ROWID;
    `,
    2: 'ALTER TABLE wanted_post ADD COLUMN topic_id INTEGER REFERENCES topic',
    wantedSeen: `
    -- Which cards somebody has had on the screen
    CREATE TABLE wanted_seen (
      uid INTEGER NOT NULL REFERENCES account,
      post INTEGER NOT NULL REFERENCES wanted_post ON DELETE CASCADE,
      PRIMARY KEY (uid, post)
    ) STRICT, WITHOUT ROWID;
    `,
    seenBy: 'CREATE INDEX wanted_seen_post ON wanted_seen (post)',
    answered: `
    INSERT INTO post (uid, content, created_at, card_id) SELECT uid, content, updated_at, id FROM wanted_post;
    CREATE TRIGGER card_withdrawn AFTER DELETE ON post WHEN old.card_id NOT NULL BEGIN
      DELETE FROM wanted_post WHERE id = old.card_id;
    END;
    `,
  },
};
