/*
 * Shows the recommendation reasons that the friendship service returns for a uid, either the first
 * one alone or the whole list. Both components read through one hook, so they share its cache box,
 * and both render nothing when no reason is left to show.
 */
import { unaryCall } from '#core/rpc';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GetPeerRecommendReasonHomepageRespSchema } from '#proto/friendship/recommendations_pb';
import { useLastAnswer } from '#ui/lists/useLastAnswer';

function useReasons(uid: bigint): readonly string[] {
  const answer = useLastAnswer('recommend_reason_homepage_cache_box', GetPeerRecommendReasonHomepageRespSchema, uid, () =>
    unaryCall(Friendship.method.getPeerRecommendReasonHomepage, { peerUid: uid }, { silent: true }),
  );
  // An entry whose text is missing or empty adds nothing, because flatMap flattens the empty array
  // away; without an answer the result is an empty list.
  return answer?.recommendReason.flatMap(({ reason }) => reason?.value || []) ?? [];
}

/** The best reason alone, on somebody's card for a game */
export function FirstReason({ uid }: { uid: bigint }) {
  const [reason] = useReasons(uid);
  return reason ? (
    <p class="pointer-events-none mt-2 truncate rounded-chip bg-deep/30 px-2 py-1 text-2xs text-gold-pale">{reason}</p>
  ) : null;
}

/** Why the service would introduce these two. */
export function Reasons({ uid }: { uid: bigint }) {
  const reasons = useReasons(uid);
  if (!reasons.length) return null;
  return (
    <ul class="flex flex-wrap gap-x-4 gap-y-1 rounded-card bg-surface px-4 py-3 text-gold text-xs">
      {reasons.map((reason) => (
        <li key={reason}>✨ {reason}</li>
      ))}
    </ul>
  );
}
