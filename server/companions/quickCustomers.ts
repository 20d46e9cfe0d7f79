/*
 * Lets people of the world be customers of real companions, in two steps that are called
 * separately. lookForCompanions puts up a quick order while a suitable companion is connected;
 * chooseCompanions later goes through the open orders of such people and places an order with
 * somebody who has offered or sat down in the customer's room. The steps share nothing in memory
 * and meet in the quick_order table, with offers and seats arriving in between.
 */
import { MicMode } from '#proto/core/enums_pb';
import { FlashOrderGameType } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { each } from '#server/base/failures';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { aDayAgo, mayServeWorld } from './customers';
import { place } from './ordering';
import { markOrdered, openQuickOrders, putUp } from './quickOrders';
import { GAME, type QuickOrderRow, usualWishes, wishesOf } from './quickWishes';
import { priceAfter, skillOf } from './skills';

/** One after the other, as long as a companion is here who could take them */
const PAUSE_MS = 7 * 60_000;
/**
 * An offer or seat must be older than this to count: one made at second 10 can be chosen after
 * second 16.
 */
const THINK_MS = 6000;

/** Somebody of the world wants to play at once, or to hear companions in their room first. */
export function lookForCompanions(service: Service, random: Random): void {
  const { database, now } = service;
  // The pause holds for the whole world, not for each companion: an order put up at 12:00 keeps
  // this empty until 12:07. The template joins the uids into a JSON array; with nobody connected
  // it is [] and gives no row.
  const companion = database.get<{ uid: bigint }>(
    `SELECT skill.uid FROM companion_skill AS skill JOIN json_each(?1) ON value = skill.uid WHERE collection = ?2 AND ${mayServeWorld('?4')}
       AND NOT EXISTS (SELECT 1 FROM quick_order JOIN world_person USING (uid) WHERE created_at > ?3) LIMIT 1`,
    [`[${service.connected()}]`, GAME, now() - PAUSE_MS, aDayAgo(service)],
  );
  if (!companion) return;
  const host = random.chance(0.3)
    ? database.get<{ uid: bigint; room_id: bigint }>(
        `SELECT owner_uid AS uid, room.id AS room_id FROM room JOIN world_person ON world_person.uid = owner_uid
         JOIN presence ON presence.uid = owner_uid AND presence.room_id = room.id WHERE mic_mode = ? LIMIT 1`,
        [MicMode.ORDER_MODE],
      )
    : undefined;
  // Where no host was drawn or found, anyone with a card for the game will do who isn't a
  // companion. Room 0 then stands for no room.
  const customer =
    host ??
    database.get<{ uid: bigint; room_id: bigint }>(
      `SELECT uid, 0 AS room_id FROM world_person JOIN person_tags USING (uid) WHERE collection = ?1 AND uid NOT IN (SELECT uid FROM companion_skill)
         AND uid NOT IN (SELECT other FROM apart WHERE uid = ?2) ORDER BY random() LIMIT 1`,
      [GAME, companion.uid],
    );
  if (!customer) return;
  const { mlbbTags, lanes } = usualWishes(service, customer.uid, userInfoOf(service, companion.uid).language || 'en');
  // Goes straight to putUp, so the balance check, the hourly limit and the notices of
  // createFlashOrder don't apply here.
  putUp(service, customer.uid, {
    mlbbTags,
    lanes,
    gameType: host ? FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB_ORDER_CHANNEL : FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB,
    channelId: customer.room_id,
  });
}

/** Who has offered to play, or has taken a seat in the customer's room */
const candidateFor = (service: Service, order: QuickOrderRow) =>
  service.database.get<{ uid: bigint }>(
    `SELECT skill.uid FROM companion_skill AS skill WHERE collection = ?1 AND ${mayServeWorld('?5')}
       AND skill.uid NOT IN (SELECT other FROM apart WHERE uid = ?6)
       AND (skill.uid IN (SELECT uid FROM quick_offer WHERE order_id = ?2 AND at < ?3)
         OR skill.uid IN (SELECT uid FROM seat WHERE room_id = ?4 AND since < ?3 / 1000)) LIMIT 1`,
    [GAME, order.id, service.now() - THINK_MS, wishesOf(order).channelId, aDayAgo(service), order.uid],
  )?.uid;

/** Customers of the world choose the real companion who has answered them. */
export function chooseCompanions(service: Service): void {
  const isOfWorld = ({ uid }: QuickOrderRow) => service.database.get('SELECT 1 FROM world_person WHERE uid = ?', [uid]) !== undefined;
  each(service, openQuickOrders(service).filter(isOfWorld), function chooseCompanion(order) {
    const companion = candidateFor(service, order);
    // Nobody has answered long enough ago, so the order stays open for a later call until its
    // matching time is over.
    if (!companion) return;
    const skill = skillOf(service, `${companion}_${GAME}`);
    // Takes the order out of openQuickOrders, so that the next call doesn't choose a second
    // companion for it.
    markOrdered(service, `${order.id}`, order.uid);
    const discount = Number(skill.discount);
    place(service, order.uid, { skill, times: 1, discount, total: priceAfter(Number(skill.price), discount) });
  });
}
