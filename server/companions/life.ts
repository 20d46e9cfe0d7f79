/*
 * Plays the companions that are listed in world_person, who have no client of their own to answer
 * with. answerOrders makes one round over orders, refunds and quick orders; waitForCustomers fills
 * the seats of order rooms. What is due is read from the database at each call and no state is
 * kept here, so both do their work bit by bit over repeated calls.
 */
import { MicMode } from '#proto/core/enums_pb';
import { OrderState, RefundState } from '#proto/gameaccompany/order_pb';
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { ROOM_GAMES } from '#server/profile/tagCollections';
import { enterRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import { roomOf } from '#server/room/rooms';
import { sitDown } from '#server/world/world';
import { attendOrders, callCustomer } from './attending';
import { accept, type OrderRow } from './orders';
import { offer, openQuickOrders } from './quickOrders';
import { genderWanted, type QuickOrderRow } from './quickWishes';
import { settleRefund } from './refunds';

/**
 * An order, a refund request or a quick order has to be this old before it is answered, so the
 * answer comes with the first round after five seconds.
 */
const THINK_MS = 5000;

/** Takes an order, and says so. */
function begin(service: Service, order: OrderRow): void {
  accept(service, order);
  callCustomer(service, order);
}

/** They accept what is paid. */
function takeOrders(service: Service): void {
  const { database, now } = service;
  // The join leaves out orders whose companion isn't in world_person; those wait for the
  // companion's own call.
  const waiting = database.all<OrderRow>(
    'SELECT companion_order.* FROM companion_order JOIN world_person ON world_person.uid = companion_uid WHERE state = ? AND paid_at < ?',
    [OrderState.NEED_ACCEPT, now() - THINK_MS],
  );
  each(service, waiting, (order) => begin(service, order));
}

/** Whoever isn't content with one of the world's people has their coins back. */
function giveCoinsBack(service: Service): void {
  const { database, now } = service;
  const asked = database.all<OrderRow>(
    'SELECT companion_order.* FROM companion_order JOIN world_person ON world_person.uid = companion_uid WHERE refund = ? AND refund_asked_at < ?',
    [RefundState.PENDING, now() - THINK_MS],
  );
  // Granted without asking whether they can have played, unlike when a companion refuses a refund
  // through the cancel call.
  each(service, asked, (order) => settleRefund(service, order, true));
}

const MOST_OFFERS = 3;

/** For who wants to play at once some are free for what they can play here, first those who speak their language. */
function offerThemselves(service: Service): void {
  const { database, now } = service;
  const isThoughtOver = ({ created_at }: QuickOrderRow) => Number(created_at) <= now() - THINK_MS;
  each(service, openQuickOrders(service).filter(isThoughtOver), function offerOne(order) {
    // Picks at most one person for each order and round, so three offers take several rounds. The
    // cap counts the offers of everybody. Nobody offers twice, and a customer who is in
    // world_person gets none. A wanted gender of 0 means no preference. The comparison of
    // languages is 0 when they are equal, which sorts first; random() decides among equals.
    const free = database.get<{ uid: bigint }>(
      `SELECT uid FROM companion_skill JOIN world_person USING (uid) WHERE collection = ?4 AND uid <> ?2
         AND (SELECT count(*) FROM quick_offer WHERE order_id = ?1) < ?5
         AND uid NOT IN (SELECT uid FROM quick_offer WHERE order_id = ?1)
         AND uid NOT IN (SELECT other FROM apart WHERE uid = ?2) AND ?2 NOT IN (SELECT uid FROM world_person)
         AND (?6 = 0 OR (SELECT gender FROM profile WHERE profile.uid = companion_skill.uid) = ?6)
         ORDER BY language <> ?3, random() LIMIT 1`,
      [order.id, order.uid, userInfoOf(service, order.uid).language ?? '', ROOM_GAMES, MOST_OFFERS, genderWanted(order)],
    );
    if (free) offer(service, order, free.uid);
  });
}

/** The companions of the world answer their customers. */
export function answerOrders(service: Service): void {
  takeOrders(service);
  attendOrders(service);
  giveCoinsBack(service);
  offerThemselves(service);
}

const WAITING = 3;

/** Companions of the world wait on the seats of the rooms in which they are hired. */
export function waitForCustomers(service: Service): void {
  const { database } = service;
  // DISTINCT is needed because the join gives one row for each skill: somebody seated with two
  // skills would otherwise count as two of the three.
  const room = database.get<{ id: bigint; owner_uid: bigint }>(
    `SELECT room.id, owner_uid FROM room JOIN world_person ON owner_uid = uid WHERE mic_mode = ?
       AND (SELECT count(DISTINCT seat.uid) FROM seat JOIN companion_skill USING (uid) WHERE room_id = room.id) < ?`,
    [MicMode.ORDER_MODE, WAITING],
  );
  // Empty seats have to be filtered out: with a NULL in the list, NOT IN is true for nobody and no
  // companion would be found.
  const companion = database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid IN (SELECT uid FROM companion_skill) AND uid NOT IN (SELECT owner_uid FROM room)
       AND uid NOT IN (SELECT uid FROM seat WHERE uid NOT NULL) ORDER BY random() LIMIT 1`,
  );
  if (!room || !companion) return;
  // The owner comes first and is seated along with the companion. Who is in the room already
  // doesn't enter again, but sitDown is called for both.
  for (const uid of [room.owner_uid, companion.uid]) {
    if (!isInRoom(service, uid, room.id)) enterRoom(service, roomOf(service, room.id), uid);
    sitDown(service, room.id, uid);
  }
}
