/*
 * Answers the app's two questions before somebody writes to a person they don't know: whether they
 * have sent too much without an answer, and whether the other plays at a much higher rank. The
 * first only passes on what isTooMuch finds. The second compares ranks, lets known people through,
 * and otherwise stores the day of the first try, so that the limit ends once that day is over.
 */
import { DAY_MS } from '#core/clock';
import { BotherLimit, LimitReason, SendImLimitReason } from '#proto/friendship/botherlimit/botherlimit_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { isKnown, isTooMuch } from '#server/contacts/gate';
import { standingOf } from '#server/profile/tags';

/** Players so many ranks higher are not to be bothered out of the blue. */
const RANKS_ABOVE = 3;
/** Who wants to write to the best says first how well they play themselves. */
const BEST_RANK = 'rank_mythic';

export function routes(router: Router, service: Service) {
  router.rpc(BotherLimit.method.checkSendIMLimit, ({ toUid }, context) => {
    const isLimit = isTooMuch(service, callerOf(context), toUid);
    return { isLimit, reason: isLimit ? SendImLimitReason.SEND_IM_LIMIT_REASON_MANY : SendImLimitReason.SEND_IM_LIMIT_REASON_NONE };
  });

  router.rpc(BotherLimit.method.botherLimit, ({ uid: to }, context) => {
    const uid = callerOf(context);
    const [own, other] = [standingOf(service, uid), standingOf(service, to)];
    const isUnranked = own.place < 0;
    // With places 2 and 5 the distance is 3, which is enough; 2 and 4 is not. An unranked caller
    // is held back only from the best rank.
    const isAbove = isUnranked ? other.rank === BEST_RANK : other.place - own.place >= RANKS_ABOVE;
    if (!isAbove || isKnown(service, uid, to)) return { isLimit: false, reason: LimitReason.LIMIT_REASON_NONE };
    if (isUnranked) return { isLimit: true, reason: LimitReason.LIMIT_REASON_MLBB_POWER_UNKNOW };
    // "You can come back tomorrow"
    const today = Math.floor(service.now() / DAY_MS);
    // A row that conflicts with an existing one is ignored, so a new try doesn't push back the
    // stored day.
    service.database.run('INSERT OR IGNORE INTO bother VALUES (?, ?, ?)', [uid, to, today]);
    // A try stored on day 20,000 stays limited for the rest of that day and is free from day
    // 20,001 on. That can be minutes later, as whole days count and not 24 hours.
    const isTomorrow = service.database.get('SELECT 1 FROM bother WHERE uid = ? AND other = ? AND day < ?', [uid, to, today]);
    return isTomorrow
      ? { isLimit: false, reason: LimitReason.LIMIT_REASON_NONE }
      : { isLimit: true, reason: LimitReason.LIMIT_REASON_MLBB_RANK };
  });
}
