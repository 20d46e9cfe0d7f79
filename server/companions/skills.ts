/*
 * Answers what the app asks about companions and the games they can be hired for: lists,
 * recommended groups, one companion's page and the coupons that lower a price. A row in
 * companion_skill is all that makes somebody a companion, with one row for each game. Handlers
 * select such rows, and introductionOf turns a row into what the app shows, adding rating, rank,
 * labels and the price with the reader's best coupon. Both lists pass through coversOf, which puts
 * the person beside the skill. Outside of the table a skill travels as one id, which skillIdOf
 * joins and skillOf takes apart again.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { SkillCoverSchema } from '#proto/game_accompany/skills_pb';
import type { SkillIntroductionSchema } from '#proto/gameaccompany/companion_pb';
import type { ScoreDetailSchema } from '#proto/gameaccompany/companion_tags_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { pageOfOthers, shownIn } from '#server/base/paging';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { countryOf } from '#server/configuration/countries';
import { named } from '#server/configuration/names';
import { downloadUrl } from '#server/files/uploads';
import { peopleByUid, userInfosOf } from '#server/profile/people';
import { isPlayed, serviceName } from '#server/profile/tagCollections';
import { RANKED_GAME } from '#server/profile/tags';
import { timeTagOf } from './centre';
import { bestCoupon, type Coupon, couponInfo, couponsOf, isNewCustomer } from './coupons';
import { labelsOf } from './labels';
import { isServed } from './orders';
import { standingIn } from './ranks';
import { levelInfoOf } from './score';
import { wishesFrom } from './skillFilters';

/**
 * Used when a request leaves count at 0, which is how protobuf gives an unset number.
 */
const SKILLS_PER_PAGE = 20;

/** So many stand side by side. */
const RECOMMENDED = 3;
/**
 * Each `where` is pasted into the SQL of getTagCompanionList as it stands, so it has to be fixed
 * text written here and never something from a request. 'true' lets everybody through. The groups
 * reach the app in this order.
 */
const recommended = [
  { title: 'Playmates of the week', where: 'true' },
  { title: 'Promised win', where: "win_rank <> ''" },
];

/**
 * A row of companion_skill as SELECT * gives it, so the field names have to stay those of the
 * columns. INTEGER columns arrive as bigint and are turned into numbers where the app's messages
 * need them.
 */
export interface Skill {
  uid: bigint;
  collection: string;
  /**
   * Coins for one game, before any discount. The table refuses 0 and less.
   */
  price: bigint;
  /**
   * The per cent that are paid, not those taken off: 100 is the full price, and with 80 a price of
   * 60 becomes 48.
   */
  discount: bigint;
  introduction: string;
  /**
   * Empty while nothing is recorded; introductionOf then sends no audio at all.
   */
  voice: string;
  voice_seconds: bigint;
  /**
   * With so many games one more is free; 0 turns the offer off.
   */
  buy_n: bigint;
  /** Coins for a minute on the phone; 0 takes no such calls */
  call_price: bigint;
  /**
   * Up to this rank a win is promised; empty means that nothing is promised.
   */
  win_rank: string;
  /** Sent by itself to who looks at them, in their working hours and outside */
  greeting: string;
  greeting_away: string;
}

/** Names one skill of one companion: "100007_mobile_legends". */
export const skillIdOf = ({ uid, collection }: Pick<Skill, 'uid' | 'collection'>): string => `${uid}_${collection}`;

/**
 * Throws instead of returning undefined, so callers can use the result at once. An id that can't
 * be read is refused in the same way as a skill that is gone.
 */
