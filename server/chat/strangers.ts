import { BotherLimit, LimitReason, SendImLimitReason } from '#proto/friendship/botherlimit/botherlimit_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/caller';
import { follows } from '#server/contacts/follows';
import { standingOf } from '#server/profile/tags';
import type { Router, Service } from '#server/service';

/** So many messages a day may go to somebody who doesn't answer. */
const UNANSWERED = 10;
const DAY_MS = 86_400_000;
/** Players so many ranks higher are not to be bothered out of the blue. */
const RANKS_ABOVE = 3;
/** Who wants to write to the best says first how well they play themselves. */
const BEST_RANK = 'rank_mythic';

/** Whether two people know each other: one follows the other, or the other has answered, or got a gift or an order. */
function isKnown(service: Service, uid: bigint, to: bigint): boolean {
  if (follows(service, uid, to) || follows(service, to, uid)) return true;
  return Boolean(
    service.database.get(
      `SELECT 1 WHERE EXISTS (SELECT 1 FROM message WHERE receiver = ?1 AND sender = ?2 AND receiver_kind = ?3)
         OR EXISTS (SELECT 1 FROM gift_record WHERE sender = ?1 AND receiver = ?2)
         OR EXISTS (SELECT 1 FROM companion_order WHERE (uid = ?1 AND companion_uid = ?2) OR (uid = ?2 AND companion_uid = ?1))`,
      [uid, to, PeerType.USER],
    ),
  );
}

/** Whether somebody has written enough for today to a person who doesn't know them. */
export function isTooMuch(service: Service, uid: bigint, to: bigint): boolean {
  const { count } = service.database.get<{ count: bigint }>(
    'SELECT count(*) AS count FROM message WHERE receiver = ? AND sender = ? AND receiver_kind = ? AND sent_at > ?',
    [to, uid, PeerType.USER, service.now() - DAY_MS],
  )!;
  return count >= UNANSWERED && !isKnown(service, uid, to);
}

export function routes(router: Router, service: Service) {
  router.rpc(BotherLimit.method.checkSendIMLimit, ({ toUid }, context) => {
    const isLimit = isTooMuch(service, callerOf(context), toUid);
    return { isLimit, reason: isLimit ? SendImLimitReason.SEND_IM_LIMIT_REASON_MANY : SendImLimitReason.SEND_IM_LIMIT_REASON_NONE };
  });

  router.rpc(BotherLimit.method.botherLimit, ({ uid: to }, context) => {
    const uid = callerOf(context);
    const [own, other] = [standingOf(service, uid), standingOf(service, to)];
    const isUnranked = own.place < 0;
    const isAbove = isUnranked ? other.rank === BEST_RANK : other.place - own.place >= RANKS_ABOVE;
    if (!isAbove || isKnown(service, uid, to)) return { isLimit: false, reason: LimitReason.LIMIT_REASON_NONE };
    return { isLimit: true, reason: isUnranked ? LimitReason.LIMIT_REASON_MLBB_POWER_UNKNOW : LimitReason.LIMIT_REASON_MLBB_RANK };
  });
}
