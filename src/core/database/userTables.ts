/*
 * Describes one user's SQLite database as data: `worker.ts` hands `userTables` to `createEngine`,
 * and nothing here runs by itself. `tables` and `indexes` give the whole layout, while `steps`
 * gives single changes to it, each made through the `run` it receives. Both must tell the same
 * story: `other_type` is added in step 3 and also stands in the CREATE texts of `messages` and
 * `local_messages`. A new column therefore needs both a step and an edit of its table's text.
 */
import { addColumn, type Schema } from './migrations';

/**
 * Used in `tables` and in step 1. IF NOT EXISTS lets it run again without harm, but it also means
 * that editing this text changes no table that already exists. `age` is NOT NULL without a
 * default, so an insert has to give it.
 */
const contacts =
  'CREATE TABLE IF NOT EXISTS `my_contacts` (`uid` INTEGER NOT NULL, `username` TEXT, `nickname` TEXT, `avatar_key` TEXT, `age` INTEGER NOT NULL, `signature` TEXT, `gender` INTEGER, `create_ts` INTEGER, `relation_type` INTEGER, PRIMARY KEY (`uid`))';
const groupContacts = 'CREATE TABLE IF NOT EXISTS `my_group_contacts` (`group_id` TEXT, `buffer` BLOB, PRIMARY KEY (`group_id`))';
/**
 * The hash alone is the key: the same hash under another path is the same row, not a second one.
 */
const localMusic =
  'CREATE TABLE IF NOT EXISTS `channel_local_music` (`music_hash` TEXT, `music_singer` TEXT, `music_name` TEXT, `music_path` TEXT, `music_is_need_sync` INTEGER, PRIMARY KEY (`music_hash`))';
/**
 * The key is the time alone, so two notifications of the same millisecond can't both have a row.
 */
const notificationBox =
  'CREATE TABLE IF NOT EXISTS `notification_box` (`time_millis` INTEGER, `package_name` TEXT, `title` TEXT, `content` TEXT, `logo_path` TEXT, PRIMARY KEY (`time_millis`))';
/** What was deleted is asked for at each start. */
const deletions = 'CREATE INDEX IF NOT EXISTS messages_deletions ON messages (type) WHERE type = 12';

/** What each signed-in user has on this device: conversations, contacts, own songs, held-back notifications. */
export const userTables: Schema = {
  tables: [
    'CREATE TABLE IF NOT EXISTS `messages` (`server_time` INTEGER, `has_read` INTEGER, `reverse_1` TEXT, `reverse_2` TEXT, `reverse_3` TEXT, `reverse_4` TEXT, `session_id` TEXT, `seq_id` INTEGER, `server_id` INTEGER, `client_id` INTEGER, `sender_id` INTEGER, `sender_name` TEXT, `sender_type` INTEGER, `receiver_id` INTEGER, `receiver_name` TEXT, `receiver_type` INTEGER, `content` TEXT, `type` INTEGER, `payload_data` BLOB, `client_time` INTEGER, `status` INTEGER, `other_type` INTEGER, `unsupported_ver_payload_data` BLOB, PRIMARY KEY (`session_id`, `seq_id`))',
    'CREATE TABLE IF NOT EXISTS `local_messages` (`session_id` TEXT, `seq_id` INTEGER, `server_id` INTEGER, `client_id` INTEGER, `sender_id` INTEGER, `sender_name` TEXT, `sender_type` INTEGER, `receiver_id` INTEGER, `receiver_name` TEXT, `receiver_type` INTEGER, `content` TEXT, `type` INTEGER, `payload_data` BLOB, `client_time` INTEGER, `status` INTEGER, `other_type` INTEGER, `unsupported_ver_payload_data` BLOB, PRIMARY KEY (`session_id`, `seq_id`, `client_id`))',
    'CREATE TABLE IF NOT EXISTS `chat_info` (`session_id` TEXT, `title` TEXT, `server_msg_id` INTEGER, `payload` BLOB, `remind_payload` BLOB, `status` INTEGER, `sender_uid` INTEGER, `sender_name` TEXT, `msg_time` INTEGER, `operate_time` INTEGER, `chatting_type` INTEGER, `unread_count` INTEGER, `at_unread_count` INTEGER, `msg_count` INTEGER, `mode` INTEGER, `draft` TEXT, `reverse_str_1` TEXT, `reverse_str_2` TEXT, `reverse_str_3` TEXT, `reverse_int_1` INTEGER, `reverse_int_2` INTEGER, `reverse_int_3` INTEGER, `reverse_blob_1` BLOB, `notify_type` INTEGER, `gift_msg_server_msg_id` INTEGER, `last_read_msg_id` INTEGER, PRIMARY KEY (`session_id`))',
    contacts,
    groupContacts,
    localMusic,
    notificationBox,
  ],
  indexes: [
    'CREATE INDEX IF NOT EXISTS messages_in_order ON messages (session_id, server_id)',
    deletions,
    'CREATE INDEX IF NOT EXISTS messages_unread ON messages (session_id, server_id) WHERE has_read = 0',
  ],
  steps: {
    1: (run) => run({ sql: contacts }),
    2: (run) => run({ sql: groupContacts }),
    // A default of 0 is what rows from before the step show in the new column. `at_unread_count`
    // has none, so older conversations hold null there.
    3: (run) => {
      addColumn(run, 'messages', 'other_type', 'INTEGER DEFAULT 0');
      addColumn(run, 'local_messages', 'other_type', 'INTEGER DEFAULT 0');
      addColumn(run, 'chat_info', 'at_unread_count', 'INTEGER');
    },
    4: (run) => run({ sql: localMusic }),
    5: (run) => run({ sql: notificationBox }),
    // Touches every row, also those where `has_read` is null. Unlike the CREATE steps it is not
    // harmless to repeat: it would mark messages as read that came in since.
    6: (run) => run({ sql: 'UPDATE messages SET has_read = 1' }),
    7: (run) => {
      addColumn(run, 'messages', 'unsupported_ver_payload_data', 'BLOB');
      addColumn(run, 'local_messages', 'unsupported_ver_payload_data', 'BLOB');
    },
    8: (run) => addColumn(run, 'chat_info', 'notify_type', 'INTEGER DEFAULT 0'),
    9: (run) => {
      addColumn(run, 'chat_info', 'gift_msg_server_msg_id', 'INTEGER DEFAULT 0');
      addColumn(run, 'chat_info', 'last_read_msg_id', 'INTEGER DEFAULT 0');
    },
    // A name instead of a number: JavaScript lists whole-number keys first, in rising order, so
    // this one comes after 9 wherever the steps are enumerated.
    deletions: (run) => run({ sql: deletions }),
  },
};