export function skillOf({ database }: Service, skillId: string): Skill {
  // The uid ends at the first underscore and everything behind it is the collection, so
  // "100007_mobile_legends" gives 100007 and "mobile_legends". Eighteen digits fit into SQLite's
  // signed 64-bit integer, while nineteen might not. Without a match both names stay undefined.
  const [, uid, collection] = /^(\d{1,18})_(.+)$/.exec(skillId) ?? [];
  // The `!` holds because the pattern only matches when both parts are there, and uid has been
  // tested just before.
  const skill = uid && database.get<Skill>('SELECT * FROM companion_skill WHERE uid = ? AND collection = ?', [BigInt(uid), collection!]);
  if (!skill) throw refusal(Code.NotFound, 'SKILL_NOT_FOUND', 'This service is not offered any more');
  return skill;
}

/**
 * One game is enough. Whether they take orders at the moment stands in companion_hours and isn't
 * asked here.
 */
export const isCompanion = ({ database }: Service, uid: bigint): boolean =>
  database.get('SELECT 1 FROM companion_skill WHERE uid = ?', [uid]) !== undefined;

/** How many orders a companion has served, for one game or for all, and how customers have found them. */
function recordOf({ database }: Service, uid: bigint, collection = '') {
  // An aggregate without GROUP BY gives one row even when there are no orders, hence the `!`; the
  // sums would then be NULL, which coalesce turns into 0. count(evaluated_at) skips NULL and so
  // counts only the reviewed orders. An empty collection switches the condition on the game off.
  const { orders, reviews, ability, attitude } = database.get<Record<'orders' | 'reviews' | 'ability' | 'attitude', bigint>>(
    `SELECT count(*) AS orders, count(evaluated_at) AS reviews, coalesce(sum(score_skill), 0) AS ability,
       coalesce(sum(score_attitude), 0) AS attitude
     FROM companion_order WHERE companion_uid = ?1 AND (?2 = '' OR collection = ?2) AND ${isServed}`,
    [uid, collection],
  )!;
  // Two reviews with 10 and 8 give 18 / 2 / 2, shown as "4.5". Without reviews it is "0", which
  // also avoids dividing by zero.
  const stars = (sum: bigint) => (reviews ? (Number(sum) / Number(reviews) / 2).toFixed(1) : '0'); // twice as many are kept
  // The composite is the mean of both sums. Bigint division drops a half: one review with 10 and 9
  // gives 19 / 2 = 9, so "4.5".
  const scoreDetail = {
    avgScoreSkill: stars(ability),
    avgScoreAttitude: stars(attitude),
    avgScoreComposite: stars((ability + attitude) / 2n),
    evaluationCount: Number(reviews),
  };
  return { orders: Number(orders), scoreDetail };
}

/** How customers have found a companion, over all games. */
export const starsOf = (service: Service, uid: bigint): MessageInitShape<typeof ScoreDetailSchema> => recordOf(service, uid).scoreDetail;

/** The same for one game, where they can be hired for it. */
export function ratingIn(service: Service, uid: bigint, collection: string) {
  // Where the game isn't offered there is no row, and the && below passes the undefined on, even
  // if older orders for that game exist.
  const skill = service.database.get<Skill>('SELECT * FROM companion_skill WHERE uid = ? AND collection = ?', [uid, collection]);
  return skill && { skillId: skillIdOf(skill), collectionId: collection, scoreDetail: recordOf(service, uid, collection).scoreDetail };
}

/** How many per cent of its price the first game of an order costs. */
export const discountWith = ({ discount }: Pick<Skill, 'discount'>, coupon: Coupon | undefined): number =>
  Math.round((Number(discount) * Number(coupon?.percent ?? 100)) / 100);

/**
 * Rounds up to whole coins: 55 at 85 per cent is 46.75 and costs 47. Multiplying before dividing
 * keeps whole amounts exact, so 60 at 80 per cent is 48.
 */
export const priceAfter = (price: number, discount: number): number => Math.ceil((price * discount) / 100);

