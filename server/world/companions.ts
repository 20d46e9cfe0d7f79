/*
 * Gives some of the world's people skills that others can hire them for, with past orders and
 * praise to go with them. Each offer that is stored is handed on with its price, so that orders
 * made up for it agree with it. Praise is drawn from the stored orders and therefore has to come
 * after the hiring, which itself reads the games in person_tags and needs these filled first.
 * Fixed seeds make the draws repeatable as long as their order stays the same.
 */
import { DAY_MS } from '#core/clock';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { createRandom, type Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { agencies } from '#server/home/agencies';
import { ROOM_GAMES } from '#server/profile/tagCollections';
import { RANKED_GAME } from '#server/profile/tags';
import { phrasesFor } from '#server/room/praise';
import { games } from './gameCards';
import { people, uidAt } from './people';
import { talkIn } from './talk';

const companyWords = {
  chat: ['I have time, and I like to listen.', 'Tell me how your day was, all of it.', 'Nothing you say goes any further.'],
  lover: ['Good morning and good night, every day.', 'I remember what you like.', 'Let us watch a film together tonight.'],
};

/** Some companions also listen, or keep somebody company. */
function offerCompany({ database }: Service, uid: bigint) {
  // Seeded with the uid, so these draws leave the generator of hireCompanions untouched and depend
  // on nobody else.
  const random = createRandom(Number(uid));
  for (const collection of ['chat', 'lover'] as const) {
    if (!random.chance(0.5)) continue;
    // Prices go from 40 to 110 in steps of 10.
    const [price, introduction] = [40 + 10 * random.below(8), random.pick(companyWords[collection])];
    database.run('INSERT INTO companion_skill (uid, collection, price, introduction, place) VALUES (?, ?, ?, ?, 9)', [
      uid,
      collection,
      price,
      introduction,
    ]);
  }
}

/** Whoever of the world can be hired plays what Vemo has, also in a world that was made before they did. */
export function offerRoomGames({ database }: Service): void {
  // One row for each person, however many games they offer: GROUP BY folds these, and max()
  // settles on one introduction. The price follows from the uid instead of a draw, so a repeated
  // run computes the same: uid 6 gives 30 + 10 * 2 = 50. Who offers nothing but chat or lover gets
  // no row.
  database.run(
    `INSERT OR IGNORE INTO companion_skill (uid, collection, price, introduction, place)
     SELECT uid, ?, 30 + 10 * (uid % 4), max(introduction), -1 FROM companion_skill JOIN world_person USING (uid)
     WHERE collection NOT IN ('chat', 'lover') GROUP BY uid`,
    [ROOM_GAMES],
  );
}

interface Offer {
  uid: bigint;
  collection: string;
  price: number;
}

function offerGame({ database }: Service, random: Random, uid: bigint, collection: string, introduction: string): Offer {
  const price = 60 + 10 * random.below(12);
  const discount = random.chance(0.3) ? 80 : 100;
  const buyN = random.chance(0.4) ? 3 : 0;
  // The second draw happens for RANKED_GAME alone, so changing this condition shifts all later
  // draws of the shared generator.
  const winRank = collection === RANKED_GAME && random.chance(0.5) ? 'rank_epic' : '';
  database.run(
    'INSERT INTO companion_skill (uid, collection, price, discount, introduction, buy_n, win_rank) VALUES (?, ?, ?, ?, ?, ?, ?)',
    [uid, collection, price, discount, introduction, buyN, winRank],
  );
  // This is the price before the discount; rememberOrder stores it with discount 100 and the same
  // total.
  return { uid, collection, price };
}

/** Somebody has played with them some weeks ago, and was content. */
function rememberOrder({ database, now }: Service, random: Random, { uid, collection, price }: Offer) {
  const place = random.below(people.length);
  const customer = uidAt(place);
  // Nobody hires themselves; the order is dropped, so there can be fewer than were drawn.
  if (customer === uid) return;
  const at = now() - (1 + random.below(60)) * DAY_MS;
  const [skill, attitude] = [6 + random.below(5), 7 + random.below(4)];
  const evaluation = random.pick([...talkIn(people[place]![4]).content, '']); // in their own language
  // ?4 serves as price and total, and ?6 as every time from creation to evaluation.
  database.run(
    `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, paid_at,
       accepted_at, served_at, ended_at, score_skill, score_attitude, evaluation, evaluated_at)
     VALUES (?1, ?2, ?3, ?4, 100, 1, ?4, ?5, ?6, ?6, ?6, ?6, ?6, ?7, ?8, ?9, ?6)`,
    [customer, uid, collection, price, OrderState.FINISHED_BY_USER, at, skill, attitude, evaluation],
  );
}

/** Every sixth person can be hired for the games that they play, and some have been. */
export function hireCompanions(service: Service) {
  const { database } = service;
  const random = createRandom(3);
  // Places 1, 7, 13 and so on. They join an agency even if none of their tags is a game.
  for (let place = 1; place < people.length; place += 6) {
    const [uid, introduction] = [uidAt(place), people[place]![5]];
    database.run('INSERT INTO agency_member VALUES (?, ?)', [uid, random.pick(agencies).id]);
    for (const { collection } of database.all<{ collection: string }>('SELECT collection FROM person_tags WHERE uid = ?', [uid])) {
      if (!games.some(({ id }) => id === collection)) continue;
      const offer = offerGame(service, random, uid, collection, introduction);
      // Between 0 and 5 orders for each game.
      for (let orders = random.below(6); orders > 0; orders--) rememberOrder(service, random, offer);
    }
    offerCompany(service, uid);
  }
}

/** Whoever has played with a companion says what was good about it. */
export function praiseCompanions({ database }: Service) {
  const random = createRandom(5);
  // Sorted by id, because the seeded phrases go to the orders in the sequence in which these are
  // read.
  const played = database.all<{ uid: bigint; companion_uid: bigint; collection: string; ended_at: bigint }>(
    'SELECT uid, companion_uid, collection, ended_at FROM companion_order ORDER BY id',
  );
  for (const { uid, companion_uid, collection, ended_at } of played) {
    // Phrases drawn twice count once, so one to three remain.
    const chosen = new Set(Array.from({ length: 3 }, () => random.pick(phrasesFor(collection))));
    database.run('INSERT INTO praise (uid, by_uid, at, phrases, game) VALUES (?, ?, ?, ?, ?)', [
      companion_uid,
      uid,
      ended_at,
      JSON.stringify([...chosen]),
      collection,
    ]);
  }
}
