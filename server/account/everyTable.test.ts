/*
 * Reads the schema from a running service, picks the columns that seem to hold a person, and
 * writes somebody new into each in turn. That person is then forgotten, and every column that
 * still has their number is compared with the exceptions in `stays`. Tables are found in the
 * database itself, so a new one is tested without being named here. All rows go into one shared
 * database and pile up, which is why made-up values must not repeat.
 */
import { expect, test } from 'vitest';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/base/service';
import { useService } from '#server/testing';
import { createPerson } from './accounts';

interface Column {
  table: string;
  name: string;
  type: string;
  /**
   * Whether `add` has to supply a value because the database would not fill in a usable one by
   * itself.
   */
  isNeeded: boolean;
  /** The table whose rows it names, if it says so */
  of?: string;
}

/** Numbers that are no people. A new column with another name holds somebody, until its name stands here. */
const noPeople = new Set(
  `
  agency amount amount_left answered at attribute auto_invite auto_lock backstage buy_n bytes call_price charm_since choice
  client_time close_to_talk code coins condition count count_left country_changes counts_charm day decoration deleted discount
  done drawn ended ending event_number exp extra family fan_group fee finished friends_only gender given gone ground heard
  heard_later highest_price hour id kind known_until label leads level likes matches mic_mode minutes muted notification number
  paid_minutes paid_until people percent pk_stars place platform play_mode points posts price progress prohibition_of_figure
  promised proves purchases read received receiver_kind refund remove_member result revision role said said_later sat satisfaction
  score score_attitude score_skill season seat_version seconds seen sender_kind sequence setting shares shows_fan_group since slot
  source_type space_mode state status streak takes_orders time times together together_since total turns type until up_to validation version vip
  vip_frozen voice_seconds waits_since week winner wins worn wrong_tries`.match(/\w+/g) ?? [],
);

/** What still names somebody who has deleted their account, by the reason for it. All the rest goes in the "forgetPerson" of its area. */
const stays: Readonly<Record<string, string>> = {
  'payments are kept for the books': 'payment.from_uid payment.to_uid pay_order.uid',
  'the other side had a part in it': `call.caller call.callee call.payer companion_order.uid companion_order.companion_uid
    gift_record.sender gift_record.receiver praise.by_uid room_pk.started_by room_pk_gift.sender room_pk_gift.receiver champion_team.leader_uid`,
  'a room or group goes on with it': `room_box.best_uid room_box.trigger_uid room_day.uid room_song.owner_uid room_visit.muted_by
    room_film.operator_uid room_film.player_uid room_music.player_uid group_announcement.editor chat_group.owner`,
  'the devices of others have to hear that it ended': 'follow.uid follow.target group_member.uid',
  'whoever runs the service reads it': 'feedback.uid',
  'it ends by itself within seconds': 'room.ground_uid song_wish.uid stage.uid upload.uid',
  'it is counted again when their posts go': 'topic_person.uid',
  'the people of the world stay': 'world_person.uid',
};

function columnsOf({ database }: Service): Column[] {
  // Views and virtual tables are left out by the type, and SQLite's own bookkeeping tables by
  // their name.
  const tables = database.all<{ name: string }>(
    "SELECT name FROM pragma_table_list WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite_%'",
  );
  return tables.flatMap(({ name: table }) => {
    const keys = database.all<{ from: string; table: string }>(`PRAGMA foreign_key_list(${table})`);
    // The numbers arrive as bigint, so `0n` counts as false. Key columns are needed even when they
    // may be null by declaration: `add` hands on the `id` of a row it made and could not know one
    // that SQLite chose. A `room_id` counts as naming a room even where no foreign key says so.
    return database
      .all<{ name: string; type: string; notnull: bigint; dflt_value: string | null; pk: bigint }>(`PRAGMA table_info(${table})`)
      .map(({ name, type, notnull, dflt_value, pk }) => ({
        table,
        name,
        type,
        isNeeded: Boolean((notnull && dflt_value === null) || pk),
        of: keys.find(({ from }) => from === name)?.table ?? (name === 'room_id' ? 'room' : undefined),
      }));
  });
}

const service = await useService();
const columns = columnsOf(service);
const isAccount = (table?: string) => table === 'account' || table === 'profile';
/**
 * A declared reference decides alone. Without one, an INTEGER column counts as a person unless its
 * name is listed or shaped like a time, ID, duration or flag: `created_at` is passed over,
 * `muted_by` would be taken.
 */
const isPerson = ({ name, type, of }: Column) =>
  of ? isAccount(of) : type === 'INTEGER' && !noPeople.has(name) && !/(_at|_id|_ms)$|^(is|has)_/.test(name);

/** What can't be made up */
const given: Readonly<Record<string, string | bigint>> = { game_id: '1-1', kind: BigInt(PeerType.USER) };
/**
 * Made before Ben and Eva, so her number is lower than theirs. With Ben in the second place of a
 * pair she fills `one`; with Ben in `one`, a later Eva comes second.
 */
const ana = createPerson(service, { nickname: 'Ana' });
/**
 * Raised before each use, so the first made-up value is 1000000001 and no two are alike, even in
 * unique columns.
 */
let last = 1_000_000_000n;

/** Adds a row with these values; whatever else it needs is made up, with the rows that it names. */
function add(table: string, values: Readonly<Record<string, bigint>> = {}): Readonly<Record<string, string | bigint | Uint8Array>> {
  const row: Record<string, string | bigint | Uint8Array> = { ...values };
  for (const { table: at, name, type, isNeeded, of } of columns) {
    // The caller's values are kept, and optional columns are left to the database. A reference to
    // another table first adds a row there, with whatever that one needs in turn.
    if (at !== table || name in row || !isNeeded) continue;
    // Of two people who share a row, the one with the lower number stands first.
    if (isAccount(of)) row[name] = name === 'one' ? ana : createPerson(service, { nickname: 'Eva' });
    else if (of) row[name] = add(of).id!;
    else row[name] = given[name] ?? (type === 'INTEGER' ? ++last : type === 'BLOB' ? new Uint8Array() : `${++last}`);
  }
  // Keys and values of one object come in the same order, so each `?` meets its column.
  const names = Object.keys(row);
  service.database.run(`INSERT INTO ${table} (${names}) VALUES (${names.map(() => '?')})`, Object.values(row));
  return row;
}

test('whoever deletes their account is in no table any more, but where it is written why', () => {
  const found: string[] = [];
  for (const column of columns.filter(isPerson)) {
    const { table, name } = column;
    if (isAccount(table)) continue;
    // Somebody new for each column: a person can be forgotten once, and a leftover then points to
    // this column alone.
    const uid = createPerson(service, { nickname: 'Ben' });
    const { room_id } = add(table, { [name]: uid });
    // `room_id` is undefined unless the row needed a room. Where there is one, Ben is also present
    // in it; `presence` itself already has that row.
    if (typeof room_id === 'bigint' && table !== 'presence') add('presence', { uid, room_id });
    service.forgetPerson(uid);
    if (service.database.get(`SELECT 1 FROM ${table} WHERE ${name} = ?`, [uid])) found.push(`${table}.${name}`);
  }
  // Fails both ways: for a leftover that is not listed, and for a listed place that no longer
  // keeps the number.
  expect(found.sort()).toEqual(
    Object.values(stays)
      .flatMap((places) => places.split(/\s+/))
      .sort(),
  );
});
