import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { ChannelType } from '#proto/core/enums_pb';
import { OrderState } from '#proto/gameaccompany/order_pb';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { each } from '#server/base/failures';
import { createRandom } from '#server/base/random';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { invitationInto } from '#server/chat/invitations';
import { sendMessage, user } from '#server/chat/messages';
import { meetingPlace } from '#server/games/invitations';
import { ownRoomOf } from '#server/home/ownRoom';
import { userInfoOf } from '#server/profile/people';
import { isPlayed, ROOM_GAMES } from '#server/profile/tagCollections';
import { sayInRoom } from '#server/room/chat';
import { languageIn } from '#server/room/life/roomFacts';
import { isWelcome } from '#server/room/life/welcome';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import { type Room, roomOf } from '#server/room/rooms';
import { type Kind, lineFor } from '#server/world/lines';
import { sitDown } from '#server/world/world';
import { close, type OrderRow, serve } from './orders';
import { timeTogether } from './together';

/** Kinds of rooms, see configuration/tabs.ts */
const [TALK, LUDO] = [101, 301];
/** What is paid once */
const HALF_HOUR_MS = 30 * 60_000;
/** So long in all they wait for a customer who isn't in a room. */
const WAIT_MS = 15 * 60_000;

/** People of the world say at once what they can't do, before anybody has paid for it. */
export function needAble({ database }: Service, uid: bigint, customer: bigint, collection: string): void {
  if (!database.get('SELECT 1 FROM world_person WHERE uid = ?', [uid])) return;
  if (isPlayed(collection))
    throw refusal(
      Code.FailedPrecondition,
      'NOT_PLAYED_HERE',
      'I can’t play this game from here. Order “Ludo and drawing”, and I’ll come into your room',
    );
  const isBusy = database.get(
    `SELECT 1 FROM companion_order WHERE companion_uid = ?1 AND uid <> ?2 AND state IN (${OrderState.NEED_ACCEPT}, ${OrderState.TRANSACTION})
     UNION ALL SELECT 1 FROM room JOIN presence ON room_id = room.id
       WHERE owner_uid = ?1 AND presence.uid <> ?2 AND presence.uid NOT IN (SELECT uid FROM world_person)`,
    [uid, customer],
  );
  if (isBusy) throw refusal(Code.FailedPrecondition, 'COMPANION_BUSY', 'I’m with somebody else just now. Please ask me again later');
}

/** The room where somebody is, if one of the world's people may come there for them: a locked one only when it is their own. */
function placeOf(service: Service, uid: bigint, visitor: bigint): Room | undefined {
  const { database, now } = service;
  const room = database.get<Room>('SELECT room.* FROM presence JOIN room ON room.id = room_id WHERE uid = ?', [uid]);
  if (!room || Number(room.type) === ChannelType.COMPETITION || (room.password && room.owner_uid !== uid)) return undefined;
  return database.get(`SELECT 1 WHERE ${isWelcome('?3')}`, [room.id, now(), visitor]) ? room : undefined;
}

/** Says something in the room of the two. */
function say(service: Service, room: Room, kind: Kind, by: bigint, to: bigint): void {
  const message = lineFor(service, createRandom(service.now() % 2 ** 31), kind, { by, to, language: languageIn(service, room) });
  sayInRoom(service, room.id, by, { content: { case: 'text', value: { message } } });
}

/** Comes to where the other is. */
function come(service: Service, room: Room, by: bigint, to: bigint, kind: Kind): void {
  enterRoom(service, room, by);
  sitDown(service, room.id, by);
  say(service, room, kind, by, to);
}

/** Goes ahead into the customer's own room, which is made ready for what was ordered. */
function waitInRoomOf(service: Service, { uid: customer, companion_uid: own, collection }: OrderRow): bigint {
  const plays = collection === ROOM_GAMES;
  const roomId = (plays ? undefined : ownRoomOf(service, customer)?.id) ?? meetingPlace(service, customer, plays ? LUDO : TALK);
  if (!isInRoom(service, own, roomId)) come(service, roomOf(service, roomId), own, customer, plays ? 'offersGame' : 'hello');
  return roomId;
}

