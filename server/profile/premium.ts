/*
 * Sells memberships for coins, 30 days at a time, and ends them. joinPremium charges, stores the
 * membership, gives its decorations and pushes the news; endPremium removes what has run out and
 * sees to the medal. Both the route and the pushes get their message from infoOf, which reads the
 * stored row through premiumOf. That check compares with the clock, so a membership stops counting
 * at its end even before endPremium has run.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { durationFromMs, timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { DecorationType } from '#proto/core/enums_pb';
import { type PremiumInfoSchema, PremiumLevel } from '#proto/premium/premium_info_pb';
import { type GetUserPremiumInfoRespSchema, Premium, PushEventSchema } from '#proto/premium/premium_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { moveCoins } from '#server/wallet/wallet';
import { decorationOf } from './decorations';
import { userInfoOf } from './people';
import { giveDecoration, wear } from './wardrobe';

const PREMIUM_DAYS = 30;
/**
 * The membership is stored in milliseconds and decorations are given in days; both come from one
 * constant so that they last equally long.
 */
const LASTS_MS = PREMIUM_DAYS * DAY_MS;

/**
 * Ranks are ordered by the number of their level, so a better rank needs a higher one.
 */
interface PremiumRank {
  level: PremiumLevel;
  name: string;
  /** Of a month, in coins: less than its things cost one by one */
  price: number;
  /** What it brings to wear; the first is its medal */
  decorationIds: readonly [medal: number, ...others: number[]];
}

/** The ranks of the aristocracy. Whoever buys coins comes up in VIP by themselves; these are bought for a month. */
export const premiumRanks: readonly PremiumRank[] = [
  { level: PremiumLevel.LEVEL_10000, name: 'Pearl', price: 399, decorationIds: [911, 103, 203] },
  { level: PremiumLevel.LEVEL_20000, name: 'Ruby', price: 999, decorationIds: [912, 104, 201, 301, 401] },
  { level: PremiumLevel.LEVEL_30000, name: 'Sapphire', price: 1499, decorationIds: [913, 104, 201, 301, 401, 803, 1002] },
];

interface Membership {
  uid: bigint;
  level: bigint;
  ends_at: bigint;
}

/** The membership that somebody has now, if any. */
export function premiumOf({ database, now }: Service, uid: bigint): { rank: PremiumRank; endsAt: number } | undefined {
  // Over at the very moment of `ends_at`, which matches the `<=` in endPremium.
  const kept = database.get<Membership>('SELECT * FROM premium WHERE uid = ? AND ends_at > ?', [uid, now()]);
  // Without a row this is Number(undefined), NaN, which equals no level. So `kept` exists whenever
  // a rank is found.
  const rank = premiumRanks.find(({ level }) => level === Number(kept?.level));
  return rank && { rank, endsAt: Number(kept!.ends_at) };
}

/**
 * The duration is the length of one month, however much is left or was renewed; the real end is in
 * expireAt.
 */
function infoOf(service: Service, uid: bigint, language: string): MessageInitShape<typeof PremiumInfoSchema> | undefined {
  const own = premiumOf(service, uid);
  if (!own) return undefined;
  const { rank, endsAt } = own;
  const value = named(rank.name, language);
  return {
    level: rank.level,
    name: { locale: language, value },
    nameI18n: { defaultValue: value },
    expireAt: timestampFromMs(endsAt),
    duration: durationFromMs(LASTS_MS),
    numOfAbility: rank.decorationIds.length,
  };
}

/** Makes somebody a member for a month, or for a month more. Nobody buys less than they have. */
export function joinPremium(service: Service, uid: bigint, level: number, requestId: string): void {
  const { database, now } = service;
  const rank = premiumRanks.find((one) => one.level === level);
  const own = premiumOf(service, uid);
  // Checked before any coins move. The same rank passes and counts as a renewal.
  if (!rank || (own && own.rank.level > rank.level)) throw refusal(Code.NotFound, 'NOT_SOLD', 'This isn’t sold here');
  // Comparing the objects works because both come out of `premiumRanks`.
  const isSame = own?.rank === rank;
  // If the payment throws, neither the membership nor the decorations change.
  database.transaction(() => {
    // The uid is part of the id, so equal request ids of two people stay apart.
    moveCoins(service, { requestId: `premium ${uid} ${requestId}`, from: uid, amount: rank.price, reason: `premium ${rank.level}` });
    // A renewal with 10 days left ends in 40 days. An upgrade counts from now: the days left of
    // the lower rank aren't added.
    const endsAt = (isSame ? own.endsAt : now()) + LASTS_MS;
    database.run('INSERT INTO premium VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET level = ?2, ends_at = ?3', [uid, rank.level, endsAt]);
    for (const id of rank.decorationIds) giveDecoration(service, uid, id, PREMIUM_DAYS);
    // Must follow the INSERT, since the message is built from the stored row.
    tell(service, uid, isSame ? 'pushEventRenew' : own ? 'pushEventUpgrade' : 'pushEventApply');
  });
}

/**
 * Uses the language in the person's profile, as there is no request here to take one from.
 */
function tell(service: Service, uid: bigint, what: 'pushEventApply' | 'pushEventExpired' | 'pushEventRenew' | 'pushEventUpgrade'): void {
  const info = infoOf(service, uid, userInfoOf(service, uid).language ?? 'en');
  service.pushToUser(uid, PushEventSchema, { uid, info, pushAt: timestampFromMs(service.now()), event: { case: what, value: {} } });
}

/** Tells whose month is over. Who has worn its medal until now wears another one of this kind, if they have one. */
export function endPremium(service: Service): void {
  const { database, now } = service;
  each(service, database.all<Membership>('SELECT * FROM premium WHERE ends_at <= ?', [now()]), ({ uid }) => {
    database.run('DELETE FROM premium WHERE uid = ?', [uid]);
    // Finds a medal that is still valid, provided that one being worn has ended. Whoever wears a
    // medal with time left gets no row here and keeps it on.
    const other = database.get<{ decoration: bigint }>(
      `SELECT decoration FROM wardrobe WHERE uid = ?1 AND type = ?2 AND ends_at > ?3
         AND EXISTS (SELECT 1 FROM wardrobe WHERE uid = ?1 AND type = ?2 AND worn AND ends_at <= ?3)`,
      [uid, DecorationType.PREMIUM_MEDAL, now()],
    );
    if (other) wear(service, uid, Number(other.decoration));
    // The membership is over by now, so this push carries no info.
    tell(service, uid, 'pushEventExpired');
  });
}

export function routes(router: Router, service: Service) {
  router.rpc(Premium.method.getUserPremiumInfo, (_request, context): MessageInitShape<typeof GetUserPremiumInfoRespSchema> => {
    const uid = callerOf(context);
    // The first id is the medal. Without a membership 0 is looked up, and levelIcon stays unset if
    // that finds nothing.
    const medal = decorationOf(premiumOf(service, uid)?.rank.decorationIds[0] ?? 0);
    return { premiumInfo: infoOf(service, uid, languageOf(context)), displayUi: { levelIcon: medal?.picture } };
  });
}
