/*
 * Takes a customer's review of a served order, tells the companion, and reads reviews back, either
 * for one companion or as the latest of many. The review lives in the order's own row:
 * evaluated_at is null until the customer has spoken, and once set it bars a second review and
 * lets the row into the lists. Expiry is worked out by judgementOf at each call and not stored
 * here. The evaluate route checks customer and deadline, then evaluate checks state and scores, so
 * another caller of evaluate has to see to the first two itself.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { EvaluationType } from '#proto/gameaccompany/enums_pb';
import { SubmitSurveyRequestSchema } from '#proto/gameaccompany/evaluations_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { LATEST } from '#server/base/paging';
import { packed } from '#server/base/records';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { notify } from '#server/devices/notices';
import { peopleByUid } from '#server/profile/people';
import { complaintIds, phraseIds, phraseIn } from '#server/room/praise';
import { thankForReview } from './coupons';
import { hasServed, isServed, type OrderRow, orderOf } from './orders';

const REVIEWS_PER_PAGE = 20;
/**
 * Taken when the request gives no size, or 0. A larger size is granted up to REVIEWS_PER_PAGE.
 */
const MOST_LATEST = 10;
/**
 * Only this many of the most recently reviewed orders are searched, before the other conditions
 * apply, so fewer items than asked for can come back though older ones would match.
 */
const LOOKED_THROUGH = 200;
const LONGEST_REVIEW = 300;
const MOST_POINTS = 10;
const MOST_COMMENTS = 3;
/** So long after the end of an order its customer may say how it was. */
const REVIEW_MS = 7 * DAY_MS;

/** Who judged an order, and when: after a week without a word it counts as judged, with no score. */
export function judgementOf({ now }: Service, order: OrderRow): { type: EvaluationType; at: bigint } {
  const { ended_at, evaluated_at } = order;
  if (evaluated_at !== null) return { type: EvaluationType.EVALUATION_TYPE_USER, at: evaluated_at };
  // An order without an end is measured from now, so the week still lies ahead and the result
  // stays undefined. One that ended on a Monday at 12:00 counts as judged from the next Monday at
  // 12:00 on.
  const until = (ended_at ?? BigInt(now())) + BigInt(REVIEW_MS);
  return hasServed(order) && until <= now()
    ? { type: EvaluationType.EVALUATION_TYPE_SYSTEM, at: until }
    : { type: EvaluationType.EVALUATION_TYPE_UNDEFINED, at: 0n };
}

interface Review {
  evaluation: string;
  /** Ids of phrases */
  comments?: readonly string[];
  /** Twice the stars */
  scoreSkill: number;
  scoreAttitude: number;
}

/** Keeps what the customer says of an order, once. */
export function evaluate(service: Service, order: OrderRow, { evaluation, comments = [], scoreSkill, scoreAttitude }: Review): void {
  // Goes by the row handed in and doesn't ask the database again, so callers must pass an order
  // they have just read.
  if (!hasServed(order) || order.evaluated_at !== null) {
    throw refusal(Code.FailedPrecondition, 'CANNOT_EVALUATE', 'This order can’t be reviewed');
  }
  // A number left out of a protobuf message reads as 0, so a missing score fails here. 1 and 10
  // pass, 11 doesn't.
  if ([scoreSkill, scoreAttitude].some((score) => score < 1 || score > MOST_POINTS)) {
    throw refusal(Code.InvalidArgument, 'INVALID_SCORE', 'Please give at least one star');
  }
  // Duplicates and unknown ids go before the cut, so they take up none of the three places: with
  // a, b and c known, [a, a, x, b, c] becomes [a, b, c].
  const said = [...new Set(comments)].filter((id) => phraseIds.includes(id) || complaintIds.includes(id)).slice(0, MOST_COMMENTS);
  service.database.run(
    'UPDATE companion_order SET score_skill = ?, score_attitude = ?, evaluation = ?, comments = ?, evaluated_at = ? WHERE id = ?',
    [scoreSkill, scoreAttitude, evaluation.trim().slice(0, LONGEST_REVIEW), JSON.stringify(said), service.now(), order.id],
  );
  // Comes after the checks and the update, so a refused review notifies nobody.
  notify(service, order.companion_uid, {
    type: PushType.PUSH_TYPE_ACCOMPANY_ORDER_COMMENT_STATUS_COMPANION_PERSPECTIVE,
    by: order.uid,
    text: (language) => named('Left you a review', language),
    link: `ombrel://ladderPlayers/skillDetail?uid=${order.companion_uid}&collectionId=${order.collection}`,
  });
}

