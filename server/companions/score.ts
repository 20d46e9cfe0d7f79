import type { MessageInitShape } from '@bufbuild/protobuf';
import { AccompanyLevelType } from '#proto/gameaccompany/companion_tags_pb';
import { type GetAccompanyScoreResponseSchema, Order, RefundState } from '#proto/gameaccompany/order_pb';
import { callerOf } from '#server/caller';
import type { Router, Service } from '#server/service';
import { weekOf } from '#server/weeks';
import { isServed, type OrderRow } from './orders';

const DAY_MS = 86_400_000;
/** Older orders don't count any more. */
const COUNTED_MS = 30 * DAY_MS;
const SLOW_MS = 3 * 60_000;
const GOOD_POINTS = 8;
const BAD_POINTS = 4;
/** From so many points on, a companion is gold, platinum, diamond. */
const levels = [300, 500, 700];

const within = (points: number, most: number) => Math.max(0, Math.min(most, points));

type Score = MessageInitShape<typeof GetAccompanyScoreResponseSchema> & { total: number };

/** What a companion is worth, by what they did in the month before `at`. The app explains it with the same numbers. */
export function scoreOf({ database }: Service, uid: bigint, at: number): Score {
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
  const answers = orders.flatMap(({ accepted_at, created_at }) => (accepted_at === null ? [] : Number(accepted_at - created_at)));
  const days = new Set(orders.map(({ created_at }) => Math.floor(Number(created_at) / DAY_MS))).size;
  const refunds = orders.filter(({ refund }) => Number(refund) === RefundState.ACCEPT).length;
  const sum = (points: readonly number[]) => points.reduce((all, one) => all + one, 0);
  const ability = Math.max(0, 200 + sum(served.map(praised)) + 5 * comebacks);
  const service = within(30 + sum(answers.map((ms) => (ms <= SLOW_MS ? 2 : -2))), 60);
  const activity = within(15 + days, 30);
  const deduct = 0 - 5 * refunds;
  return { ability, service, activity, deduct, total: Math.max(0, ability + service + activity + deduct) };
}

/** Companions rise and fall on Mondays. */
export function levelOf(service: Service, uid: bigint): AccompanyLevelType {
  const { total } = scoreOf(service, uid, weekOf(service.now()));
  return AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_SILVER + levels.filter((least) => total >= least).length;
}

export function routes(router: Router, service: Service) {
  router.rpc(Order.method.getAccompanyScore, (_request, context) => scoreOf(service, callerOf(context), service.now()));
}
