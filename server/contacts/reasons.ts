/*
 * Collects short reasons why one person may like to meet others, such as the same rank, praise, a
 * shared city or country, or strong game records. `reasonsFor` reads the facts about all peers in
 * one query and then looks up each peer's rank if the asker has one. The route uses it for a
 * single peer.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type RecommendReasonSchema, RecommendReasonType as Type } from '#proto/core/recommendation_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import type { GameRecord, Played } from '#server/profile/gameRecords';
import { standingOf } from '#server/profile/tags';

type Reason = MessageInitShape<typeof RecommendReasonSchema>;

/**
 * A row of the query in `reasonsFor`. The two flags come as 0n or 1n, and `record` is JSON text or
 * null.
 */
interface Facts {
  uid: bigint;
  is_near: bigint;
  is_neighbour: bigint;
  praises: bigint;
  record: string | null;
}

/** From which number on something about a player is worth a word. */
const remarkable: readonly (readonly [keyof Played, number, Type])[] = [
  ['longestWinStreak', 13, Type.RECOMMEND_TOP_HIGHEST_LONGEST_WIN_STREAK],
  ['savage', 6, Type.RECOMMEND_TOP_SAVAGE],
  ['mvp', 200, Type.RECOMMEND_TOP_MVP],
  ['matches', 1200, Type.RECOMMEND_TOP_MATCHES],
  ['highestKill', 25, Type.RECOMMEND_TOP_HIGHEST_KILL],
];

/** What somebody has reached speaks for itself: these reasons have no words. */
function reachedBy(json: string | null): Reason[] {
  // The thresholds are inclusive: 6 for `savage` earns its reason, 199 for `mvp` does not.
  // Somebody may earn several at once, in the order of the table.
  const record: GameRecord | undefined = json ? JSON.parse(json) : undefined;
  return record ? remarkable.flatMap(([name, least, type]) => (record[name] >= least ? { type } : [])) : [];
}

/** Why somebody may like to meet each of these people. */
export function reasonsFor(service: Service, uid: bigint, peers: readonly bigint[], language: string): Map<bigint, Reason[]> {
  // The tests against an empty string keep two people who both left out their city or country from
  // passing as neighbours. A peer without a profile gets no row, and so no entry in the map.
  const facts = service.database.all<Facts>(
    `SELECT uid, country = (SELECT country FROM profile WHERE uid = ?2) AND country <> '' AS is_near,
       city = (SELECT city FROM profile WHERE uid = ?2) AND city <> '' AS is_neighbour,
       (SELECT count(*) FROM praise WHERE praise.uid = profile.uid) AS praises,
       (SELECT record FROM person_tags WHERE person_tags.uid = profile.uid AND record IS NOT NULL) AS record
     FROM json_each(?1) AS wanted JOIN profile ON profile.uid = wanted.value`,
    [`[${peers.join()}]`, uid],
  );
  // An asker without a rank skips the comparison, otherwise two people without one would seem to
  // match.
  const { rank } = standingOf(service, uid);
  const reason = (text: string, type = Type.RECOMMEND_REASON_TYPE_UNDEFINED): Reason => ({
    type,
    reason: { locale: language, value: named(text, language) },
  });
  // A shared city counts only within a shared country, as cities of the same name exist in
  // several. Both wordings carry the type `RECOMMEND_CITY`, so a reader of the type alone can't
  // tell them apart.
  return new Map(
    facts.map((peer) => [
      peer.uid,
      [
        ...(rank && standingOf(service, peer.uid).rank === rank ? [reason('Plays at your rank')] : []),
        ...(peer.praises ? [reason('Praised by other players')] : []),
        ...(peer.is_near ? [reason(peer.is_neighbour ? 'Lives in your city' : 'Lives in your country', Type.RECOMMEND_CITY)] : []),
        ...reachedBy(peer.record),
      ],
    ]),
  );
}

export function routes(router: Router, service: Service) {
  // An unknown peer has no entry, so the field stays unset instead of being an empty list.
  router.rpc(Friendship.method.getPeerRecommendReasonHomepage, ({ peerUid }, context) => ({
    recommendReason: reasonsFor(service, callerOf(context), [peerUid], languageOf(context))
      .get(peerUid)
      ?.map(({ reason, type }) => ({ reason, type: Number(type) })),
  }));
}
