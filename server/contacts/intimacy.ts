/*
 * Keeps a score of closeness for each pair of people and turns it into levels, hearts, backgrounds
 * and news. A pair has one row, with the smaller uid first, and every query has to keep to that
 * order. `bringCloser` is where the score grows: it writes the row, then compares the level before
 * and after to decide who is told and what is given. The other functions read the score or dress
 * it up for display.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type IntimacyInfoSchema, IntimacyUpdateEventSchema } from '#proto/friendship/intimacy_pb';
import { OfficialChatMessageOfficialType } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import { partnerOf, tellCouple } from './couples';
import { rewardSteps } from './rewards';

type IntimacyInfo = MessageInitShape<typeof IntimacyInfoSchema>;

const HIGHEST = 10;
/**
 * Each level takes more than the one before: 20 points make level 1, 80 level 2, 180 level 3. At
 * 79 points the root is just under 2, so the level is still 1. From 2000 points on it stays at 10.
 */
export const levelFor = (score: number): number => Math.min(HIGHEST, Math.floor(Math.sqrt(score / 20)));
/**
 * The lowest score of a level, the inverse of `levelFor`: level 3 gives 20 × 9 = 180. Levels above
 * the highest give 2000.
 */
export const scoreFor = (level: number): number => 20 * Math.min(HIGHEST, level) ** 2;
/**
 * `BURNING` is declared further down, which works because it is read only when the function is
 * called.
 */
export const heartFor = (level: number): string => (level >= BURNING ? 'heart-on-fire' : 'two-hearts');

const BACKGROUND = 3;
const BURNING = 6;
export const PAIR_STICKERS = 2;
/** What two people get as soon as they are this close */
export const unlocks = [
  { level: 1, icon: 'two-hearts', name: 'A heart in the list of chats' },
  { level: PAIR_STICKERS, icon: 'smiling-face-with-hearts', name: 'Stickers with both your faces' },
  { level: BACKGROUND, icon: 'artist-palette', name: 'A background for your conversation' },
  { level: BURNING, icon: 'heart-on-fire', name: 'A heart that burns' },
];

/**
 * What one of the two sees of the other, so `peerUid` is the other person. At level 0, below 20
 * points, the score is told but badge and background stay empty. The background of the
 * conversation comes later, at level 3.
 */
function infoOf(peerUid: bigint, score: number): IntimacyInfo {
  const badgeLevel = levelFor(score);
  const heart = heartFor(badgeLevel);
  const badge = pictureUrl(heart);
  const [listBackgroundColor1, listBackgroundColor2] = ['#FFE3EF', '#FFFFFF'];
  const imBackgroundUrl = badgeLevel >= BACKGROUND ? coverUrl(heart, ['FFE3EF', 'F3F5FA'], 'paper') : '';
  return {
    peerUid,
    score,
    badgeLevel,
    badgeUrl: badgeLevel ? badge : '',
    background: badgeLevel ? { listIconUrl: badge, listBackgroundColor1, listBackgroundColor2, imBackgroundUrl } : undefined,
  };
}

/** How close somebody is to others, for those with whom there is anything between. */
export function intimaciesOf({ database }: Service, uid: bigint, peers: readonly bigint[]): Map<bigint, IntimacyInfo> {
  // The uids are joined by hand because `JSON.stringify` throws on a bigint. Peers without a row
  // drop out in the join, so the map has no entry for them, and an empty list gives an empty map.
  const found = database.all<{ peer: bigint; score: bigint }>(
    `SELECT wanted.value AS peer, score FROM json_each(?2) AS wanted
     JOIN intimacy ON lower_uid = min(?1, wanted.value) AND higher_uid = max(?1, wanted.value)`,
    [uid, `[${peers.join()}]`],
  );
  return new Map(found.map(({ peer, score }) => [peer, infoOf(peer, Number(score))]));
}

/**
 * Takes the two in either order. A pair without a row counts as 0.
 */
export const closenessOf = ({ database }: Service, one: bigint, other: bigint): number =>
  Number(
    database.get<{ score: bigint }>('SELECT score FROM intimacy WHERE lower_uid = min(?1, ?2) AND higher_uid = max(?1, ?2)', [one, other])
      ?.score ?? 0,
  );

/** Who only gives gifts in a room begins no conversation with them. */
export const haveWritten = ({ database }: Service, one: bigint, other: bigint): boolean =>
  database.get(
    `SELECT 1 FROM message WHERE receiver_kind = ?3 AND sender_kind = ?3
       AND ((sender = ?1 AND receiver = ?2) OR (sender = ?2 AND receiver = ?1)) LIMIT 1`,
    [one, other, PeerType.USER],
  ) !== undefined;

/** Both read in their conversation that there is something new for them. */
function tellCloser(service: Service, one: bigint, other: bigint, level: number): void {
  const text = {
    id: 'closeness_level_up',
    defaultValue: 'You two have come closer: level {level}',
    arguments: { case: 'namedArguments', value: { args: { level: `${level}` } } },
  } as const;
  // Goes out as an official message and not as words of the sender, though it has one of the two
  // as its sender.
  const value = { officialType: OfficialChatMessageOfficialType.TYPE_INTIMACY, body: { case: 'text', value: text } } as const;
  const payload = { content: { case: 'officialChatMessage', value } } as const;
  // One message is enough for both, since it lies in the conversation they share. It is marked as
  // read from the start.
  sendMessage(service, { sender: user(one), receiver: user(other), payload, isRead: true });
}

/** Brings two people closer: a point for a message, and one for each coin of a gift. */
export function bringCloser(service: Service, one: bigint, other: bigint, points: number): void {
  // Nobody comes closer to themselves, and a score never falls here: zero or negative points
  // change nothing.
  if (one === other || points <= 0) return;
  // The order in which the row is stored. Without it the same two people could get two rows with
  // half a score each.
  const [lower, higher] = one < other ? [one, other] : [other, one];
  // Adds in a single statement, whether the row exists or not, and returns the score after the
  // addition.
  const { score } = service.database.get<{ score: bigint }>(
    'INSERT INTO intimacy VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET score = score + ?3 RETURNING score',
    [lower, higher, points],
  )!;
  // The score before is worked out backwards. With 5 points and a new score of 83, it was 78, so
  // the level went from 1 to 2. For a new pair it is 0.
  const [now, before] = [Number(score), Number(score) - points];
  const level = levelFor(now);
  // Called for every gain, before the check for a new level, and given both scores to compare for
  // itself.
  tellCouple(service, one, other, before, now);
  const isNewLevel = level !== levelFor(before);
  // Also that there is something between them at all: the heart shows on both sides or on none.
  if (!before || isNewLevel) {
    // Each gets the other as the peer, so the two events differ in `peerUid` alone.
    service.pushToUser(one, IntimacyUpdateEventSchema, { info: infoOf(other, now) });
    service.pushToUser(other, IntimacyUpdateEventSchema, { info: infoOf(one, now) });
  }
  // Points within the same level end here. One big gift can skip levels: from 0 to 500 points is
  // level 5 at once, and what follows runs a single time, with 5.
  if (!isNewLevel) return;
  // Couples have levels of their own.
  if (partnerOf(service, one) !== other && haveWritten(service, one, other)) tellCloser(service, one, other, level);
  // Also for couples and for those who have never written, who are left out of the message above
  // only.
  rewardSteps(service, one, other, level);
}
