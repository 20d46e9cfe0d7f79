/*
 * Keeps quick orders, in which a customer says what they want, companions offer to play, and the
 * customer picks one of them. putUp stores the wishes as a row in state MATCHING, offer adds
 * companions to it, and markOrdered or a cancellation ends it. Running out of time is never
 * written to the row: readers work it out from created_at, so a stored MATCHING alone doesn't mean
 * that an order is still open. The routes add the checks on the caller and shape a row in two
 * ways, for its customer and for a companion.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import {
  CreateFlashOrderReqSchema,
  FlashOrderGameType,
  FlashOrderMatchStatus,
  FlashOrderOfferStatus,
  FlashOrderService,
  type GetFlashOrderRespOrderSchema,
  type MatchingFlashOrderSchema,
} from '#proto/gameaccompany/flashorder/flashorder_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { idIn } from '#server/base/ids';
import { createLimit } from '#server/base/limits';
import { packed } from '#server/base/records';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { isBlockBetween } from '#server/contacts/follows';
import { reachable } from '#server/devices/news';
import { notify } from '#server/devices/notices';
import { peopleByUid, userInfosOf } from '#server/profile/people';
import { ROOM_GAMES, serviceName } from '#server/profile/tagCollections';
import { needPresence } from '#server/room/rights';
import { balanceOf } from '#server/wallet/wallet';
import { GAME, genderWanted, type QuickOrderRow, selectorIn, usualWishes, wishesIn, wishesOf } from './quickWishes';
import { introductionOf, isCompanion, type Skill } from './skills';

/**
 * Read by the open query, the expiry times sent to clients and the notice to companions, so that
 * they all end at the same moment.
 */
export const MATCH_SECONDS = 300;
const POLL_SECONDS = 3;
/**
 * A threshold only: putting up a quick order takes no coins.
 */
const LEAST_COINS = 60;
/** Each one is told to companions. */
const MOST_AN_HOUR = 12;
/**
 * Caps the notices for one order; companions beyond it can still find the order through
 * getMatchingFlashOrder.
 */
const MOST_TOLD = 100;
const LONGEST_REMARK = 100;

const { FLASH_ORDER_MATCH_STATUS_MATCHING: MATCHING, FLASH_ORDER_MATCH_STATUS_MATCHED: MATCHED } = FlashOrderMatchStatus;
const FAILED = FlashOrderMatchStatus.FLASH_ORDER_MATCH_STATUS_FAILED;

/**
 * The end itself counts as over: created at 1,000,000 ms, an order is over from 1,300,000 ms on.
 * openQuickOrders draws the line at the same millisecond with its strict comparison, and the two
 * must stay in step.
 */
const isOver = ({ created_at }: QuickOrderRow, now: number) => Number(created_at) + MATCH_SECONDS * 1000 <= now;

/** Whether a companion has offered to play for this person. */
export const hasOffered = ({ database }: Service, orderId: string, uid: bigint, companion: bigint): boolean =>
  database.get(
    'SELECT 1 FROM quick_offer AS offer JOIN quick_order ON quick_order.id = order_id WHERE order_id = ? AND quick_order.uid = ? AND offer.uid = ?',
    [idIn(orderId), uid, companion],
  ) !== undefined;

/** The customer has ordered one of those who offered. */
export function markOrdered({ database }: Service, orderId: string, uid: bigint): void {
  // Changes nothing if the order is somebody else's, cancelled or already matched, and doesn't
  // report that. An order whose time has run out can still be marked, since its state is still
  // MATCHING.
  database.run('UPDATE quick_order SET state = ? WHERE id = ? AND uid = ? AND state = ?', [MATCHED, idIn(orderId), uid, MATCHING]);
}

/** For whom nobody has been chosen yet, the latest first */
export const openQuickOrders = ({ database, now }: Service): QuickOrderRow[] =>
  database.all<QuickOrderRow>('SELECT * FROM quick_order WHERE state = ? AND created_at > ? ORDER BY id DESC LIMIT 50', [
    MATCHING,
    now() - MATCH_SECONDS * 1000,
  ]);

/** Whether somebody in this room wants to hear companions there before they choose, and this is one. */
export const isAwaitedIn = (service: Service, roomId: bigint, uid: bigint): boolean =>
  service.database.get('SELECT 1 FROM companion_skill WHERE uid = ? AND collection = ?', [uid, GAME]) !== undefined &&
  openQuickOrders(service).some((row) => wishesOf(row).channelId === roomId);

