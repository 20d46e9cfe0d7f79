import type { MessageInitShape } from '@bufbuild/protobuf';
import { type IntimacyInfoSchema, IntimacyUpdateEventSchema } from '#proto/friendship/intimacy_pb';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import type { Service } from '#server/service';
import { tellCouple } from './couples';

type IntimacyInfo = MessageInitShape<typeof IntimacyInfoSchema>;

const HIGHEST = 10;
const levelFor = (score: number) => Math.min(HIGHEST, Math.floor(Math.sqrt(score / 20)));

function infoOf(peerUid: bigint, score: number): IntimacyInfo {
  const badgeLevel = levelFor(score);
  const heart = badgeLevel > 5 ? 'heart-on-fire' : 'two-hearts';
  const badge = pictureUrl(heart);
  const [listBackgroundColor1, listBackgroundColor2] = ['#FFE3EF', '#FFFFFF'];
  const imBackgroundUrl = badgeLevel > 2 ? coverUrl(heart, ['FFE3EF', 'F3F5FA'], 'paper') : '';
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
  const found = database.all<{ peer: bigint; score: bigint }>(
    `SELECT wanted.value AS peer, score FROM json_each(?2) AS wanted
     JOIN intimacy ON lower_uid = min(?1, wanted.value) AND higher_uid = max(?1, wanted.value)`,
    [uid, `[${peers.join()}]`],
  );
  return new Map(found.map(({ peer, score }) => [peer, infoOf(peer, Number(score))]));
}

export const closenessOf = ({ database }: Service, one: bigint, other: bigint): number =>
  Number(
    database.get<{ score: bigint }>('SELECT score FROM intimacy WHERE lower_uid = min(?1, ?2) AND higher_uid = max(?1, ?2)', [one, other])
      ?.score ?? 0,
  );

/** Brings two people closer: a point for a message, and one for each coin of a gift. */
export function bringCloser(service: Service, one: bigint, other: bigint, points: number): void {
  if (one === other || points <= 0) return;
  const [lower, higher] = one < other ? [one, other] : [other, one];
  const { score } = service.database.get<{ score: bigint }>(
    'INSERT INTO intimacy VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET score = score + ?3 RETURNING score',
    [lower, higher, points],
  )!;
  tellCouple(service, one, other, Number(score) - points, Number(score));
  if (levelFor(Number(score)) === levelFor(Number(score) - points)) return;
  service.pushToUser(one, IntimacyUpdateEventSchema, { info: infoOf(other, Number(score)) });
  service.pushToUser(other, IntimacyUpdateEventSchema, { info: infoOf(one, Number(score)) });
}