/** The phrases that a customer chose, in the reader's language. */
export const commentsOf = ({ comments }: OrderRow, language: string): { value: string }[] =>
  (JSON.parse(comments) as string[]).map((id) => ({ value: phraseIn(id, language) }));

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Order.method.evaluate, ({ orderId, evaluation, commentId: comments, scoreSkill, scoreAttitude }, context) => {
    const uid = callerOf(context);
    const order = orderOf(service, orderId, uid);
    // Whatever orderOf lets through, only the customer gets further; the companion of the order
    // doesn't.
    if (order.uid !== uid) throw refusal(Code.PermissionDenied, 'CANNOT_EVALUATE', 'This order can’t be reviewed');
    // An order already reviewed yields USER here and passes on to evaluate, which refuses it with
    // another code.
    if (judgementOf(service, order).type === EvaluationType.EVALUATION_TYPE_SYSTEM)
      throw refusal(Code.DeadlineExceeded, 'CANNOT_EVALUATE', 'This order can’t be reviewed');
    // One transaction, so that a review isn't kept when the thanks for it fail.
    database.transaction(() => {
      evaluate(service, order, { evaluation, comments, scoreSkill, scoreAttitude });
      thankForReview(service, uid, order.id, evaluation);
    });
    return {};
  });

  router.rpc(Order.method.submitSurvey, ({ surveyItemList }, context) => {
    const isSound = surveyItemList.every(({ question: { value } }) => {
      // chosenIndex can be one number or a list. Wrapping and flattening makes a list of both, so
      // index 0 still counts as an answer.
      const chosen = value ? [value.chosenIndex].flat() : [];
      return chosen.length > 0 && chosen.every((index) => index < value!.choiceList.length);
    });
    // every() holds for an empty list, so that case needs its own check.
    if (!surveyItemList.length || !isSound) throw refusal(Code.InvalidArgument, 'ANSWER_MISSING', 'There is nothing to change');
    const answers = packed(SubmitSurveyRequestSchema, { surveyItemList });
    database.run('INSERT INTO companion_survey VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET answers = ?2, at = ?3', [
      callerOf(context),
      answers,
      now(),
    ]);
    return {};
  });

  // A review counts as long as its order does: who has the coins back hasn't been served.
  // What passes by over the list of companions: only reviews with words, of who can still be hired for it; at first those
  // that the reader understands.
  router.rpc(Order.method.getLatestNEvaluate, ({ size }, context) => {
    // A review drops out when its companion no longer offers that collection. The first sort key
    // is 0 for reviewers with the caller's language and 1 for others, so an older review in that
    // language comes before a newer one in another.
    const rows = database.all<OrderRow>(
      `SELECT companion_order.* FROM companion_order JOIN companion_skill USING (collection)
       JOIN profile ON profile.uid = companion_order.uid
       WHERE companion_skill.uid = companion_uid AND ${isServed} AND (evaluation <> '' OR comments <> '[]')
         AND companion_order.id IN (SELECT id FROM companion_order WHERE evaluated_at IS NOT NULL ORDER BY evaluated_at DESC LIMIT ?3)
         AND companion_uid NOT IN (SELECT other FROM apart WHERE uid = ?1) AND companion_order.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
       ORDER BY profile.language <> (SELECT language FROM profile WHERE uid = ?1), evaluated_at DESC LIMIT ?2`,
      [callerOf(context), Math.min(size || MOST_LATEST, REVIEWS_PER_PAGE), LOOKED_THROUGH],
    );
    const people = peopleByUid(service, rows, (row) => row.companion_uid);
    return {
      items: rows.map((row) => ({
        companionUid: row.companion_uid,
        companionNickname: people.get(row.companion_uid)?.nickname ?? '',
        evaluation: row.evaluation,
        comments: commentsOf(row, languageOf(context)),
        scoreSkill: Number(row.score_skill),
        scoreAttitude: Number(row.score_attitude),
        collectionId: row.collection,
      })),
    };
  });

  router.rpc(Order.method.getItsAccompanyOrderEvaluate, ({ companionUid, collectionIdList, loadMore }, context) => {
    // Shared by page and count so that both follow the same conditions. An empty list of
    // collections becomes '[]' and admits all of them. Reviews with nothing but scores are
    // included, unlike among the latest.
    const about = `companion_uid = ?1 AND evaluated_at IS NOT NULL AND ${isServed} AND (?2 = '[]' OR collection IN (SELECT value FROM json_each(?2)))`;
    const values = [companionUid, JSON.stringify(collectionIdList)] as const;
    // Pages run down by order id, not by time of review. One row beyond the page is fetched: 21
    // rows mean that more follow, and the twentieth id becomes the next loadMore.
    const rows = database.all<OrderRow>(`SELECT * FROM companion_order WHERE ${about} AND id < ?3 ORDER BY id DESC LIMIT ?4`, [
      ...values,
      loadMore || LATEST,
      REVIEWS_PER_PAGE + 1,
    ]);
    const shown = rows.slice(0, REVIEWS_PER_PAGE);
    const people = peopleByUid(service, shown, (row) => row.uid);
    const { total } = database.get<{ total: bigint }>(`SELECT count(*) AS total FROM companion_order WHERE ${about}`, values)!;
    // Times go out in whole seconds, so 1,999 ms gives 1. The type is fixed since only rows with
    // evaluated_at get this far.
    return {
      loadMore: rows.length > shown.length ? shown.at(-1)!.id : 0n,
      totalCount: Number(total),
      items: shown.map((row) => ({
        uid: row.uid,
        nickname: people.get(row.uid)?.nickname ?? '',
        evaluation: row.evaluation,
        comments: commentsOf(row, languageOf(context)),
        scoreSkill: Number(row.score_skill),
        scoreAttitude: Number(row.score_attitude),
        evaluationAt: (row.evaluated_at ?? 0n) / 1000n,
        type: EvaluationType.EVALUATION_TYPE_USER,
        orderId: String(row.id),
      })),
    };
  });
}
