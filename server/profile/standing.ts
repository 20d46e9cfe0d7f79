/*
 * Works out what people have earned, what they wear and which family they belong to. Levels aren't
 * stored: standingsOf derives them at reading time from the coin and point totals in earned, then
 * adds the pieces worn and the family. standingOf does the same for one person and gives
 * nothingEarned where there is no entry. countGiven writes the totals; it compares the standings
 * before and after, and pushes a message for a level that has risen.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import type { DecorationInfoSchema } from '#proto/decoration/decoration_pb';
import { LevelEventSchema } from '#proto/profile/pushes_pb';
import type { Service } from '#server/base/service';
import { pictureUrl } from '#server/pictures/pictures';
import { type Decoration, decorationInfoOf, decorationOf } from './decorations';
import { awardMedals, givingMedals } from './medals';
import { vipLevelOf } from './vipRanks';

type DecorationInfo = MessageInitShape<typeof DecorationInfoSchema>;

/** What a person has earned and wears. */
export interface Standing {
  wealthLevel: number;
  charm: number;
  charmLevel: number;
  vipLevel: number;
  worn: readonly (Decoration & { info: DecorationInfo })[];
  /** The family group that they belong to. */
  family?: Family;
}
interface Family {
  id: bigint;
  name: string;
}

/**
 * Reached with 100² * 50 = 500,000 coins; more coins add to the total but not to the level.
 */
const HIGHEST = 100;
/**
 * One shared object stands in for everybody without an entry, so it must be copied and never
 * changed in place.
 */
export const nothingEarned: Standing = { wealthLevel: 0, charm: 0, charmLevel: 0, vipLevel: 0, worn: [] };

/** Each level takes more coins than the one before: 50 for the first, 5000 for the tenth. */
export const levelFor = (coins: number): number => Math.min(HIGHEST, Math.floor(Math.sqrt(coins / 50)));
/**
 * The reverse of levelFor: the fewest coins that reach a level. coinsFor(3) is 450; levelFor(450)
 * is 3 and levelFor(449) is 2.
 */
export const coinsFor = (level: number) => level ** 2 * 50;

interface Earned {
  uid: bigint;
  given: bigint;
  received: bigint;
  vip: bigint;
  vip_frozen: bigint;
}
export interface Piece {
  uid: bigint;
  decoration: bigint;
  begins_at: bigint;
  ends_at: bigint;
}

/** Of several people at once; who has earned nothing yet is left out. */
export function standingsOf({ database, now }: Service, uids: readonly bigint[]): Map<bigint, Standing> {
  // The ids travel as one JSON array such as [7,9], so the SQL stays the same for any number of
  // people. join is used because JSON.stringify refuses bigints. An empty list gives [] and
  // matches no rows.
  const wanted = `[${uids.join()}]`;
  const standings = new Map<bigint, Standing>();
  for (const { uid, given, received, vip, vip_frozen } of database.all<Earned>(
    'SELECT earned.* FROM json_each(?) AS wanted JOIN earned ON uid = wanted.value',
    [wanted],
  )) {
    const charm = Number(received);
    // A suspended rank counts as level 0 here, though its points remain in the row. worn starts
    // empty and is filled from the wardrobe below.
    standings.set(uid, {
      wealthLevel: levelFor(Number(given)),
      charm,
      charmLevel: levelFor(charm),
      vipLevel: vip_frozen ? 0 : vipLevelOf(Number(vip)),
      worn: [],
    });
  }
  // A piece whose ends_at equals the present moment has already run out. The order by decoration
  // carries over into worn, so readers get a steady order.
  const pieces = database.all<Piece>(
    'SELECT wardrobe.* FROM json_each(?) AS wanted JOIN wardrobe ON uid = wanted.value WHERE worn AND ends_at > ? ORDER BY decoration',
    [wanted, now()],
  );
  for (const { uid, decoration: id, begins_at, ends_at } of pieces) {
    const decoration = decorationOf(id);
    // A wardrobe row can name a decoration that decorationOf doesn't find; it is passed over
    // rather than failing the whole list.
    if (!decoration) continue;
    const standing = standings.get(uid) ?? nothingEarned;
    const info = decorationInfoOf(decoration, { begin: Number(begins_at), end: Number(ends_at) });
    // Builds a new object and a new list for each piece. Pushing onto standing.worn instead would
    // put the piece on the shared nothingEarned, and so on everybody.
    standings.set(uid, { ...standing, worn: [...standing.worn, { ...decoration, info }] });
  }
  const families = database.all<Family & { uid: bigint }>(
    `SELECT uid, chat_group.id, name FROM json_each(?) AS wanted JOIN group_member ON uid = wanted.value
     JOIN chat_group ON chat_group.id = group_id WHERE family AND NOT gone AND NOT ended`,
    [wanted],
  );
  // Somebody with neither gifts nor pieces still gets an entry through their family alone.
  for (const { uid, ...family } of families) standings.set(uid, { ...(standings.get(uid) ?? nothingEarned), family });
  return standings;
}

export const standingOf = (service: Service, uid: bigint): Standing => standingsOf(service, [uid]).get(uid) ?? nothingEarned;

/** Counts a gift for both sides, and tells who has come up a level. */
export function countGiven(service: Service, sender: bigint, receiver: bigint, coins: number, language = 'en'): void {
  if (coins <= 0) return;
  // Has to be read before count writes, otherwise there would be no difference left to tell of.
  const before = standingsOf(service, [sender, receiver]);
  // The first gift creates the row and later ones add to it. Adding inside the statement avoids
  // reading the total first.
  const count = (uid: bigint, given: number, received: number) =>
    service.database.run(
      `INSERT INTO earned (uid, given, received) VALUES (?1, ?2, ?3)
       ON CONFLICT DO UPDATE SET given = given + ?2, received = received + ?3`,
      [uid, given, received],
    );
  count(sender, coins, 0);
  count(receiver, 0, coins);
  for (const uid of [sender, receiver]) awardMedals(service, uid);
  const after = standingsOf(service, [sender, receiver]);
  const from = (uid: bigint) => before.get(uid) ?? nothingEarned;
  // The entry is sure to exist, because count has just written a row for both people.
  const { wealthLevel } = after.get(sender)!;
  // Several levels at once make one message: 520 coins from nothing go from 0 to 3, and not
  // through 1 and 2.
  if (wealthLevel > from(sender).wealthLevel) {
    const fromLevel = from(sender).wealthLevel;
    // Medals are looked up between the thresholds of the two levels, not between the exact totals:
    // for a rise from 0 to 3 that is 0 to 450 coins, even if 520 were given.
    const prizeList = givingMedals(coinsFor(fromLevel), coinsFor(wealthLevel), language).map(({ name, iconUrl }) => ({
      name: { defaultValue: name },
      iconUrl,
    }));
    const value = { fromLevel, toLevel: wealthLevel, medalUrl: pictureUrl('money-bag'), prizeList };
    service.pushToUser(sender, LevelEventSchema, { event: { case: 'levelUpgrade', value } });
  }
  const { charmLevel } = after.get(receiver)!;
  if (charmLevel > from(receiver).charmLevel) {
    const value = { uid: receiver, fromLevel: from(receiver).charmLevel, toLevel: charmLevel };
    service.pushToUser(receiver, LevelEventSchema, { event: { case: 'charmLevelUpgrade', value } });
  }
}
