import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { loadPhrases, type Phrase } from '#features/people/phrases';
import { Friendship } from '#proto/friendship/friendship_pb';

/** What others say of somebody, and what the person has in common with them. */
export interface Acquaintance {
  /** What was said most often, first */
  readonly praise: readonly (Phrase & { times: number })[];
  readonly inCommon: readonly string[];
}

const MOST_PRAISE = 3;

async function praiseOf(uid: bigint): Promise<Acquaintance['praise']> {
  const { commentSummery } = await unaryCall(Friendship.method.getUserCommentSummery, { uid }, { silent: true });
  const given = commentSummery?.summery ?? [];
  if (!given.length) return [];
  const phrases = await loadPhrases();
  return given
    .flatMap(({ commentId, counter }) =>
      phrases.flatMap((phrase) => (phrase.id === commentId ? { ...phrase, times: Number(counter) } : [])),
    )
    .slice(0, MOST_PRAISE);
}

async function inCommonWith(peerUid: bigint): Promise<string[]> {
  if (peerUid === currentUserId.peek()) return [];
  const { recommendReason } = await unaryCall(Friendship.method.getPeerRecommendReason, { peerUid }, { silent: true });
  return recommendReason.flatMap(({ reason }) => reason?.value || []);
}

/** Never fails: the card is there without it, too. */
export async function acquaintanceOf(uid: bigint): Promise<Acquaintance> {
  try {
    const [praise, inCommon] = await Promise.all([praiseOf(uid), inCommonWith(uid)]);
    return { praise, inCommon };
  } catch (error) {
    logWarn('channel_user_card', 'nothing is known of this person', error);
    return { praise: [], inCommon: [] };
  }
}
