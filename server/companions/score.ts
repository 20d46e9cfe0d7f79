import type { MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import { AccompanyLevelType } from '#proto/gameaccompany/companion_tags_pb';
import { type GetAccompanyScoreResponseSchema, Order, OrderState, RefundState } from '#proto/gameaccompany/order_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import type { Router, Service } from '#server/base/service';
import { weekOf } from '#server/base/weeks';
import { named } from '#server/configuration/names';
import { labelsOf } from './labels';
import { isServed, type OrderRow } from './orders';

const MINUTE_MS = 60_000;
/** What is older doesn't count any more. */
const COUNTED_MS = 30 * DAY_MS;
const GOOD_POINTS = 8;
const BAD_POINTS = 4;
/** From so many points on, a companion is gold, platinum, diamond. */
const levels = [300, 500, 700];

const within = (points: number, most: number) => Math.max(0, Math.min(most, points));
const sum = (points: readonly number[]) => points.reduce((all, one) => all + one, 0);

/** Within three minutes an answer brings points, the faster the more; later it costs some. */
function pointsFor(answerMs: number): number {
  const minutes = Math.floor(answerMs / MINUTE_MS);
  return minutes < 3 ? 3 - minutes : -Math.min(4, Math.floor(minutes / 3));
}

const unanswered: readonly OrderState[] = [OrderState.INVALID_REFUSED, OrderState.INVALID_TIMEOUT];
/** How long a paid order has waited for its companion; nothing when the customer took it back. */
function answerMsOf({ paid_at, accepted_at, ended_at, state }: OrderRow): number[] {
  const answeredAt = accepted_at ?? (unanswered.includes(Number(state)) ? ended_at : null);
  return paid_at === null || answeredAt === null ? [] : [Number(answeredAt - paid_at)];
}

type Score = MessageInitShape<typeof GetAccompanyScoreResponseSchema> & { total: number };

/** What a companion is worth, by what they did in the month before `at`. The app explains it with the same numbers. */
export function scoreOf(service: Service, uid: bigint, at: number): Score {
  const { database } = service;
  const orders = database.all<OrderRow & { is_served: bigint }>(
    `SELECT *, ${isServed} AS is_served FROM companion_order WHERE companion_uid = ? AND created_at BETWEEN ? AND ?`,
    [uid, at - COUNTED_MS, at],
  );
  const served = orders.filter(({ is_served }) => is_served);
  const praised = ({ evaluated_at, score_skill, score_attitude }: OrderRow) => {
    const points = (Number(score_skill) + Number(score_attitude)) / 2;
    return evaluated_at === null ? 0 : points >= GOOD_POINTS ? 10 : points <= BAD_POINTS ? -10 : 0;
  };
  const comebacks = served.length - new Set(served.map((order) => order.uid)).size;
  const { minutes } = database.get<{ minutes: bigint }>(
    'SELECT coalesce(sum(minutes), 0) AS minutes FROM companion_online WHERE uid = ? AND day BETWEEN ? AND ?',
    [uid, Math.floor((at - COUNTED_MS) / DAY_MS), Math.floor(at / DAY_MS)],
  )!;
  const refunds = orders.filter(({ refund }) => Number(refund) === RefundState.ACCEPT).length;
  const ability = Math.max(0, 200 + sum(served.map(praised)) + 5 * comebacks);
  const answers = within(30 + sum(orders.flatMap(answerMsOf).map(pointsFor)), 60);
  const activity = within(15 + Math.floor(Number(minutes) / 60), 30);
  const label = within(5 * labelsOf(service, uid).length, 20);
  const deduct = 0 - 5 * refunds;
  return { ability, service: answers, activity, label, deduct, total: Math.max(0, ability + answers + activity + label + deduct) };
}

/** Companions rise and fall on Mondays. */
export function levelOf(service: Service, uid: bigint): AccompanyLevelType {
  const week = weekOf(service.now());
  const kept = service.database.get<{ score: bigint }>('SELECT score FROM companion_standing WHERE uid = ? AND week = ?', [uid, week]);
  const score = kept ? Number(kept.score) : scoreOf(service, uid, week).total;
  return AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_SILVER + levels.filter((least) => score >= least).length;
}

const levelNames = ['Silver', 'Gold', 'Platinum', 'Diamond'];

/** The same as the app shows it */
export function levelInfoOf(service: Service, uid: bigint, language: string) {
  const type = levelOf(service, uid);
  const name = levelNames[type - AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_SILVER] ?? '';
  return { type, name: { defaultValue: named(name, language) } };
}

/** From gold on, companions can change their price. */
export const mayChangePrice = (service: Service, uid: bigint): boolean =>
  levelOf(service, uid) >= AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_GOLD;

const AT_ONCE = 50;

/** Keeps what everybody's score is on Monday: it decides their level, and their place in lists, for the week. */
export function keepStandings(service: Service): void {
  const { database, now } = service;
  const week = weekOf(now());
  const missing = database.all<{ uid: bigint }>(
    `SELECT DISTINCT uid FROM companion_skill AS skill
     WHERE NOT EXISTS (SELECT 1 FROM companion_standing AS kept WHERE kept.uid = skill.uid AND week = ?) LIMIT ?`,
    [week, AT_ONCE],
  );
  each(service, missing, ({ uid }) => {
    const { total } = scoreOf(service, uid, week);
    database.run('INSERT INTO companion_standing VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET week = ?2, score = ?3', [uid, week, total]);
  });
}

/** Counts the minutes that companions have the app open. */
export function countOnline(service: Service): void {
  service.database.run(
    `INSERT INTO companion_online SELECT DISTINCT uid, ?1, 0, ?2 FROM companion_skill WHERE uid IN (SELECT value FROM json_each(?3))
     ON CONFLICT DO UPDATE SET minutes = minutes + 1, counted_at = ?2 WHERE counted_at <= ?2 - ${MINUTE_MS}`,
    [Math.floor(service.now() / DAY_MS), service.now(), `[${service.connected()}]`],
  );
}

export function routes(router: Router, service: Service) {
  router.rpc(Order.method.getAccompanyScore, (_request, context) => scoreOf(service, callerOf(context), service.now()));
}
