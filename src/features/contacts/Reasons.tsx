import { unaryCall } from '#core/rpc';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GetPeerRecommendReasonHomepageRespSchema } from '#proto/friendship/recommendations_pb';
import { useLastAnswer } from '#ui/lists/useLastAnswer';

/** Why the service would introduce these two. */
export function Reasons({ uid }: { uid: bigint }) {
  const answer = useLastAnswer('recommend_reason_homepage_cache_box', GetPeerRecommendReasonHomepageRespSchema, uid, () =>
    unaryCall(Friendship.method.getPeerRecommendReasonHomepage, { peerUid: uid }, { silent: true }),
  );
  const reasons = answer?.recommendReason.flatMap(({ reason }) => reason?.value || []) ?? [];
  if (!reasons.length) return null;
  return (
    <ul class="flex flex-wrap gap-x-4 gap-y-1 rounded-card bg-surface px-4 py-3 text-gold text-xs">
      {reasons.map((reason) => (
        <li key={reason}>✨ {reason}</li>
      ))}
    </ul>
  );
}