/** Tells the customer that somebody is there for them. Who isn't in a room is called into their own. */
export function callCustomer(service: Service, order: OrderRow): void {
  const { companion_uid: by, uid: to } = order;
  const language = userInfoOf(service, to).language || 'en';
  const write = (content: MessageInitShape<typeof PayloadSchema>['content']) =>
    sendMessage(service, { sender: user(by), receiver: user(to), payload: { content } });
  const say = (kind: Kind) =>
    write({ case: 'textMessage', value: { content: lineFor(service, createRandom(Number(order.id)), kind, { by, to, language }) } });
  if (placeOf(service, to, by)) {
    say('accepts');
    return;
  }
  const roomId = waitInRoomOf(service, order);
  say('awaits');
  write({ case: 'channelShareMessage', value: invitationInto(service, roomId, by) });
}

/** What somebody has ordered from a companion and is about to get, or gets just now */
export const orderBetween = ({ database }: Service, companion: bigint, customer: bigint): OrderRow | undefined =>
  database.get<OrderRow>('SELECT * FROM companion_order WHERE companion_uid = ? AND uid = ? AND state IN (?, ?)', [
    companion,
    customer,
    OrderState.NEED_ACCEPT,
    OrderState.TRANSACTION,
  ]);

/** Calls a customer who asks where they meet; nothing when the two are together. */
export function remindOf(service: Service, order: OrderRow): boolean {
  if (order.together_since !== null) return false;
  if (Number(order.state) === OrderState.TRANSACTION) callCustomer(service, order);
  return true; // who hasn't accepted yet does so at once
}

/** Who was hired is with their customer for the time that was paid, and gives the coins back when these never come. */
function serveCustomer(service: Service, order: OrderRow): void {
  const { uid: customer, companion_uid: own, accepted_at, times, collection } = order;
  const room = placeOf(service, customer, own);
  const isHere = room !== undefined && isInRoom(service, own, room.id);
  const spent = timeTogether(service, order);
  if (spent >= Number(times) * HALF_HOUR_MS) {
    if (isHere) {
      say(service, room, 'timeIsUp', own, customer);
      if (room.owner_uid !== own) leaveRoom(service, own);
    }
    serve(service, order);
  } else if (room && !isHere) {
    come(service, room, own, customer, collection === ROOM_GAMES && room.owner_uid === customer ? 'offersGame' : 'hello');
  } else if (!room && service.now() - Number(accepted_at) - spent > WAIT_MS) {
    if (isInRoom(service, own, ownRoomOf(service, customer)?.id ?? 0n)) leaveRoom(service, own);
    if (spent) serve(service, order);
    else close(service, order, OrderState.FINISHED_TIMEOUT);
  }
}

/** A customer of the world comes into the room of the companion whom they have hired. */
function meetCompanion(service: Service, { uid: own, companion_uid: companion }: OrderRow): void {
  const room = placeOf(service, companion, own);
  const isHost = service.database.get('SELECT 1 FROM room WHERE owner_uid = ?', [own]);
  if (room && !isHost && !isInRoom(service, own, room.id)) come(service, room, own, companion, 'hello');
}

/** What was ordered between somebody real and somebody of the world takes place: these come, and stay. */
export function attendOrders(service: Service): void {
  const orders = service.database.all<OrderRow & { serves: bigint }>(
    `SELECT *, companion_uid IN (SELECT uid FROM world_person) AS serves FROM companion_order
     WHERE state = ? AND (uid IN (SELECT uid FROM world_person)) <> (companion_uid IN (SELECT uid FROM world_person))`,
    [OrderState.TRANSACTION],
  );
  each(service, orders, (order) => (order.serves ? serveCustomer : meetCompanion)(service, order));
}
