import type { Tables } from '#server/base/database';

/** Keeps an index of a text, in which any three letters of it are found. */
const indexOf = (index: string, table: string, id: string, column: string) => `
    CREATE VIRTUAL TABLE ${index} USING fts5 (${column}, content = '${table}', content_rowid = '${id}', tokenize = 'trigram');
    INSERT INTO ${index} (${index}) VALUES ('rebuild');
    CREATE TRIGGER ${index}_new AFTER INSERT ON ${table} BEGIN
      INSERT INTO ${index} (rowid, ${column}) VALUES (new.${id}, new.${column});
    END;
    CREATE TRIGGER ${index}_gone AFTER DELETE ON ${table} BEGIN
      INSERT INTO ${index} (${index}, rowid, ${column}) VALUES ('delete', old.${id}, old.${column});
    END;
    CREATE TRIGGER ${index}_changed AFTER UPDATE OF ${column} ON ${table} BEGIN
      INSERT INTO ${index} (${index}, rowid, ${column}) VALUES ('delete', old.${id}, old.${column});
      INSERT INTO ${index} (rowid, ${column}) VALUES (new.${id}, new.${column});
    END;
    -- Shorter words are looked for in the shortest texts first.
    CREATE INDEX ${index}_length ON ${table} (length(${column}));`;

export const searchTables: Tables = {
  area: 'search',
  steps: {
    words: indexOf('person_words', 'profile', 'uid', 'nickname') + indexOf('post_words', 'post', 'id', 'content'),
    // The text that is stored has people's names in a form that nobody can read.
    readableWords: `
    DROP TRIGGER post_words_new;
    DROP TRIGGER post_words_gone;
    DROP TRIGGER post_words_changed;
    DROP INDEX post_words_length;
    DROP TABLE post_words;
    ${indexOf('post_words', 'post', 'id', 'words')}`,
  },
};
