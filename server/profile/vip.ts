/*
 * Keeps the VIP points that people earn with coins and answers the calls about VIP ranks. Points
 * live in the table "earned"; a level isn't stored but worked out from them with vipLevelOf on
 * each request. Adding points compares the level before and after, hands out what is new and
 * pushes the change to the person. The calls join those points with the fixed lists of ranks,
 * privileges and backgrounds, which are built once when the module loads.
 */
import { DecorationType } from '#proto/core/enums_pb';
import { Premium } from '#proto/premium/premium_pb';
import { VIP, VIPUpdatePushSchema } from '#proto/vemo/vip/vip_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import { gradients } from '#ui/pictures/plugin/colours';
import { decorations } from './decorations';
import { awardMedals } from './medals';
import { standingsOf } from './standing';
import { vipLevelOf, vipRanks } from './vipRanks';
import { giveDecoration } from './wardrobe';

/**
 * A hundred years of 365 days: decorations are given for a number of days, and those of a rank
 * should not run out.
 */
const FOREVER_DAYS = 36_500;

/**
 * Whoever has no row yet has 0 points. The database gives a bigint, which becomes a plain number
 * here because the thresholds are compared as numbers.
 */
const pointsOf = ({ database }: Service, uid: bigint): number =>
  Number(database.get<{ vip: bigint }>('SELECT vip FROM earned WHERE uid = ?', [uid])?.vip ?? 0);

/** Counts coins that somebody bought. Who comes up a rank gets what belongs to it, and puts it on. */
export function addVipPoints(service: Service, uid: bigint, points: number): void {
  // Must be read before the points are added, or the old and the new level would be equal and
  // nothing would be given. With 400 points and 1200 more, the level goes from 0 to 2 in one step.
  const fromLevel = vipLevelOf(pointsOf(service, uid));
  // The first purchase creates the row; later ones add to what is there, so the sum is made by the
  // database and not from a value read earlier.
  service.database.run('INSERT INTO earned (uid, vip) VALUES (?1, ?2) ON CONFLICT DO UPDATE SET vip = vip + ?2', [uid, points]);
  awardMedals(service, uid);
  const value = pointsOf(service, uid);
  const toLevel = vipLevelOf(value);
  // Level 0 looks up index -1, which is undefined, so somebody without a rank starts from an empty
  // list.
  const known = vipRanks[fromLevel - 1]?.decorationIds ?? [];
  // The list of a rank includes what lower ranks bring, so a jump over several ranks misses
  // nothing, and leaving out the known ids keeps decorations from being given twice. If the level
  // stays, both lists are equal and nothing is given.
  for (const id of vipRanks[toLevel - 1]?.decorationIds ?? []) if (!known.includes(id)) giveDecoration(service, uid, id, FOREVER_DAYS);
  const updatedAt = BigInt(service.now());
  // Sent on each call, with a new rank or without; only a higher level makes it an upgrade that
  // names both levels.
  service.pushToUser(uid, VIPUpdatePushSchema, {
    uid,
    event:
      toLevel > fromLevel
        ? { case: 'levelUpgrade', value: { value: BigInt(value), fromLevel, toLevel, updatedAt } }
        : { case: 'valueChage', value: { value: BigInt(value), updatedAt } },
  });
}

/**
 * Somebody without a row isn't frozen, since the query finds nothing for them either way.
 */
const isFrozen = ({ database }: Service, uid: bigint): boolean =>
  database.get('SELECT 1 FROM earned WHERE uid = ? AND vip_frozen', [uid]) !== undefined;

/**
 * Words for decorations in the list of privileges, where they replace an empty name and text. A
 * type that is missing here would stay without words there.
 */
const kinds: { readonly [Type in DecorationType]?: { name: string; about: string } } = {
  [DecorationType.HEADWEAR]: { name: 'Avatar frame', about: 'A frame around your picture' },
  [DecorationType.CHAT_BUBBLE]: { name: 'Chat bubble', about: 'A bubble of its own for what you write' },
  [DecorationType.RIDE]: { name: 'Ride', about: 'A ride that brings you into rooms' },
  [DecorationType.COLOR_NICKNAME]: { name: 'Colored name', about: 'Your name in colors' },
  [DecorationType.MIC_WAVE_ANIMATION]: { name: 'Bright voice', about: 'Brighter waves around you while you speak on a seat' },
  [DecorationType.PREMIUM_MEDAL]: { name: 'Legend', about: 'A medal before all others beside your name' },
};

/** What lies behind the conversations of a VIP, from each rank on */
const backgrounds = [
  { level: 9, url: coverUrl('crown', ['FFE9C2', 'F3F5FA'], 'paper') },
  { level: 6, url: coverUrl('sparkles', ['DCE8FF', 'F3F5FA'], 'paper') },
  { level: 3, url: coverUrl('crown', ['D6F5F0', 'F3F5FA'], 'paper') },
] as const;

