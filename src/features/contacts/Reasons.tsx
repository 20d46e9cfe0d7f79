import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { Friendship } from '#proto/friendship/friendship_pb';
import { type GetPeerRecommendReasonHomepageResp, GetPeerRecommendReasonHomepageRespSchema } from '#proto/friendship/recommendations_pb';

/** Why the service would introduce these two: as it was last time, until it has answered. */
export function Reasons({ uid }: { uid: bigint }) {
  const answer = useSignal<GetPeerRecommendReasonHomepageResp | undefined>(undefined);
  useEffect(() => {
    async function load() {
      const box = await openBox('recommend_reason_homepage_cache_box', GetPeerRecommendReasonHomepageRespSchema);
      const key = `${currentUserId.peek()}_${uid}`;
      answer.value = box.get(key);
      answer.value = await unaryCall(Friendship.method.getPeerRecommendReasonHomepage, { peerUid: uid }, { silent: true });
      await box.set(key, answer.value);
    }
    if (uid) load().catch((error) => logInfo('recommend', `no news of the reasons: ${error}`));
  }, [uid]);
  const reasons = answer.value?.recommendReason.flatMap(({ reason }) => reason?.value || []) ?? [];
  if (!reasons.length) return null;
  return (
    <ul class="flex flex-wrap gap-x-4 gap-y-1 rounded-card bg-surface px-4 py-3 text-gold text-xs">
      {reasons.map((reason) => (
        <li key={reason}>✨ {reason}</li>
      ))}
    </ul>
  );
}
