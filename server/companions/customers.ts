import { DAY_MS } from '#core/clock';
import { OrderState, RefundState } from '#proto/gameaccompany/order_pb';
import { each } from '#server/base/failures';
import { createRandom, type Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { announceMessage } from '#server/chat/announcing';
import { sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { userInfoOf } from '#server/profile/people';
import { complaintIds, phrasesFor } from '#server/room/praise';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { lineFor } from '#server/world/lines';
import { isWorkTime } from './centre';
import { place } from './ordering';
import { close, finish, type OrderRow, pay } from './orders';
import { askForRefund } from './refunds';
import { evaluate } from './reviews';
import { priceAfter, type Skill } from './skills';
import { hasAttended } from './together';

/** The world's people leave companions in peace for so long, and order from them so often a day; orders that ran out don't count. */
const PAUSE_MS = 5 * 60_000;
const MOST_A_DAY = 5;
/** Who has let so many orders run out one after the other, and has said nothing since, may be asleep with the app open. */
const MOST_MISSED = 2;
const ASLEEP_MS = 10 * 3_600_000;
const FORGOTTEN_MS = 30 * 60_000;
/** What one of them pays at once: nobody gets rich by it. */
const MOST_COINS = 200;

/** In SQL: a real companion, `skill`, from whom the world's people may order; `since` is what `aDayAgo` tells. */
export const mayServeWorld = (since: string): string => `skill.uid NOT IN (SELECT uid FROM world_person) AND skill.price <= ${MOST_COINS}
  AND skill.uid NOT IN (SELECT uid FROM companion_hours WHERE NOT takes_orders)
  AND (SELECT count(*) FROM companion_order JOIN world_person ON world_person.uid = companion_order.uid
    WHERE companion_uid = skill.uid AND created_at > ${since} AND state <> ${OrderState.INVALID_TIMEOUT}) < ${MOST_A_DAY}`;
export const aDayAgo = ({ now }: Service): number => now() - DAY_MS;

/** Somebody of the world orders from a companion who is here and has nothing to do, rather one with whom they can talk. */
export function orderFromPlayers(service: Service, random: Random): void {
  const { database, now } = service;
  const mayServe = database.all<Skill>(
    `SELECT skill.* FROM companion_skill AS skill JOIN json_each(?1) ON value = skill.uid
     WHERE ${mayServeWorld('?3')}
       AND NOT EXISTS (SELECT 1 FROM companion_order WHERE companion_uid = skill.uid AND (ended_at IS NULL OR ended_at > ?2))
       AND (SELECT count(*) FROM companion_order WHERE companion_uid = skill.uid AND state = ${OrderState.INVALID_TIMEOUT}
         AND ended_at > max(?4, (SELECT coalesce(max(sent_at), 0) FROM message WHERE sender = skill.uid AND client_id > 0),
           (SELECT coalesce(max(accepted_at), 0) FROM companion_order WHERE companion_uid = skill.uid))) < ${MOST_MISSED}`,
    [`[${service.connected()}]`, now() - PAUSE_MS, aDayAgo(service), now() - ASLEEP_MS],
  );
  const free = mayServe.filter(({ uid }) => isWorkTime(service, uid));
  if (!free.length) return;
  const skill = random.pick(free);
  const customer = database.get<{ uid: bigint }>(
    `SELECT uid FROM world_person WHERE uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
       AND uid NOT IN (SELECT uid FROM companion_skill) AND uid NOT IN (SELECT owner_uid FROM room) ORDER BY language <> ?2, random() LIMIT 1`,
    [skill.uid, userInfoOf(service, skill.uid).language ?? ''],
  );
  if (!customer) return;
  const discount = Number(skill.discount);
  const price = priceAfter(Number(skill.price), discount);
  const times = 1 + random.below(Math.min(3, Math.floor(MOST_COINS / price)));
  place(service, customer.uid, { skill, times, discount, total: price * times });
}

type Temper = 'content' | 'late' | 'disappointed' | 'undecided';

/** Who got nothing for their coins isn't content; else nobody's first customer is difficult. */
function temperOf(service: Service, order: OrderRow): Temper {
  const { id, companion_uid, served_at } = order;
  if (served_at !== null && !hasAttended(service, order)) return 'disappointed';
  const { database } = service;
  const before = database.get('SELECT 1 FROM companion_order WHERE companion_uid = ? AND id < ? AND evaluated_at IS NOT NULL', [
    companion_uid,
    id,
  ]);
  return before
    ? (['content', 'late', 'content', 'disappointed', 'content', 'content', 'undecided'] as const)[Number(id % 7n)]!
    : 'content';
}

const seconds = { content: 8, late: 150, disappointed: 12, undecided: 60 } as const;

/** What a customer of the world does next with their order; nothing while it isn't their turn. */
function nextStep(service: Service, order: OrderRow): void {
  const temper = temperOf(service, order);
  const since = order.ended_at ?? order.served_at ?? order.created_at;
  if (Number(since) + seconds[temper] * 1000 > service.now()) return;
  const wordsOf = (kind: 'content' | 'disappointed') =>
    lineFor(service, createRandom(Number(order.id)), kind, {
      by: order.uid,
      to: order.companion_uid,
      language: userInfoOf(service, order.companion_uid).language || 'en',
    });
  switch (Number(order.state) as OrderState) {
    case OrderState.NEED_PAY: {
      if (temper === 'undecided') {
        close(service, order, OrderState.INVALID_CANCELLED);
        return;
      }
      const missing = Number(order.total - balanceOf(service, order.uid));
      if (missing > 0) moveCoins(service, { requestId: `pocket ${order.id}`, to: order.uid, amount: missing, reason: 'top up' });
      pay(service, order);
      return;
    }
    case OrderState.NEED_CONFIRM:
      if (temper === 'disappointed') askForRefund(service, order, wordsOf('disappointed'));
      else finish(service, order, OrderState.FINISHED_BY_USER);
      return;
    default: {
      const isHappy = temper !== 'disappointed';
      const said = isHappy ? phrasesFor(order.collection) : complaintIds;
      const stars = isHappy ? 10 - (Number(order.id) % 2) * 2 : 4;
      evaluate(service, order, {
        evaluation: wordsOf(isHappy ? 'content' : 'disappointed'),
        comments: [said[Number(order.id) % said.length]!],
        scoreSkill: stars,
        scoreAttitude: isHappy ? 10 : 6,
      });
    }
  }
}

/** Whoever has accepted an order and forgets it hears from the customer once: without having played they aren't paid. */
function askForTheGame(service: Service): void {
  const forgotten = service.database.all<OrderRow>(
    `SELECT companion_order.* FROM companion_order JOIN world_person USING (uid)
     WHERE companion_uid NOT IN (SELECT uid FROM world_person) AND state = ? AND accepted_at < ?
       AND NOT EXISTS (SELECT 1 FROM message WHERE receiver = companion_uid AND sender = companion_order.uid AND sent_at > accepted_at)`,
    [OrderState.TRANSACTION, service.now() - FORGOTTEN_MS],
  );
  each(service, forgotten, function ask({ uid, companion_uid }) {
    const content = named('Shall we play together?', userInfoOf(service, companion_uid).language ?? '');
    const payload = { content: { case: 'textMessage', value: { content } } } as const;
    sendMessage(service, { sender: user(uid), receiver: user(companion_uid), payload });
    announceMessage(service, uid, companion_uid, payload);
  });
}

/** Customers of the world pay, wait, confirm, ask for their coins and say how it was, each in their own time. */
export function beCustomers(service: Service): void {
  askForTheGame(service);
  const orders = service.database.all<OrderRow>(
    `SELECT companion_order.* FROM companion_order JOIN world_person USING (uid)
     WHERE companion_uid NOT IN (SELECT uid FROM world_person)
       AND (state IN (?1, ?2) OR (state IN (?3, ?4) AND evaluated_at IS NULL AND refund IN (0, ?5)))`,
    [OrderState.NEED_PAY, OrderState.NEED_CONFIRM, OrderState.FINISHED_BY_USER, OrderState.FINISHED_BY_COMPANION, RefundState.REJECT],
  );
  each(service, orders, (order) => nextStep(service, order));
}