/** All that VIP brings, and from which rank on. */
const privileges = [
  { name: 'VIP tag', about: 'A tag beside your name shows your rank', thumbUrl: vipRanks[0]!.tagUrl, minLevel: 1 },
  { name: 'VIP medal', about: 'A medal on your profile', thumbUrl: vipRanks[0]!.badgeUrl, minLevel: 1 },
  { name: 'VIP list in rooms', about: 'You stand in the list of VIPs of each room', thumbUrl: pictureUrl('sparkles'), minLevel: 1 },
  { name: 'Grand entrance', about: 'Everybody in the room sees you come in', thumbUrl: pictureUrl('trumpet'), minLevel: 2 },
  {
    name: 'Chat background',
    about: 'Your conversations get a background of their own',
    thumbUrl: pictureUrl('framed-picture'),
    minLevel: backgrounds.at(-1)!.level,
  },
  { name: 'VIP gifts', about: 'You can give gifts that only VIPs have', thumbUrl: pictureUrl('wrapped-gift'), minLevel: 1 },
  ...decorations.flatMap(({ vip, type, picture }) =>
    vip ? [{ name: '', about: '', ...kinds[type], thumbUrl: picture, minLevel: vip }] : [],
  ),
].sort((one, other) => one.minLevel - other.minLevel);

/**
 * Depends on the rank alone, not on who asks. The total is the same for each rank, while the
 * activated ones include those of lower ranks.
 */
const countOf = (level: number) => ({
  totalNumOfPrivileges: privileges.length,
  activatedNumOfPrivileges: privileges.filter(({ minLevel }) => minLevel <= level).length,
});

/** The points of coins that were bought since midnight. */
const pointsToday = ({ database, now }: Service, uid: bigint): bigint =>
  database.get<{ points: bigint | null }>(
    "SELECT sum(amount) AS points FROM payment WHERE to_uid = ? AND currency = 'coin' AND request_id LIKE 'order %' AND at >= ?",
    [uid, new Date(now()).setHours(0, 0, 0, 0)],
  )?.points ?? 0n;

export function routes(router: Router, service: Service) {
  router.rpc(VIP.method.getVIPHomeInfo, ({ uid: asked }, context) => {
    const caller = callerOf(context);
    // A uid of 0 is falsy, as a bigint too, so a request that names nobody is about the caller.
    const uid = asked || caller;
    const points = pointsOf(service, uid);
    const frozen = isFrozen(service, uid);
    // Freezing takes away the level but not the points: with 1600 points, level is 0 while
    // originLevel remains 2. What was bought today is told only to the person themselves; for
    // others it is 0.
    return {
      enabled: true,
      level: frozen ? 0 : vipLevelOf(points),
      frozen,
      originLevel: vipLevelOf(points),
      currentValue: BigInt(points),
      todayValue: uid === caller ? pointsToday(service, uid) : 0n,
      configs: vipRanks.map(({ level, threshold, badgeUrl }) => ({
        level,
        threshold: BigInt(threshold),
        badgeUrl,
        privileges: privileges.map(({ name, about, ...privilege }) => ({
          ...privilege,
          nameKey: named(name, languageOf(context)),
          detailKey: named(about, languageOf(context)),
        })),
        ...countOf(level),
      })),
    };
  });
  router.rpc(VIP.method.getCurrentVIPInfo, ({ uid }, context) => {
    const person = uid || callerOf(context);
    const points = pointsOf(service, person);
    return { enabled: true, level: isFrozen(service, person) ? 0 : vipLevelOf(points), currentValue: BigInt(points) };
  });
  // Here each rank carries its own privileges from vipRanks, while getVIPHomeInfo repeats the
  // whole list with a minLevel on each entry. They are renamed because the module has another list
  // called privileges, which countOf counts.
  router.rpc(VIP.method.getVIPConfig, () => ({
    enabled: true,
    popupImageUrl: coverUrl('crown', gradients.play, 'poster', 'VIP'),
    configs: vipRanks.map(({ level, threshold, privileges: brought }) => ({
      level,
      threshold: BigInt(threshold),
      privileges: brought.map((privilege) => ({ privilege })),
      ...countOf(level),
    })),
  }));

  // Both of two who talk see that of the higher rank.
  router.rpc(Premium.method.batchGetPremiumChatBackground, ({ targetUidList }, context) => {
    // At most 100 people are answered for; the caller's own standing is fetched along with theirs,
    // as each pair needs it.
    const [caller, uids] = [callerOf(context), targetUidList.slice(0, 100)];
    const standings = standingsOf(service, [caller, ...uids]);
    const levelOf = (uid: bigint) => standings.get(uid)?.vipLevel ?? 0;
    const chatBackgroundList = uids.flatMap((uid) => {
      const level = Math.max(levelOf(caller), levelOf(uid));
      // The backgrounds are sorted from the highest rank down, so the first match is the best one.
      // Level 7 fails 9 and matches 6, giving index 1; level 2 matches none, and that person is
      // left out of the list.
      const idx = backgrounds.findIndex((background) => level >= background.level);
      return idx < 0 ? [] : { uid, idx };
    });
    // The mapping has the same indexes as keys, so the order of the backgrounds must stay the one
    // that findIndex searched.
    return { chatBackgroundList, chatBackgroundMapping: Object.fromEntries(backgrounds.entries()) };
  });
}
