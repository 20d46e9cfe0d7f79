/*
 * Creates the two tables of the card collection: card_owned with a row for each person and kind of
 * card, and card_day with a single row a person.
 */
import type { Tables } from '#server/base/database';

export const cardTables: Tables = {
  area: 'cards',
  steps: {
    collection: `
    CREATE TABLE card_owned (
      uid INTEGER NOT NULL REFERENCES account,
      card TEXT NOT NULL,                      -- see cards.ts
      amount INTEGER NOT NULL,
      PRIMARY KEY (uid, card)
    ) STRICT, WITHOUT ROWID;
    -- The day on which somebody last drew a card, counted since 1970, and when one of the world's people last gave them one
    CREATE TABLE card_day (uid INTEGER PRIMARY KEY REFERENCES account, drawn INTEGER NOT NULL, given INTEGER NOT NULL) STRICT;
    `,
  },
};
