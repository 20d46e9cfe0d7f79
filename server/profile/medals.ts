/*
 * Awards medals for sums of coins and lists them together with the activity medals of a wardrobe.
 * The constants in `kinds` and `steps` are the common ground: awardMedals compares the totals in
 * the `earned` table with them and writes new levels to `achievement`, while the route builds
 * names, sums and pictures from the same numbers. Changing a step therefore changes what is shown
 * for medals already handed out, since `achievement` keeps just the level and the time.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { DecorationType } from '#proto/core/enums_pb';
import { type AchievementMedalConfigSchema, AchievementMedalType, MedalType } from '#proto/profile/medals_pb';
import { Profile } from '#proto/profile/profile_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { medalEffectUrl } from '#server/pictures/effects';
import { pictureUrl } from '#server/pictures/pictures';
import { decorationInfoOf, decorationOf } from './decorations';

/**
 * Both fields are optional in the message itself; they are required here because levels are
 * matched and sorted, and sums compared, without checks for undefined.
 */
type Config = MessageInitShape<typeof AchievementMedalConfigSchema> & { levelId: number; value: bigint };

/** Medals for what somebody has done, in five levels each. */
const kinds = [
  {
    type: AchievementMedalType.AM_GIFT,
    counts: 'given',
    name: 'Generous',
    source: 'Coins given as gifts',
    icon: 'wrapped-gift',
    from: 100,
  },
  {
    type: AchievementMedalType.AM_RECEIVE_GIFT,
    counts: 'received',
    name: 'Beloved',
    source: 'Coins received as gifts',
    icon: 'sparkling-heart',
    from: 100,
  },
  { type: AchievementMedalType.AM_RECHARGE, counts: 'vip', name: 'Treasurer', source: 'Coins bought', icon: 'money-bag', from: 500 },
] as const;
/**
 * Multipliers of `from`: 100 gives 100, 1000, 5000, 25000 and 100000 coins. They must ascend,
 * because awardMedals takes the number of steps passed as the level. Colours and numerals are read
 * with the same index, so the three lists need the same length.
 */
const steps = [1, 10, 50, 250, 1000];
const colours = ['D8A893', 'B9C4D6', 'F5B83D', '6FD3FF', 'B98BFF'];
const numerals = ['I', 'II', 'III', 'IV', 'V'];

type Kind = (typeof kinds)[number];
/**
 * The keys are also column names of `earned`, so another kind with a new `counts` needs its column
 * in both SELECTs below.
 */
type Earned = Record<Kind['counts'], bigint>;

/**
 * The third level of the first kind has index 2: levelId 3, 100 * 50 = 5000 coins, numeral III and
 * colour F5B83D.
 */
const configsOf = ({ type, name, source, icon, from }: Kind, language: string): Config[] =>
  steps.map((step, index) => ({
    type,
    levelId: index + 1,
    value: BigInt(from * step),
    name: `${named(name, language)} ${numerals[index]}`,
    source: `${named(source, language)}: ${from * step}`,
    iconUrl: pictureUrl(`medal-${icon}-${colours[index]}`),
    resourceUrl: medalEffectUrl(`medal-${icon}-${colours[index]}`),
  }));

/** The medals for giving that lie between two sums of coins. */
export const givingMedals = (from: number, to: number, language: string) =>
  configsOf(kinds[0], language).filter(({ value }) => value > from && value <= to);

/** Hands out the medals that somebody has reached by now. */
export function awardMedals({ database, now }: Service, uid: bigint): void {
  const earned = database.get<Earned>('SELECT given, received, vip FROM earned WHERE uid = ?', [uid]);
  if (!earned) return;
  // The highest level for each kind is enough, as levels are handed out without gaps.
  const known = database.all<{ kind: bigint; level: bigint }>(
    'SELECT kind, max(level) AS level FROM achievement WHERE uid = ? GROUP BY kind',
    [uid],
  );
  for (const { type, counts, from } of kinds) {
    // With 6000 coins given, the steps at 100, 1000 and 5000 are passed, so level 3 is reached.
    // Comparing a bigint with a number needs no conversion in JavaScript.
    const reached = steps.filter((step) => earned[counts] >= from * step).length;
    const had = Number(known.find(({ kind }) => Number(kind) === type)?.level ?? 0);
    // Fills in the levels between: from 1 to 3 it adds 2 and 3. If nothing new is reached the loop
    // doesn't run, so calling this again adds no rows.
    for (let level = had + 1; level <= reached; level++)
      database.run('INSERT INTO achievement VALUES (?, ?, ?, ?)', [uid, type, level, now()]);
  }
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Profile.method.getUserMedalsV2, ({ uid: asked, medalType }, context) => {
    // An id of zero is falsy and means the caller's own medals.
    const uid = asked || callerOf(context);
    const language = languageOf(context);
    const earned = database.get<Earned>('SELECT given, received, vip FROM earned WHERE uid = ?', [uid]);
    const got = database.all<{ kind: bigint; level: bigint; at: bigint }>('SELECT * FROM achievement WHERE uid = ? ORDER BY at DESC', [
      uid,
    ]);
    // Holds the five levels of every kind, reached or not. A getTime of 0 marks those not reached,
    // and the filter for `obtained` relies on that.
    const achievements = kinds.map((kind) => ({
      type: kind.type,
      typeName: named(kind.name, language),
      list: configsOf(kind, language).map((medalConfig) => {
        const at = got.find(({ kind: of, level }) => Number(of) === kind.type && Number(level) === medalConfig.levelId)?.at;
        return { medalConfig, value: earned?.[kind.counts] ?? 0n, getTime: at === undefined ? 0n : at / 1000n };
      }),
    }));
    if (medalType === MedalType.MT_ACHIEVEMENT) return { onlyAchieve: achievements };

    // Highest level first; the sort is stable, so equal levels keep the order of `kinds`.
    const obtained = achievements
      .flatMap(({ list }) => list.filter(({ getTime }) => getTime > 0n))
      .sort((one, other) => other.medalConfig.levelId - one.medalConfig.levelId);
    const activities = database.all<{ decoration: bigint; begins_at: bigint; ends_at: bigint }>(
      `SELECT decoration, begins_at, ends_at FROM wardrobe WHERE uid = ? AND type = ${DecorationType.PERSONAL_MEDAL} ORDER BY ends_at DESC`,
      [uid],
    );
    const list = [
      ...activities.flatMap(({ decoration: id, begins_at, ends_at }) => {
        // An id without a decoration or without its info drops out of the list instead of failing
        // the whole answer.
        const decoration = decorationOf(id);
        const info = decoration && decorationInfoOf(decoration, { begin: Number(begins_at), end: Number(ends_at), language });
        return info ? [{ medalType: MedalType.MT_ACTIVITY, decorationInfo: info }] : [];
      }),
      ...(medalType === MedalType.MT_ACTIVITY
        ? []
        : obtained.map((achievementMedalInfo) => ({ medalType: MedalType.MT_ACHIEVEMENT, achievementMedalInfo }))),
    ];
    // The count can differ from the length of `list`: it leaves out activity medals that have
    // ended, and includes achievements even when just activities were asked for.
    return {
      list,
      achievementMedalAllConfig: Object.fromEntries(kinds.map((kind) => [kind.type, { list: configsOf(kind, language) }])),
      count: BigInt(obtained.length + activities.filter(({ ends_at }) => ends_at > now()).length),
    };
  });
}