/** A skill as the app shows it, with what customers have said about it. Whoever is named as its reader sees what they would pay. */
export function introductionOf(
  service: Service,
  skill: Skill,
  language: string,
  reader?: bigint,
): MessageInitShape<typeof SkillIntroductionSchema> {
  const { uid, collection, introduction, voice, voice_seconds, buy_n, win_rank } = skill;
  const price = Number(skill.price);
  // Without a reader no coupon is looked up, and the price shown is the one that holds for
  // everybody.
  const coupon = reader === undefined ? undefined : bestCoupon(service, reader, skill);
  // Both percentages multiply: a skill at 90 with a coupon of 80 costs 72 per cent.
  const discount = discountWith(skill, coupon);
  // Counts this game alone, unlike starsOf. It is a query for each skill, so a long list repeats
  // it for every row.
  const { orders, scoreDetail } = recordOf(service, uid, collection);
  const { rank, power } = standingIn(service, uid, collection);
  // Fields that depend on a coupon stay undefined or empty without one. totalScore goes back to
  // the doubled scale of the table: a composite of "4.5" becomes 9.
  return {
    primaryTag: rank ? [{ localizedName: rank }] : [],
    power: BigInt(power),
    opsTagList: labelsOf(service, uid).map((name) => ({ name: { defaultValue: name } })),
    skillId: skillIdOf(skill),
    collectionId: collection,
    skillLocalizedName: serviceName(collection, language),
    price: {
      price,
      discount,
      unit: named(isPlayed(collection) ? 'Game' : 'Half an hour', language),
      discountedPrice: BigInt(priceAfter(price, discount)),
      couponExpireAt: coupon && coupon.expires_at / 1000n,
      newCustomerPrice: coupon !== undefined && isNewCustomer(service, coupon.uid),
    },
    audio: voice ? { url: downloadUrl(voice), long: Number(voice_seconds) } : undefined,
    availableCoupons: coupon ? [couponInfo(coupon, skill)] : [],
    orderConfig: { openBuyN: buy_n > 0n, buyN: Number(buy_n), openWinWin: win_rank !== '', tagId: win_rank },
    orderDescription: { completeOrder: orders, totalScore: Math.round(Number(scoreDetail.avgScoreComposite) * 2) },
    companionDesc: { input: introduction },
    scoreDetail,
  };
}

/**
 * Registers calls of three services, GameAccompany, TopicChannel and Order. The two helpers at the
 * top live inside because they share the service and its database.
 */
