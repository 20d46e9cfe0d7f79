/*
 * Works out levels and rewards for couples from their closeness, tells partners when it grows, and
 * ends relations. thresholds is the base: its positions give the levels, the ids of the hearts and
 * the pictures, which couples puts together once when the module loads. tellCouple compares the
 * score before and after a change to choose between a quiet push and a level-up with a message.
 * relationsOf and part also serve besties and friends; each pair has one row, with the smaller uid
 * in one.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { RelationBindPushSchema, RelationShipType } from '#proto/friendship/relations_pb';
import { type CoupleConfigSchema, CouplePushSchema } from '#proto/kesto/relation/relation_pb';
import { OfficialChatMessageOfficialType } from '#proto/messenger/notices_pb';
import type { Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { pictureUrl } from '#server/pictures/pictures';

/**
 * A relation seen from one side: peer is whoever is at the other end, whichever column they are
 * in.
 */
interface Relation {
  peer: bigint;
  type: bigint;
  since: bigint;
}

/** Whom somebody calls their partner, bestie or friend, the oldest first. */
export const relationsOf = ({ database }: Service, uid: bigint, type = 0): Relation[] =>
  database.all<Relation>(
    `SELECT CASE ?1 WHEN one THEN other ELSE one END AS peer, type, since FROM relation
     WHERE (one = ?1 OR other = ?1) AND (?2 = 0 OR type = ?2) ORDER BY since`,
    [uid, type],
  );

/**
 * Undefined if there is no partner. If there were several, the oldest relation would count.
 */
export const partnerOf = (service: Service, uid: bigint): bigint | undefined =>
  relationsOf(service, uid, RelationShipType.RelationType_CP)[0]?.peer;

/**
 * The score from which each level begins, in rising order, with level 1 at position 0. It starts
 * with 0 so that a new couple has a level already. heartOf needs a picture for each entry, so the
 * two lists have to grow together.
 */
const thresholds = [0, 500, 2000, 8000, 20_000, 50_000, 100_000];
export const MIC_REWARD = 1n;
/**
 * The id for level 1; each level adds one, so the seven levels take 11 to 17. Other ids must stay
 * out of that range.
 */
export const HEART_REWARD = 11n;
/** The picture of a couple's level */
export const heartOf = (level: number) =>
  ['pink-heart', 'two-hearts', 'sparkling-heart', 'heart-with-arrow', 'growing-heart', 'heart-on-fire', 'revolving-hearts'][level - 1]!;

/** What couples get, level by level */
export const couples: readonly (MessageInitShape<typeof CoupleConfigSchema> & { level: number })[] = thresholds.map((threshold, index) => {
  const thumbUrl = pictureUrl(heartOf(index + 1));
  // The same sum as in rewardOf, where the level is counted from 1 and not from 0. Both have to
  // give the same id for a level: level 3 is index 2 here and gets 13.
  const heart = { id: HEART_REWARD + BigInt(index), resourceUrl: thumbUrl, level: BigInt(index + 1) };
  return {
    level: index + 1,
    threshold: BigInt(threshold),
    rewards: [{ name: 'Heart', thumbUrl, detailUrl: thumbUrl, resourceUrl: thumbUrl, reward: { case: 'heartReward', value: heart } }],
  };
});
/**
 * Takes the last threshold that the score has reached: 1999 stops at 500 and gives level 2, 2000
 * gives level 3. Above 100,000 it stays at 7.
 */
export const coupleLevelOf = (score: number) => thresholds.findLastIndex((threshold) => score >= threshold) + 1;
export const rewardOf = (level: number) => ({ micReward: { id: MIC_REWARD }, heartReward: { id: HEART_REWARD + BigInt(level - 1) } });

/** Tells two partners that they have come closer, and maybe to another level. */
export function tellCouple(service: Service, one: bigint, other: bigint, before: number, score: number): void {
  // Closeness grows between people who aren't a couple too; they hear nothing from here.
  if (partnerOf(service, one) !== other) return;
  const level = coupleLevelOf(score);
  // Levels count from 1 and the array from 0, so couples[level] is already the next one. At level
  // 7 there is none, and next is undefined.
  const [current, next, intimacy] = [couples[level - 1], couples[level], BigInt(score)];
  // From 450 to 510 the level goes from 1 to 2 and this is true; from 510 to 600 it stays at 2,
  // and both get the plain push with the new score.
  const hasRisen = level > coupleLevelOf(before);
  const event = hasRisen
    ? ({
        case: 'levelUpgrade',
        value: { intimacy, fromLevel: current, toLevel: next, isCp: true, benefitsReward: rewardOf(level) },
      } as const)
    : ({ case: 'coupleChangePush', value: { intimacy, currentLevel: current, nextLevel: next } } as const);
  for (const uid of [one, other]) service.pushToUser(uid, CouplePushSchema, { uid1: one, uid2: other, event });
  if (!hasRisen) return;
  const LocalizableMessage = {
    id: 'couple_level_reached',
    defaultValue: 'You two have reached level {level} as a couple',
    arguments: { case: 'namedArguments', value: { args: { level: `${level}` } } },
  } as const;
  const payload = { content: { case: 'coupleMessage', value: { LocalizableMessage } } } as const;
  // One message in the conversation of the two, in the name of the first. It comes only with a new
  // level, or small gains would fill the chat.
  sendMessage(service, { sender: user(one), receiver: user(other), payload });
}

const names: Record<number, { id: string; defaultValue: string }> = {
  [RelationShipType.RelationType_CP]: { id: 'profile_relationship_cp', defaultValue: 'CP' },
  [RelationShipType.RelationType_BESTIE]: { id: 'profile_relationship_bestie', defaultValue: 'Bestie' },
  [RelationShipType.RelationType_FRIEND]: { id: 'profile_relationship_friend', defaultValue: 'Friend' },
};

/** Parts two people who were bound, and tells both; with `by`, also in their conversation who wanted it so. */
export function part(service: Service, one: bigint, other: bigint, by?: bigint): boolean {
  // A pair is stored once with the smaller uid first, so min and max find it in whichever order
  // the two are given: 9 and 4 look for one = 4 and other = 9. RETURNING gives the type of the row
  // just deleted, which the notices need.
  const ended = service.database.get<{ type: bigint }>(
    'DELETE FROM relation WHERE one = min(?1, ?2) AND other = max(?1, ?2) RETURNING type',
    [one, other],
  );
  // Nothing bound them, so nobody is told, and the caller learns it from the false.
  if (!ended) return false;
  for (const side of [one, other]) service.pushToUser(side, RelationBindPushSchema, { relationType: Number(ended.type), bind: false });
  if (by) {
    // The name goes along as a text with an id of its own, not as a finished word, so that it can
    // be translated like the sentence around it.
    const relationName = { value: { case: 'localizableArg', value: names[Number(ended.type)]! } } as const;
    const text = {
      id: 'relationship_ended_notice',
      defaultValue: 'This relationship has ended: {relationName}',
      arguments: { case: 'namedArgumentsV2', value: { args: { relationName } } },
    } as const;
    const value = { officialType: OfficialChatMessageOfficialType.TYPE_UNKNOWN, body: { case: 'text', value: text } } as const;
    // The notice goes to the one who didn't ask for the end; by is expected to be one of the two.
    const receiver = user(by === one ? other : one);
    sendMessage(service, { sender: user(by), receiver, payload: { content: { case: 'officialChatMessage', value } } });
  }
  return true;
}