/**
 * Checks neither the order nor the companion; offerOrder does that before it calls this.
 */
export function offer(service: Service, order: QuickOrderRow, uid: bigint): void {
  // A repeated offer that the insert ignores ends here, so the customer isn't notified twice and
  // the time of the first offer stands. candidateFor measures its wait from that time.
  if (!service.database.run('INSERT OR IGNORE INTO quick_offer VALUES (?, ?, ?)', [order.id, uid, service.now()])) return;
  notify(service, order.uid, {
    type: PushType.PUSH_TYPE_FLASHORDER,
    by: uid,
    text: (language) => named('Can play with you now', language),
    link: 'ombrel://flashOrderMatch',
  });
}

/**
 * The init shape leaves fields optional, so lookForCompanions can give a few wishes where a
 * client's request may carry them all.
 */
type Wishes = MessageInitShape<typeof CreateFlashOrderReqSchema>;

/** One at a time: a new order takes the place of the one before. */
export function putUp({ database, now }: Service, uid: bigint, request: Wishes): QuickOrderRow {
  // Trimmed before it is cut, so that spaces in front don't use up the 100 characters. A missing
  // remark is stored as an empty one.
  const remark = request.remark?.trim().slice(0, LONGEST_REMARK) ?? '';
  const wishes = packed(CreateFlashOrderReqSchema, { ...request, remark });
  // Both statements succeed or fail together; otherwise a failed insert would leave the customer
  // without the order they had before.
  return database.transaction(() => {
    // Together with the insert this keeps at most one MATCHING row for each person. Rows already
    // matched stay as they are.
    database.run('UPDATE quick_order SET state = ? WHERE uid = ? AND state = ?', [FAILED, uid, MATCHING]);
    return database.get<QuickOrderRow>('INSERT INTO quick_order (uid, wishes, state, created_at) VALUES (?, ?, ?, ?) RETURNING *', [
      uid,
      wishes,
      MATCHING,
      now(),
    ])!;
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  const calls = createLimit(MOST_AN_HOUR, 60, now);

  function rowOf(orderId: string): QuickOrderRow {
    const row = database.get<QuickOrderRow>('SELECT * FROM quick_order WHERE id = ?', [idIn(orderId)]);
    if (!row) throw refusal(Code.NotFound, 'ORDER_NOT_EXIST', 'There is no such order');
    return row;
  }
  // Somebody else's order gets the same refusal as a missing one, so the answer doesn't reveal
  // that the id exists.
  function ownRow(orderId: string, uid: bigint): QuickOrderRow {
    const row = rowOf(orderId);
    if (row.uid !== uid) throw refusal(Code.NotFound, 'ORDER_NOT_EXIST', 'There is no such order');
    return row;
  }
  // A row still stored as MATCHING is shown as failed once its 300 seconds are over. Other states
  // are passed on as stored, so a matched order stays matched however old it is.
  const flashOrderOf = (row: QuickOrderRow) => ({
    orderId: String(row.id),
    createAt: timestampFromMs(Number(row.created_at)),
    expireAt: timestampFromMs(Number(row.created_at) + MATCH_SECONDS * 1000),
    status: Number(row.state) === MATCHING && isOver(row, now()) ? FAILED : (Number(row.state) as FlashOrderMatchStatus),
    creatorUid: row.uid,
    gameType: wishesOf(row).gameType,
    creatorChannelId: wishesOf(row).channelId,
  });

  // The order as its customer sees it: the companions who have offered, the time left and the
  // wishes in the customer's language.
  function matching(row: QuickOrderRow, language: string): MessageInitShape<typeof MatchingFlashOrderSchema> {
    // An offer holds only a uid, so the join finds the skill to show: the ROOM_GAMES one for
    // people of the world, the GAME one for others. An offer without that skill drops out, as does
    // one from somebody kept apart from the customer. The earliest offer comes first.
    const offers = database.all<Skill & { at: bigint }>(
      `SELECT companion_skill.*, at FROM quick_offer JOIN companion_skill USING (uid)
       WHERE order_id = ? AND collection = iif(uid IN (SELECT uid FROM world_person), ?, ?)
         AND uid NOT IN (SELECT other FROM apart WHERE uid = ?) ORDER BY at`,
      [row.id, ROOM_GAMES, GAME, row.uid],
    );
    // Looks up everyone who has offered in one call, in place of one for each offer.
    const people = peopleByUid(service, offers, ({ uid }) => uid);
    // expireIn rounds up to whole seconds and stops at 0. Created 10.5 seconds ago, the order
    // gives ceil(-10.5) + 300 = 290; after five minutes or more it gives 0.
    return {
      order: flashOrderOf(row),
      companions: offers.map((skill) => {
        const shown = introductionOf(service, skill, language, row.uid);
        const person = people.get(skill.uid);
        return {
          uid: skill.uid,
          offerAt: timestampFromMs(Number(skill.at)),
          userInfo: { avatar: person?.avatarUrl ?? '', gender: person?.gender ?? 0, nickname: person?.nickname ?? '' },
          accompany: {
            audio: shown.audio,
            skillPrice: shown.price,
            primaryTag: shown.primaryTag,
            opsTags: shown.opsTagList,
            mlbbPower: shown.power,
            intro: skill.collection === GAME ? shown.companionDesc : { input: serviceName(skill.collection, language) },
            orderDescription: shown.orderDescription,
            collectionId: skill.collection,
          },
        };
      }),
      expireIn: { seconds: BigInt(Math.max(0, Math.ceil((Number(row.created_at) - now()) / 1000) + MATCH_SECONDS)) },
      metadata: wishesIn(row, language),
    };
  }

  function asCompanionSees(row: QuickOrderRow, uid: bigint, language: string): MessageInitShape<typeof GetFlashOrderRespOrderSchema> {
    const [customer] = userInfosOf(service, [row.uid]);
    // Undefined when this companion hasn't offered, which leaves offerAt unset below.
    const offered = database.get<{ at: bigint }>('SELECT at FROM quick_offer WHERE order_id = ? AND uid = ?', [row.id, uid]);
    const order = flashOrderOf(row);
    // An offer outweighs the state of the order: who has offered sees success even after the order
    // has expired or gone to somebody else. Without an offer it is pending while the order is
    // open, and expired otherwise.
    let offerStatus = FlashOrderOfferStatus.FLASH_ORDER_OFFER_STATUS_EXPIRED;
    if (offered) offerStatus = FlashOrderOfferStatus.FLASH_ORDER_OFFER_STATUS_SUCCESS;
    else if (order.status === MATCHING) offerStatus = FlashOrderOfferStatus.FLASH_ORDER_OFFER_STATUS_PENDING;
    return {
      order,
      offerStatus,
      offerAt: offered && timestampFromMs(Number(offered.at)),
      ...wishesIn(row, language),
      bossUserInfo: { nickname: customer?.nickname ?? '', gender: customer?.gender ?? 0 },
    };
  }

  const needCompanion = (uid: bigint) => {
    if (!isCompanion(service, uid)) throw refusal(Code.PermissionDenied, 'NOT_COMPANION', 'Only game companions can take orders');
  };
  // Narrower than needCompanion, which the routes call first: a companion for other games passes
  // that one and is told here which service to add.
  const needGame = (uid: bigint) => {
    if (!database.get('SELECT 1 FROM companion_skill WHERE uid = ? AND collection = ?', [uid, GAME]))
      throw refusal(Code.FailedPrecondition, 'SKILL_MISSING', 'Quick orders are for Mobile Legends. Add this service first');
  };
  const config = { clientPollInterval: { seconds: BigInt(POLL_SECONDS) } };

  router.rpc(FlashOrderService.method.getEntrance, () => ({ isShowEntrance: true }));

  router.rpc(FlashOrderService.method.getFlashOrderPage, (_request, context) => {
    const uid = callerOf(context);
    // Comes from the open orders, so one that has run out is not shown again; its wishes return
    // through usualWishes instead.
    const open = openQuickOrders(service).find((row) => row.uid === uid);
    // Counts companions for the game who are in a room. count(*) gives a row even when there are
    // none, so the assertion holds.
    const { companions } = database.get<{ companions: bigint }>(
      'SELECT count(*) AS companions FROM companion_skill JOIN presence USING (uid) WHERE collection = ?',
      [GAME],
    )!;
    return {
      selector: selectorIn(languageOf(context)),
      matchingFlashOrder: open ? matching(open, languageOf(context)) : { metadata: usualWishes(service, uid, languageOf(context)) },
      companionNum: Number(companions),
    };
  });

  router.rpc(FlashOrderService.method.createFlashOrder, (request, context) => {
    const uid = callerOf(context);
    if (balanceOf(service, uid) < LEAST_COINS) {
      throw refusal(
        Code.FailedPrecondition,
        'FLASH_ORDER_ERROR_REASON_NOT_ENOUGH_MONEY',
        `You need at least ${LEAST_COINS} coins for a quick order`,
      );
    }
    // Only an order tied to a room needs the customer to be there; channelId 0 means no room.
    if (request.channelId) needPresence(service, request.channelId, uid);
    // Counted after the checks, so a refused request doesn't use up the hourly allowance.
    calls.count(`${uid}`);
    const row = putUp(service, uid, request);
    const { here, away } = reachable(service);
    // The uids of here come first in the array, so their keys are below here.length. With 3 here
    // and 5 away, keys 0 to 2 sort before 3 to 7, in random order within each part, and the limit
    // cuts the away ones first. Companions who have switched orders off are left out, and a wanted
    // gender of 0 lets everyone through.
    const companions = database.all<{ uid: bigint }>(
      `SELECT uid FROM companion_skill JOIN json_each(?3) ON value = uid
       WHERE collection = ?1 AND uid NOT IN (SELECT other FROM apart WHERE uid = ?2)
         AND uid NOT IN (SELECT uid FROM companion_hours WHERE NOT takes_orders)
         AND (?6 = 0 OR (SELECT gender FROM profile WHERE profile.uid = companion_skill.uid) = ?6)
       ORDER BY key >= ?5, random() LIMIT ?4`,
      [GAME, uid, `[${[...here, ...away]}]`, MOST_TOLD, here.length, genderWanted(row)],
    );
    // One notice serves all the companions, as text is a function of the language and not a
    // finished string.
    const notice = {
      type: PushType.PUSH_TYPE_FLASHORDER,
      by: uid,
      text: (language: string) => named('Looks for somebody to play with now', language),
      seconds: MATCH_SECONDS,
      link: `ombrel://ladderPlayers/quickOrderList?tab=${request.gameType}`,
    };
    for (const companion of companions) notify(service, companion.uid, notice);
    return { config, order: matching(row, languageOf(context)) };
  });

  // Clients repeat this call at the interval in config to see new offers. It also answers for
  // orders that are over, with the status that flashOrderOf works out.
  router.rpc(FlashOrderService.method.getFlashOrderMatch, ({ orderId }, context) => ({
    matchingFlashOrder: matching(ownRow(orderId, callerOf(context)), languageOf(context)),
    config,
  }));

  router.rpc(FlashOrderService.method.cancelOrder, ({ orderId }, context) => {
    const row = ownRow(orderId, callerOf(context));
    // The condition on the state keeps a matched order matched if the cancellation comes too late.
    // The caller gets the same empty answer either way.
    database.run('UPDATE quick_order SET state = ? WHERE id = ? AND state = ?', [FAILED, row.id, MATCHING]);
    return {};
  });

  router.rpc(FlashOrderService.method.getMatchingFlashOrder, ({ gameType }, context) => {
    const uid = callerOf(context);
    needCompanion(uid);
    needGame(uid);
    // A request without a game type gets orders outside rooms; those tied to a room must be asked
    // for by their own type.
    const wanted = gameType || FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB;
    // The game type lies inside the packed wishes and not in a column, so it is compared here
    // after decoding and not in the query.
    const open = openQuickOrders(service).filter(
      (row) => row.uid !== uid && wishesOf(row).gameType === wanted && !isBlockBetween(service, uid, row.uid),
    );
    return { orders: open.map((row) => asCompanionSees(row, uid, languageOf(context))) };
  });

  router.rpc(FlashOrderService.method.offerOrder, ({ orderId }, context) => {
    const uid = callerOf(context);
    needCompanion(uid);
    needGame(uid);
    // Not ownRow, as the caller is a companion and not the customer.
    const row = rowOf(orderId);
    // State and time are both tested because an expired row still says MATCHING. A block gives the
    // same refusal as a closed order, so the companion doesn't learn of it.
    if (row.uid === uid || Number(row.state) !== MATCHING || isOver(row, now()) || isBlockBetween(service, uid, row.uid)) {
      throw refusal(Code.FailedPrecondition, 'ORDER_CHANGED', 'This order is not open any more');
    }
    offer(service, row, uid);
    // Reads the offer back after it is stored, so the status is success, also when the same
    // companion offers again.
    return { order: asCompanionSees(row, uid, languageOf(context)) };
  });
}