export function routes(router: Router, service: Service) {
  const { database } = service;
  // Place is 0 until it is set, so the name of the game decides between equal places and keeps the
  // order steady.
  const skillsOf = (uid: bigint) => database.all<Skill>('SELECT * FROM companion_skill WHERE uid = ? ORDER BY place, collection', [uid]);

  // Keeps the order of the rows. The people are fetched together before the loop; somebody who
  // isn't found still gets a cover, with an empty nickname.
  function coversOf(rows: readonly Skill[], asker: bigint, language: string): MessageInitShape<typeof SkillCoverSchema>[] {
    const people = peopleByUid(service, rows, ({ uid }) => uid);
    return rows.map((skill) => ({
      uid: skill.uid,
      nickname: people.get(skill.uid)?.nickname ?? '',
      userInfo: people.get(skill.uid),
      accompanyLevel: levelInfoOf(service, skill.uid, language),
      currentSkillIntroduction: introductionOf(service, skill, language, asker),
    }));
  }

  // Real people with the app open come first, then those in rooms, each by their score of this week. Without a game, everybody stands there once.
  router.rpc(GameAccompany.method.getSkillList, ({ count, queryOption, loadMore }, context) => {
    const asker = callerOf(context);
    // Tabs with an empty id are dropped, so a request with nothing but such tabs counts as one
    // without a game.
    const wanted = queryOption?.tabSelector.map(({ collectionId }) => collectionId).filter(Boolean) ?? [];
    // The choices of all tabs go into one list and apply to every wanted game, not just to the tab
    // where they were made.
    const chosen =
      queryOption?.tabSelector.flatMap(({ secondarySelector }) => secondarySelector.flatMap((one) => one.secondaryTabIds)) ?? [];
    // In the query gender 0, an empty list of ranks and promisesWin being false each switch their
    // own condition off. The highest price is compared after the skill's discount, but before any
    // coupon.
    const { highestPrice, ranks, gender, promisesWin } = wishesFrom(wanted, chosen);
    // A count of 0 becomes 20, and one of 120 is cut to 50.
    const size = Math.min(count || SKILLS_PER_PAGE, 50);
    // The query leaves these uids out rather than skipping a number of rows: the order shifts
    // between two requests as people come and go, and an offset would then repeat some and miss
    // others.
    const shown = shownIn(loadMore);
    // Lists travel as JSON text for json_each, and '[]' means that nothing was chosen. Without a
    // game the inner SELECT keeps each companion's first one, by place and then by price. In ORDER
    // BY a true condition is 1 and sorts behind 0, hence the negated tests; a missing score is
    // NULL and comes last. uid and collection at the end settle ties. One row more than the page
    // holds is asked for.
    const found = database.all<Skill>(
      `SELECT skill.* FROM companion_skill AS skill LEFT JOIN presence USING (uid)
       WHERE uid <> ?1 AND skill.uid NOT IN (SELECT value FROM json_each(?4)) AND price * discount / 100 <= ?5 AND (NOT ?8 OR win_rank <> '')
         AND (?7 = 0 OR (SELECT gender FROM profile WHERE profile.uid = skill.uid) = ?7)
         AND (?6 = '[]' OR EXISTS (
           SELECT 1 FROM person_tags, json_each(chosen, '$.rank') AS rank
           WHERE person_tags.uid = skill.uid AND person_tags.collection = skill.collection
             AND rank.value IN (SELECT value FROM json_each(?6))))
         AND (?2 = '[]' OR collection IN (SELECT value FROM json_each(?2)))
         AND (?2 <> '[]' OR collection = (SELECT collection FROM companion_skill AS first WHERE first.uid = skill.uid ORDER BY place, price LIMIT 1))
         AND skill.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
         AND skill.uid NOT IN (SELECT uid FROM companion_hours WHERE NOT takes_orders)
       ORDER BY skill.uid NOT IN (SELECT value FROM json_each(?9)), presence.uid IS NULL,
         (SELECT score FROM companion_standing WHERE companion_standing.uid = skill.uid) DESC,
         (SELECT count(*) FROM companion_order WHERE companion_uid = skill.uid AND ${isServed}) DESC, skill.uid, collection
       LIMIT ?3`,
      [
        asker,
        JSON.stringify(wanted),
        size + 1,
        shown,
        highestPrice,
        JSON.stringify(ranks),
        gender,
        promisesWin,
        `[${service.connected()}]`,
      ],
    );
    const { rows, loadMore: next } = pageOfOthers(found, size, shown, ({ uid }) => uid);
    return { skillCover: coversOf(rows, asker, languageOf(context)), loadMore: next };
  });

  // They stand between the others in the list, a few at a time.
  router.rpc(GameAccompany.method.getTagCompanionList, (_request, context) => {
    const [asker, language] = [callerOf(context), languageOf(context)];
    // Each group has its own query, so the same companion can stand in both. Within a group nobody
    // appears twice, because only one game is looked at and the table has one row for each uid and
    // game.
    const groups = recommended.flatMap(({ title, where }) => {
      const rows = database.all<Skill>(
        `SELECT skill.* FROM companion_skill AS skill WHERE collection = ?1 AND uid <> ?2 AND ${where}
           AND uid NOT IN (SELECT other FROM apart WHERE uid = ?2) AND uid NOT IN (SELECT uid FROM companion_hours WHERE NOT takes_orders)
         ORDER BY (SELECT score FROM companion_standing WHERE companion_standing.uid = skill.uid) DESC,
           (SELECT count(*) FROM companion_order WHERE companion_uid = skill.uid AND ${isServed}) DESC, uid LIMIT ?3`,
        [RANKED_GAME, asker, RECOMMENDED],
      );
      // A group that can't be filled is left out whole: with two companions instead of three,
      // flatMap adds nothing.
      return rows.length < RECOMMENDED ? [] : [{ title: named(title, language), companionList: coversOf(rows, asker, language) }];
    });
    return { groups, interval: 10 };
  });

  // Counts people and not skills: the join gives a row for each game, and DISTINCT makes one of
  // them again. The scene in the request isn't looked at.
  router.rpc(TopicChannel.method.getAccompanyCountByScene, () => ({
    accompanyCount: Number(
      database.get<{ here: bigint }>('SELECT count(DISTINCT uid) AS here FROM companion_skill JOIN presence USING (uid)')!.here,
    ),
  }));

  router.rpc(GameAccompany.method.getSkillIntroduction, ({ uid }, context) => {
    const [asker, language] = [callerOf(context), languageOf(context)];
    // Somebody without games gets empty lists here, not a refusal. An application has sent_at only
    // once it is handed in, so those still being filled in or turned down don't appear.
    return {
      skillIntroduction: skillsOf(uid).map((skill) => introductionOf(service, skill, language, asker)),
      reviewCollectionIds: database
        .all<{ collection: string }>('SELECT collection FROM companion_application WHERE uid = ? AND sent_at IS NOT NULL', [uid])
        .map(({ collection }) => collection),
    };
  });

  router.rpc(GameAccompany.method.getSkillDetailInfo, ({ uid, collectionId }, context) => {
    const asker = callerOf(context);
    // Goes by way of the id to get skillOf's refusal, so a game that isn't offered ends the call
    // before anything else is fetched.
    const skill = skillOf(service, skillIdOf({ uid, collection: collectionId }));
    const [person] = userInfosOf(service, [uid]);
    const language = languageOf(context);
    // Only this skill is priced for the asker. The other ones below are made without a reader:
    // with a coupon of 80 this one may show 48 for 60, while another at 60 stays at 60.
    const currentSkillIntroduction = introductionOf(service, skill, language, asker);
    return {
      skillDetail: {
        companion: {
          uid,
          nickname: person?.nickname ?? '',
          username: person?.username ?? '',
          age: person?.age ?? 0,
          gender: person?.gender ?? 0,
          country: countryOf(person?.country ?? '', language),
        },
        currentSkillIntroduction,
        otherSkillIntroduction: skillsOf(uid)
          .filter(({ collection }) => collection !== collectionId)
          .map((other) => introductionOf(service, other, language)),
        introduction: { text: skill.introduction, audio: currentSkillIntroduction.audio },
        timeTag: timeTagOf(service, uid),
      },
      accompanyLevel: levelInfoOf(service, uid, language),
    };
  });

  router.rpc(Order.method.getUserAccompanyCoupon, (_request, context) => ({
    couponList: couponsOf(service, callerOf(context)).map((coupon) => couponInfo(coupon)),
  }));

  router.rpc(Order.method.batchGetAccompanyCoupon, ({ companionUidList, collectionId: collection }, context) => {
    const asker = callerOf(context);
    // Fetched once, since the coupons belong to the asker and are the same for every companion
    // asked about.
    const coupons = couponsOf(service, asker);
    return {
      userCouponList: companionUidList.slice(0, 50).map((uid) => {
        // Throws if one of the companions doesn't offer the game, and then the whole request is
        // refused.
        const skill = skillOf(service, skillIdOf({ uid, collection }));
        // map makes a new array for each companion, so sorting it in place leaves the shared
        // coupons alone. The sort is stable: coupons of equal status keep the order of couponsOf.
        const couponList = coupons.map((coupon) => couponInfo(coupon, skill));
        // What can be used stands first.
        return { userId: asker, couponList: couponList.sort((a, b) => Number(a.status) - Number(b.status)) };
      }),
    };
  });

  // The keys are strings because an object can't have bigint keys; a uid asked for twice gives one
  // entry.
  router.rpc(GameAccompany.method.isCompanion, ({ uid }) => ({
    isCompanion: Object.fromEntries(uid.map((one) => [String(one), isCompanion(service, one)])),
  }));
}
